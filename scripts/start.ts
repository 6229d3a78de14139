/** `npm start`: builds when something changed, starts the site server and opens the editor. */
import { spawn, spawnSync } from 'node:child_process';
import { statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { startSite } from '../server/server';

const PORT = 4100;
const SOURCES = ['src', 'public', 'build', 'index.html', 'vite.config.ts', 'package-lock.json'];

async function lastChange(path: string): Promise<number> {
  const found = statSync(path);
  if (!found.isDirectory()) return found.mtimeMs;
  const inside = await readdir(path, { recursive: true });
  return Math.max(found.mtimeMs, ...inside.map((name) => statSync(join(path, name)).mtimeMs));
}

async function needsBuild(): Promise<boolean> {
  const built = statSync('dist/site/index.html', { throwIfNoEntry: false });
  if (!built) return true;
  const changes = await Promise.all(SOURCES.map(lastChange));
  return Math.max(...changes) > built.mtimeMs;
}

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

if (await needsBuild()) {
  console.log('Building the editor…');
  const { status } = spawnSync('npm', ['run', '--silent', 'build'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) process.exit(status ?? 1);
}
const { address } = await listen();
console.log(`Velmoran is at ${address}  (Ctrl+C ends it)`);
openInBrowser(address);
