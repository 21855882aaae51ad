// npm start: serves the app for development.
import { ensurePackages, root } from './setup.mjs';

ensurePackages();

const { createServer } = await import('vite');
const server = await createServer({ configFile: `${root}/vite.config.ts` });
await server.listen();
console.log(`\n  Velderon runs at ${server.resolvedUrls.local[0]}\n`);
