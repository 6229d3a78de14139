/** Parts of the program by themselves in a real page, for what neither Node nor the finished editor can show. */
import { basename, resolve } from 'node:path';
import type { JSHandle, Page } from '@playwright/test';
import { build } from 'vite';

const bundles = new Map<string, Promise<string>>();

async function bundle(file: string): Promise<string> {
  const result = await build({
    logLevel: 'error',
    publicDir: false,
    build: { write: false, minify: false, lib: { entry: resolve(file), formats: ['es'], fileName: 'module' } },
  });
  const [first] = Array.isArray(result) ? result : [result];
  if (!first || !('output' in first)) throw new Error(`${file} gave no bundle.`);
  return first.output[0].code;
}

/**
 * Loads a source file into the page, with all that it imports: a copy apart from the editor's own. The type says what it
 * exports: `pageModule<typeof import('../src/…')>(page, 'src/…')`.
 */
export async function pageModule<M>(page: Page, file: string): Promise<JSHandle<M>> {
  let code = bundles.get(file);
  if (!code) bundles.set(file, (code = bundle(file)));
  const path = `/test-modules/${basename(file, '.ts')}.js`;
  const body = await code;
  await page.route(`**${path}`, (route) => route.fulfill({ contentType: 'text/javascript', body }));
  return page.evaluateHandle(`import('${path}')`) as Promise<JSHandle<M>>;
}
