/**
 * What the owner reads when something goes wrong: what to do about it. What a visitor has sent, what a record holds, and
 * keys never get there.
 */
import { WrongSetting } from './settings';

const ADVICE: Readonly<Record<string, string>> = {
  ENOSPC: 'The disk is full. Nothing that was confirmed is lost. Make room, and all goes on by itself.',
  EDQUOT:
    'The disk quota is used up. Nothing that was confirmed is lost. Make room, and all goes on by itself.',
  EROFS: 'The disk can only be read. Nothing new is kept until it can be written to again.',
  EACCES: 'The server may not write to its data folder. Give that folder to the user who runs the server.',
  EPERM: 'The server may not write to its data folder. Give that folder to the user who runs the server.',
  EMFILE: 'Too many files are open at once. Raise the limit of the system for this server ("ulimit -n").',
};

const AGAIN_AFTER_MS = 60_000;
const said = new Map<string, number>();

const codeOf = (error: unknown) => String((error as NodeJS.ErrnoException | null)?.code ?? '');

/** Whoever knows the code of a room or a synced folder gets in. Its start is enough to find it on the disk. */
const withoutCodes = (text: string) => text.replace(/\b[a-z\d]{20,}\b/g, (code) => `${code.slice(0, 6)}…`);

/** A fault that comes with each request must not fill the log, which may lie on the same full disk. */
export function warn(told: string): void {
  const text = withoutCodes(told);
  const now = Date.now();
  if (now - (said.get(text) ?? 0) < AGAIN_AFTER_MS) return;
  // They are few, but for those that name a file.
  if (said.size > 1000) said.clear();
  said.set(text, now);
  console.warn(text);
}

/** They quote what couldn't be read, which may be anybody's. */
const QUOTING: ReadonlySet<string> = new Set(['ValiError', 'SyntaxError']);

export function report(error: unknown): void {
  const { name = '', path, stack = String(error) } = (error ?? {}) as NodeJS.ErrnoException;
  const advice = ADVICE[codeOf(error)];
  if (advice) warn(advice + (path ? ` (${path})` : ''));
  else warn(QUOTING.has(name) ? `${name}\n${stack.match(/^ +at .*$/gm)?.join('\n') ?? ''}` : stack);
}

export const isDiskFull = (error: unknown) => ['ENOSPC', 'EDQUOT'].includes(codeOf(error));

/** For a start that failed: whoever reads it sits in front of it. */
export function endPlainly(error: unknown): never {
  if (error instanceof WrongSetting) console.error(error.message);
  else report(error);
  process.exit(1);
}
