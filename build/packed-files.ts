/** Puts the compressed forms of the finished site's scripts, styles and pages beside them, for the server to send. */
import { readdirSync } from 'node:fs';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { Plugin } from 'vite';
import { isPackable, PACKED_FORMS } from '../server/packed.ts';

/** The best would take a minute, and be a tenth smaller. */
const BROTLI = { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } };
const PACK = {
  br: (data: Buffer) => promisify(brotliCompress)(data, BROTLI),
  gzip: (data: Buffer) => promisify(gzip)(data, { level: 9 }),
};
/** Smaller ones fit into one packet anyway. */
const LEAST_BYTES = 1000;

export function packedFiles(): Plugin {
  return {
    name: 'compressed scripts, styles and pages',
    apply: 'build',
    writeBundle: {
      // When the other plugins have written their files, too.
      order: 'post',
      sequential: true,
      async handler({ dir = '.' }) {
        const names = readdirSync(dir, { recursive: true, encoding: 'utf8' }).filter(isPackable);
        await Promise.all(
          names.map(async (name) => {
            const file = join(dir, name);
            if ((await stat(file)).size < LEAST_BYTES) return;
            const data = await readFile(file);
            await Promise.all(
              PACKED_FORMS.map(async ({ encoding, ending }) =>
                writeFile(file + ending, await PACK[encoding](data)),
              ),
            );
          }),
        );
      },
    },
  };
}
