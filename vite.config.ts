import { resolve } from 'node:path';
import type { Plugin, UserConfig } from 'vite';
import { defineConfig } from 'vitest/config';
import { finished } from './build/finished.ts';
import { icons } from './build/icons.ts';
import { licences } from './build/licences.ts';
import { aheadList, startLimit } from './build/loading.ts';
import { packedFiles } from './build/packed-files.ts';
import { scriptPolicy } from './build/script-policy.ts';
import { sitePages } from './build/site-pages.ts';
import { tilePictures } from './build/tile-pictures.ts';
import { typeSize } from './build/type-size.ts';

/** Makes the page cross-origin isolated, for threads in WebAssembly, and leaves sign-in windows their opener. */
const headers = { 'Document-Isolation-Policy': 'isolate-and-credentialless' };

// The reload guard, the error reports and the desktop program know the editor's file as /app.<hex>.js; all that
// loads on first use lies under /lib/ and carries a hash, since it may be kept for good.
const LATER = 'lib/[name].[hash].js';
const FILES = 'lib/[name].[hash][extname]';

/** On a busy machine it would talk about its plugins each time. */
const CHECKS = { bundlerTimings: false, pluginTimings: false };

/**
 * `npm run dev` gives workers whole modules, also what only pages use of them, which the build leaves out. This form of
 * the template library loads without a page, too.
 */
const templatesInWorkers: Plugin = {
  name: 'templates in workers',
  apply: (_, { command }) => command === 'serve' && !process.env['VITEST'],
  config() {
    const form = resolve('node_modules/lit-html/node');
    return {
      resolve: {
        alias: [
          { find: /^lit-html$/, replacement: `${form}/lit-html.js` },
          { find: /^lit-html\//, replacement: `${form}/` },
        ],
      },
    };
  },
};

const shipped = licences();

const build: UserConfig['build'] = {
  target: 'es2023',
  assetsInlineLimit: 0,
  modulePreload: { polyfill: false },
  reportCompressedSize: false,
  chunkSizeWarningLimit: 6000,
  rolldownOptions: {
    checks: CHECKS,
    output: {
      entryFileNames: 'app.[hash].js',
      chunkFileNames: LATER,
      assetFileNames: FILES,
      hashCharacters: 'hex',
    },
  },
};

export default defineConfig({
  plugins: [
    templatesInWorkers,
    icons(),
    tilePictures(),
    shipped.page,
    scriptPolicy(),
    startLimit(),
    aheadList(),
    ...sitePages(() => [icons(), scriptPolicy()], { build, css: typeSize }),
    packedFiles(),
    finished(),
  ],
  css: typeSize,
  publicDir: 'public',
  server: { headers },
  optimizeDeps: { exclude: ['onnxruntime-web', 'libraw-wasm'] },
  worker: {
    format: 'es',
    plugins: () => [icons(), shipped.workers],
    rolldownOptions: {
      checks: CHECKS,
      // Otherwise each worker's build reads all that the rooms offer, with their workers, which would take gigabytes.
      experimental: { lazyBarrel: true },
      output: { entryFileNames: LATER, chunkFileNames: LATER, assetFileNames: FILES, hashCharacters: 'hex' },
    },
  },
  build: {
    outDir: 'dist/site',
    emptyOutDir: true,
    ...build,
  },
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'host/**/*.test.ts', 'build/**/*.test.ts'],
    pool: 'forks',
    isolate: false,
    setupFiles: ['build/fresh-modules.ts'],
    environment: 'node',
    // Each process loads the program anew: more of them take longer.
    maxWorkers: 3,
    // Machines that do much else at the same time are slow, not broken. Judges take as long as somebody lets them.
    testTimeout: process.env['VELMORAN_EDITS'] ? 0 : 300_000,
  },
});
