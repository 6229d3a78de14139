/**
 * The objects on the window through which code outside the editor drives it: the community script, the
 * self-test, test pages. Member names are part of the interface.
 */

import { cancelled } from '../base';
import type { ProgressModal } from './busy';

const ALIASES: Readonly<Record<string, string>> = { __velmoran: '__quillmar' };

export type HookName = `__${string}`;

/**
 * Adds members to a hook object, making it when it is missing. Operations are passed as they are, since calling
 * one always reaches its outermost link; a getter is read anew each time.
 */
export function publish(name: HookName, members: object): void {
  const scope = globalThis as unknown as Record<string, object>;
  scope[name] ??= {};
  const alias = ALIASES[name];
  if (alias) scope[alias] = scope[name];
  const described = Object.getOwnPropertyDescriptors(members);
  for (const member of Object.values(described)) member.configurable = true;
  Object.defineProperties(scope[name], described);
}

type Tell = (fraction: number, text?: string) => void;

/** How page scripts follow long work: by a function, or in a progress dialog. */
export type ScriptProgress = Tell | Pick<ProgressModal, 'set'>;

const ASK_MS = 200;

/**
 * Long work for page scripts, which stop it by a test that turns true: it is asked before, whenever there is progress,
 * and meanwhile.
 */
export async function workForScript<T>(
  progress: ScriptProgress = () => {},
  isCancelled: () => boolean = () => false,
  run: (tell: Tell, signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const stop = new AbortController();
  const ask = () => {
    if (isCancelled()) stop.abort(cancelled());
  };
  const tell: Tell = (fraction, text) => {
    ask();
    if (typeof progress === 'function') progress(fraction, text);
    else progress.set(fraction, text);
  };
  ask();
  stop.signal.throwIfAborted();
  const asking = setInterval(ask, ASK_MS);
  try {
    return await run(tell, stop.signal);
  } finally {
    clearInterval(asking);
  }
}
