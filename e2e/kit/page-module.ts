/** Parts of the program by themselves in a real page, for what neither Node nor the finished editor can show. */
import { basename, resolve } from 'node:path';
import type { JSHandle, Page } from '@playwright/test';
import { build } from 'vite';

/** The entry comes first; what it loads later follows. */
type Bundle = { fileName: string; code: string }[];

const bundles = new Map<string, Promise<Bundle>>();

async function bundle(file: string): Promise<Bundle> {
  const result = await build({
    logLevel: 'error',
    publicDir: false,
    build: { write: false, minify: false, lib: { entry: resolve(file), formats: ['es'], fileName: 'module' } },
  });
  const [first] = Array.isArray(result) ? result : [result];
  if (!first || !('output' in first)) throw new Error(`${file} gave no bundle.`);
  return first.output.filter((part) => part.type === 'chunk');
}

/**
 * Loads a source file into the page, with all that it imports: a copy apart from the editor's own. The type says what it
 * exports: `pageModule<typeof import('../src/…')>(page, 'src/…')`.
 */
export async function pageModule<M>(page: Page, file: string): Promise<JSHandle<M>> {
  let made = bundles.get(file);
  if (!made) bundles.set(file, (made = bundle(file)));
  const parts = await made;
  const folder = `/test-modules/${basename(file, '.ts')}/`;
  await page.route(`**${folder}**`, (route) => {
    const part = parts.find(({ fileName }) =>
      route
        .request()
        .url()
        .endsWith(folder + fileName),
    );
    return part ? route.fulfill({ contentType: 'text/javascript', body: part.code }) : route.abort();
  });
  return page.evaluateHandle(`import('${folder}${parts[0]!.fileName}')`) as Promise<JSHandle<M>>;
}
