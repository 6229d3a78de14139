/** Files to which each request adds one line, with a limit. */
import { appendFile, open, rename } from 'node:fs/promises';
import { replaceFile, sizeOf } from './records';

let last: Promise<unknown> = Promise.resolve();

/** One after the other, so that no two of them mix. */
function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const turn = last.then(work, work);
  last = turn.catch(() => {});
  return turn;
}

/** A line that was cut off, by a full disk say, must not swallow the next one. */
async function breakBefore(file: string, size: number): Promise<string> {
  if (size === 0) return '';
  const handle = await open(file);
  try {
    const { buffer } = await handle.read(Buffer.alloc(1), 0, 1, size - 1);
    return buffer.toString() === '\n' ? '' : '\n';
  } finally {
    await handle.close();
  }
}

/** False when the file has no room for it. */
export function addLine(file: string, value: object, most: number): Promise<boolean> {
  return inTurn(async () => {
    const line = `${JSON.stringify({ at: Date.now(), ...value })}\n`;
    const size = await sizeOf(file);
    if (size + line.length > most) return false;
    await appendFile(file, (await breakBefore(file, size)) + line);
    return true;
  });
}

/** Puts other lines in place of all that a file has. */
export function replaceLines(file: string, values: readonly object[]): Promise<void> {
  return inTurn(() => replaceFile(file, values.map((value) => `${JSON.stringify(value)}\n`).join('')));
}

/** Completes when every line is written. */
export const linesWritten = () => inTurn(async () => {});

/** For what may be forgotten: a full file makes room for a new one, and replaces the one before it. */
export async function addNewestLine(file: string, value: object, most: number): Promise<void> {
  if (await addLine(file, value, most)) return;
  await inTurn(async () => {
    if ((await sizeOf(file)) > 0) await rename(file, file.replace(/\.jsonl$/, '.before.jsonl'));
  });
  await addLine(file, value, most);
}
