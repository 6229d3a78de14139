/** Starts the local site server: `npm run serve -- --port 4100`. */
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { endWithProgram, startSite } from './server';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '4100' },
    site: { type: 'string', default: 'dist/site' },
    data: { type: 'string', default: 'data' },
  },
});

const site = resolve(values.site);
if (!existsSync(resolve(site, 'index.html'))) {
  console.error('The site is not built yet: run "npm run build" first.');
  process.exit(1);
}
try {
  const started = await startSite({ site, data: resolve(values.data), port: Number(values.port) });
  endWithProgram(started);
  console.log(`Velmoran is at ${started.address}`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
  console.error(`Port ${values.port} is taken. Choose another one with --port.`);
  process.exit(1);
}
