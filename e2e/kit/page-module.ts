/** Parts of the program by themselves in a real page, for what neither Node nor the finished editor can show. */
import { basename, resolve } from 'node:path';
import type { JSHandle, Page } from '@playwright/test';
import { rolldown } from 'rolldown';
import { icons } from '../../build/icons';

/** The entry comes first; what it loads later follows. */
type Bundle = { fileName: string; code: string }[];

/** The page is empty, so there is nothing to style; engines have no address in it. */
const noFiles = {
  name: 'no-files',
  resolveId: (file: string) => (file.endsWith('?url') ? { id: file } : null),
  load(file: string) {
    if (file.endsWith('.css')) return { code: '', moduleType: 'js' as const };
    return file.endsWith('?url') ? { code: "export default '';", moduleType: 'js' as const } : null;
  },
};

const bundles = new Map<string, Promise<Bundle>>();

/** Without the site's own build, which would make all its workers and models anew: ten times the time of a test. */
async function bundle(file: string): Promise<Bundle> {
  const parts = await rolldown({ input: resolve(file), platform: 'browser', plugins: [icons(), noFiles] });
  const { output } = await parts.generate({ format: 'es' });
  return output.filter((part) => part.type === 'chunk');
}

/**
 * Opens an empty page with a source file in it, and all that it imports. The type says what it exports:
 * `pageModule<typeof import('../src/…')>(page, 'src/…')`.
 */
export async function pageModule<M>(page: Page, file: string): Promise<JSHandle<M>> {
  let made = bundles.get(file);
  if (!made) bundles.set(file, (made = bundle(file)));
  const parts = await made;
  const folder = `/test-modules/${basename(file, '.ts')}/`;
  await page.route(`**${folder}**`, (route) => {
    const name = new URL(route.request().url()).pathname.slice(folder.length);
    if (!name)
      return route.fulfill({
        contentType: 'text/html',
        body: '<!doctype html><link rel="icon" href="data:,">',
      });
    const part = parts.find(({ fileName }) => fileName === name);
    return part ? route.fulfill({ contentType: 'text/javascript', body: part.code }) : route.abort();
  });
  await page.goto(folder);
  return page.evaluateHandle(`import('${folder}${parts[0]!.fileName}')`) as Promise<JSHandle<M>>;
}
