/** `npm start`: builds when something changed, starts the site server and opens the editor. */
import { type ChildProcess, spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { endPlainly } from '../server/log';
import { endWithProgram, startSite } from '../server/server';
import { findBrowser } from './browser.mjs';
import { buildIfChanged } from './build';

const SITE = resolve('dist/site');
/** Browsers keep people's work by address, so the port must stay the same from start to start. */
const FIRST_PORT = 4100;

function openInBrowser(address: string): void {
  if (process.env['CI'] || process.argv.includes('--no-open')) return;
  const open = (command: string): ChildProcess =>
    spawn(command, [address], { stdio: 'ignore', detached: true });
  const opener = { darwin: 'open', win32: 'explorer' }[process.platform as string] ?? 'xdg-open';
  const opened = open(opener).on('error', () => {
    const browser = findBrowser();
    // Without a desktop there is nothing to open it with; the printed address serves then.
    if (browser)
      open(browser)
        .on('error', () => {})
        .unref();
  });
  opened.unref();
}

/** Whether what answers there is this very editor, started before. */
async function isRunning(address: string): Promise<boolean> {
  try {
    const answer = await fetch(address, { signal: AbortSignal.timeout(2000) });
    return (await answer.text()) === readFileSync(resolve(SITE, 'index.html'), 'utf8');
  } catch {
    return false;
  }
}

async function serve(): Promise<string> {
  for (let port = FIRST_PORT; ; port++) {
    try {
      const site = await startSite({ site: SITE, data: resolve('data'), port });
      endWithProgram(site);
      const { address } = site;
      console.log(`Velmoran is at ${address}  (Ctrl+C ends it)`);
      if (port !== FIRST_PORT) {
        console.log(
          `Another program has port ${FIRST_PORT}. Work that your browser kept for that address is not shown here.`,
        );
      }
      return address;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
      const address = `http://127.0.0.1:${port}`;
      if (!(await isRunning(address))) continue;
      console.log(`Velmoran is running already, at ${address}`);
      return address;
    }
  }
}

await buildIfChanged();
openInBrowser(await serve().catch(endPlainly));
