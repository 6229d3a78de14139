/** One running program per data folder: a second start gives its arguments to the first. */
import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';

/** Links with codes and tokens go through it, so nobody else on this computer may lie in wait at its place. */
function privateFolder(): string {
  const given = process.env['XDG_RUNTIME_DIR'];
  if (given) return given;
  const user = userInfo().uid;
  const folder = join(tmpdir(), `velmoran-${user}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const found = lstatSync(folder);
  if (!found.isDirectory() || found.uid !== user || (found.mode & 0o77) !== 0) {
    throw new Error(`"${folder}" is open to others. Delete it, and start the program again.`);
  }
  return folder;
}

/** Socket names are short, so the folder's name goes into them as a digest. */
function socketOf(folder: string): string {
  const name = `velmoran-${createHash('sha1').update(folder).digest('hex').slice(0, 16)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(privateFolder(), name);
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
