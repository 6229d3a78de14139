/** Starts the local site server: `npm run serve -- --port 4100`. */
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { endPlainly } from './log';
import { endWithProgram, startSite } from './server';
import { siteAddress, WrongSetting } from './settings';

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
const port = Number(values.port);
try {
  if (!(port >= 0 && port < 65_536))
    throw new WrongSetting(`"${values.port}" is no port: it is a number such as 4100.`);
  const started = await startSite({ site, data: resolve(values.data), port });
  endWithProgram(started);
  const outside = siteAddress();
  console.log(`Velmoran is at ${started.address}${outside ? ` (others reach it at ${outside.origin})` : ''}`);
} catch (error) {
  const { code, syscall } = error as NodeJS.ErrnoException;
  if (syscall === 'listen') {
    const why = code === 'EADDRINUSE' ? 'taken' : 'not open to programs of this user';
    console.error(`Port ${port} is ${why}. Choose another one with --port.`);
    process.exit(1);
  }
  endPlainly(error);
}
