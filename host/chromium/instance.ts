/** One running program per data folder: a second start gives its arguments to the first. */
import { createHash } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Socket names are short, so the folder's name goes into them as a digest. */
function socketOf(folder: string): string {
  const name = `velmoran-${createHash('sha1').update(folder).digest('hex').slice(0, 16)}`;
  return process.platform === 'win32'
    ? `\\\\.\\pipe\\${name}`
    : join(process.env['XDG_RUNTIME_DIR'] ?? tmpdir(), name);
}

function tell(socket: string, args: readonly string[]): Promise<boolean> {
  return new Promise((resolve) => {
    const line = connect(socket, () => line.end(JSON.stringify(args)));
    line.on('close', (failed) => resolve(!failed));
    line.on('error', () => {});
    line.resume();
  });
}

export async function takeInstanceLock(
  folder: string,
  args: readonly string[],
  onSecondStart: (args: readonly string[]) => void,
): Promise<boolean> {
  const socket = socketOf(folder);
  const server = createServer({ allowHalfOpen: true }, (line) => {
    let said = '';
    line.setEncoding('utf8');
    line.on('error', () => {});
    line.on('data', (text) => {
      said += text;
      if (said.length > 100_000) line.destroy();
    });
    line.on('end', () => {
      line.end();
      onSecondStart(readArguments(said));
    });
  });
  const listen = () =>
    new Promise<boolean>((resolve) => {
      server.once('error', () => resolve(false));
      server.listen(socket, () => resolve(true));
    });
  if (await listen()) return true;
  if (await tell(socket, args)) return false;
  // Nobody answers: the first one was ended by force and left its socket behind.
  await rm(socket, { force: true });
  return listen();
}

function readArguments(text: string): string[] {
  try {
    const read: unknown = JSON.parse(text);
    return Array.isArray(read) ? read.filter((argument) => typeof argument === 'string') : [];
  } catch {
    return [];
  }
}
