// npm run build: writes the app for the phone to dist/.
import { ensurePackages, runTool } from './setup.mjs';

ensurePackages();
runTool('vite', ['build']);
