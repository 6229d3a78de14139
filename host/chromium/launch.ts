/** Starts the installed browser as the program's window. */
import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { findBrowser } from '../../scripts/browser.mjs';
import { BACKGROUND, HOST, PRODUCT, SCHEME } from '../settings';
import { RemoteControl } from './cdp';
import { type Door, openSideDoor } from './door';

const WINDOW_SIZE = '1440,900';

/** Saving asks where, also for several files in a row. Read by the browser when its profile is new. */
function prepareProfile(folder: string): void {
  // The browser keeps its own settings in this same file, so one that exists is left alone:
  // writing it again would wipe what the user has changed.
  const file = join(folder, 'Default/Preferences');
  if (existsSync(file)) return;
  mkdirSync(join(folder, 'Default'), { recursive: true, mode: 0o700 });
  const preferences = {
    download: { prompt_for_download: true, default_directory: join(homedir(), 'Downloads') },
    profile: { default_content_setting_values: { automatic_downloads: 1 } },
  };
  writeFileSync(file, JSON.stringify(preferences));
}

/**
 * Prepares the profile, picks the way to the door and starts the browser. It doesn't wait until
 * the browser is up: the caller gets the process and the control as soon as the spawn call
 * returns.
 */
export async function launchBrowser(
  profile: string,
  door: Door,
): Promise<{ process: ChildProcess; control: RemoteControl }> {
  const program = findBrowser();
  if (!program) throw new Error('No Chromium-class browser was found.');
  prepareProfile(profile);
  const proxy = process.env['https_proxy'] ?? process.env['HTTPS_PROXY'];
  const way = proxy
    ? `--proxy-pac-url=${await openSideDoor(door, proxy)}`
    : `--host-resolver-rules=MAP ${HOST}:443 127.0.0.1:${door.port}, MAP www.${HOST}:443 127.0.0.1:${door.port}`;
  const child = spawn(
    program,
    [
      '--remote-debugging-pipe',
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--test-type',
      `--class=${SCHEME}`,
      way,
      `--ignore-certificate-errors-spki-list=${door.fingerprint}`,
      '--disable-background-networking',
      '--disable-background-timer-throttling',
      '--disable-backgrounding-occluded-windows',
      '--disable-renderer-backgrounding',
      '--disable-blink-features=AutomationControlled',
      '--autoplay-policy=no-user-gesture-required',
      `--window-size=${WINDOW_SIZE}`,
      // The browser refuses to start as root with its sandbox on.
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      ...(process.env['VELMORAN_BROWSER_FLAGS']?.split(' ') ?? []),
      `--app=data:text/html,<title>${PRODUCT}</title><body bgcolor=${encodeURIComponent(BACKGROUND)}>`,
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  );
  // The places in the stdio list above are the child's file descriptors. With the debugging pipe,
  // the browser reads commands from 3 and writes its replies to 4, so the order of these two
  // matters.
  const [, , , out, back] = child.stdio;
  return { process: child, control: new RemoteControl(out as Writable, back as Readable) };
}
