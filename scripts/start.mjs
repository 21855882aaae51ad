// npm start: starts the plant server with its sample plant, and beside it the app and the gallery.
import { ensurePackages, root } from './setup.mjs';

ensurePackages();

const { createServer, runnerImport } = await import('vite');
const { module } = await runnerImport(`${root}/plant-server/server.ts`, { root, configFile: false });
const password = process.env.PLANT_PASSWORD ?? 'plant';
const port = process.env.PLANT_PORT ?? 8080;
const plant = await module.startPlantServer({ port: Number(port), password }).catch((error) => {
  // Another program has the port: any free one does as well.
  if (error.code === 'EADDRINUSE') return module.startPlantServer({ password });
  console.error(`The sample plant's server can't use the port ${port}: ${error.message}`);
  process.exit(1);
});

async function serve(options) {
  const server = await createServer({ configFile: `${root}/vite.config.ts`, ...options });
  await server.listen();
  return server.resolvedUrls.local[0];
}

const app = await serve();
// Its own cache, since the two start at once and need other libraries.
const gallery = await serve({
  root: `${root}/gallery`,
  cacheDir: `${root}/node_modules/.vite-gallery`,
  // Vite would try the app's own port first, and say that it is in use.
  server: { port: Number(new URL(app).port) + 1 },
});

console.log(`
  Velderon runs at ${app}, and the gallery of all controls at ${gallery}

  Sign in to the sample plant:
    server     ${plant.url}
    user name  ada, marco, olga, tomas or vera (administrator, factory manager, operator, technician, viewer)
    password   ${password}
`);
