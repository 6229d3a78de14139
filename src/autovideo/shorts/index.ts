/** Shorts that are made of a typed list: rankings, quizzes and the like. */
import { openMaker } from './dialog';
import type { ShortsFormat } from './format';
import { shortsFormat } from './formats';
import type { ShortsLookKey } from './looks';
import { pickFormat } from './picker';

export function viralPicker(): void {
  pickFormat((format) => shortsMaker(format));
}

export function shortsMaker(format: ShortsFormat, look?: ShortsLookKey): HTMLElement {
  return openMaker(format, viralPicker, look);
}

/** The maker of a format that a link names, else all of them. */
export function startShort(key?: string | null): void {
  const format = shortsFormat(key);
  if (format) shortsMaker(format);
  else viralPicker();
}
