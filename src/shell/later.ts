/**
 * Parts of the program that are loaded at their first use: the wings (image, music …), large dialogs, exporters.
 * `later(() => import('./part'))` gives a function that everybody who needs the part calls and awaits.
 */

import { cancelled, Failure, failureCode, once, orCancelled } from '../base';
import { withBusy } from './busy';
import { showMissingPart } from './show-failure';

/** A part that is quicker than this comes without a word. */
export const LOADING_SHOWS_MS = 300;

export interface Later<T> {
  /**
   * The part. It tells the user when that takes a while, and when the part can't be had. Either may end in the failure
   * "cancel": the caller has nothing more to say.
   */
  (): Promise<T>;
  /** The same without a word, for a place that tells it in its own way. It fails with "network". */
  quietly(): Promise<T>;
  /**
   * A function of the part, which loads it when it is called: for rows, operations and hook objects that are there
   * before it, as in `run: music.fn('findTempo')`.
   */
  fn<K extends keyof T>(name: K): Late<T[K]>;
}

type Late<F> = F extends (...given: infer Given) => infer R ? (...given: Given) => Promise<Awaited<R>> : never;

/** `install` runs once, when the part has come and before anybody gets it. After a failure the next call tries again. */
export function later<T>(load: () => Promise<T>, install?: (part: T) => void | Promise<void>): Later<T> {
  const fetched = once(async () => {
    try {
      return await load();
    } catch (error) {
      throw new Failure('network', { cause: error });
    }
  });
  let installed: Promise<T> | null = null;
  const quietly = async () => {
    const part = await fetched();
    installed ??= (async () => {
      await install?.(part);
      return part;
    })().catch((error) => {
      // Something that it needs couldn't be had. Any other fault is one of the program, and would only come again.
      if (failureCode(error) === 'network') installed = null;
      throw error;
    });
    return installed;
  };
  const call = async () => {
    try {
      return await withBusy('Loading…', (_, signal) => orCancelled(quietly(), signal), {
        after: LOADING_SHOWS_MS,
        isWait: true,
      });
    } catch (error) {
      if (failureCode(error) !== 'network') throw error;
      showMissingPart();
      throw cancelled();
    }
  };
  const fn = (name: keyof T) =>
    (async (...given: unknown[]) => {
      const work = (await call())[name] as (...given: unknown[]) => unknown;
      return work(...given);
    }) as Late<T[keyof T]>;
  return Object.assign(call, { quietly, fn }) as Later<T>;
}
