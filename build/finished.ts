/** Marks a build that has come to its end: one that was stopped halfway leaves pages without their scripts. */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Plugin } from 'vite';

/** Goes with all else when the next build begins. */
export const FINISHED = '.finished';

export function finished(): Plugin {
  return {
    name: 'finished',
    apply: 'build',
    writeBundle: {
      order: 'post',
      sequential: true,
      handler: ({ dir = '.' }) => writeFile(join(dir, FINISHED), ''),
    },
  };
}
