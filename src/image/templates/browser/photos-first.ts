/** Whoever opens a photo doesn't wait for templates: they are loaded and drawn before that, or after it. */
import { pageRests } from '../../../shell';
import { imOpenFiles } from '../../core';

const openings = new Set<Promise<void>>();

export function watchOpenings(): void {
  imOpenFiles.extend('before templates', (next) => async (files) => {
    const opening = next(files);
    openings.add(opening);
    try {
      await opening;
    } finally {
      openings.delete(opening);
    }
  });
}

export async function photosFirst(): Promise<void> {
  while (openings.size > 0) await Promise.allSettled(openings);
}

/** Also for photos that are opened as soon as the editor is there. */
export async function nothingElseToDo(): Promise<void> {
  await pageRests();
  await photosFirst();
}
