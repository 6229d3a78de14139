/** Lays together what the packaged program needs, in a folder that the runtime can start. */
import { cp, mkdir, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { build } from 'vite';
import { PACKED_FORMS } from '../../server/packed';
import { ORIGIN, PRODUCT, PUBLISHER, UPDATE_SETTINGS } from '../settings';

const ROOT = resolve(import.meta.dirname, '../..');

/**
 * One file with all that it imports but the runtime. As CommonJS: pages in a sandbox take no other scripts, and the
 * program can't wait for anything while it is loaded, as the runtime would wait in turn.
 */
async function bundle(entry: string, to: string, name: string): Promise<void> {
  await build({
    root: ROOT,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    ssr: { noExternal: true, external: ['electron'] },
    // What a build sets must hold on computers that know nothing of it.
    define: { 'process.env.VELMORAN_HOST': JSON.stringify(process.env['VELMORAN_HOST']) ?? 'undefined' },
    build: {
      ssr: join(import.meta.dirname, entry),
      outDir: to,
      emptyOutDir: false,
      target: 'node22',
      rolldownOptions: { output: { format: 'cjs', entryFileNames: name } },
    },
  });
}

export interface Program {
  /** The finished site, which then works without a connection. */
  site: string;
  version: string;
}

export async function packProgram({ site, version }: Program, to: string): Promise<void> {
  await rm(to, { recursive: true, force: true });
  await mkdir(to, { recursive: true });
  await bundle('main.ts', to, 'main.cjs');
  await bundle('preload.ts', to, 'preload.cjs');
  // The program reads its site from the disk, where smaller forms win nothing.
  const isPlain = (file: string) => !PACKED_FORMS.some(({ ending }) => file.endsWith(ending));
  await cp(site, join(to, 'site'), { recursive: true, filter: isPlain });
  await cp(join(ROOT, 'public/icon-512.png'), join(to, 'icon.png'));
  const name = PRODUCT.toLowerCase();
  for (const [file, facts] of Object.entries({
    'package.json': { name, productName: PRODUCT, version, main: 'main.cjs' },
    [UPDATE_SETTINGS]: {
      provider: 'generic',
      url: `${ORIGIN}/downloads`,
      updaterCacheDirName: `${name}-updates`,
      ...(PUBLISHER && { publisherName: PUBLISHER }),
    },
  })) {
    await writeFile(join(to, file), JSON.stringify(facts, null, 2));
  }
}
