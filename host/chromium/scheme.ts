/** Makes the program the one that opens "velmoran://" links, on Linux desktops. */
import { spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { PRODUCT } from '../settings';

/** As the desktop's entry files want it: in quotes, with its own signs escaped. */
function quoted(argument: string): string {
  return `"${argument.replace(/[\\"`$]/g, '\\$&').replaceAll('%', '%%')}"`;
}

export function registerScheme(scheme: string, command: readonly string[]): void {
  if (process.platform !== 'linux') return;
  const folder = join(process.env['XDG_DATA_HOME'] ?? join(homedir(), '.local/share'), 'applications');
  const name = `${scheme}.desktop`;
  const entry = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${PRODUCT}`,
    `Exec=${command.map(quoted).join(' ')} %u`,
    `MimeType=x-scheme-handler/${scheme};`,
    `StartupWMClass=${scheme}`,
    'Categories=AudioVideo;Graphics;',
    '',
  ].join('\n');
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, name), entry);
    spawn('xdg-mime', ['default', name, `x-scheme-handler/${scheme}`], { stdio: 'ignore' }).on(
      'error',
      () => {},
    );
  } catch {
    // Without it, a sign-in ends by its time limit; everything else works.
  }
}
