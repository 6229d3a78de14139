/** `npm start`: builds when something changed, starts the site server and opens the editor. */
import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { startSite } from '../server/server';
import { buildIfChanged } from './build';

const PORT = 4100;
function openInBrowser(address: string): void {
  if (process.env['CI'] || process.argv.includes('--no-open')) return;
  const [command, args] =
    process.platform === 'darwin'
      ? ['open', [address]]
      : process.platform === 'win32'
        ? ['explorer', [address]]
        : ['xdg-open', [address]];
  // Without a desktop there is nothing to open it with; the printed address serves then.
  spawn(command as string, args as string[], { stdio: 'ignore', detached: true })
    .on('error', () => {})
    .unref();
}

async function listen() {
  const options = { site: resolve('dist/site'), data: resolve('data') };
  try {
    return await startSite({ ...options, port: PORT });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    return startSite({ ...options, port: 0 });
  }
}

await buildIfChanged();
const { address } = await listen();
console.log(`Velmoran is at ${address}  (Ctrl+C ends it)`);
openInBrowser(address);
