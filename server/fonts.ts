/**
 * Fonts for designs, as web font catalogues offer them: the list of all families, a
 * stylesheet with those that a page asks for, and their files. Whatever `@fontsource` package is installed can be had.
 */
import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { json, type Service } from './service';

const PATH = '/api/fonts';
const FILE = /^\/api\/fonts\/([a-z\d-]+)\/([a-z\d-]+\.woff2)$/;
const packages = createRequire(import.meta.url);
/** Files of a package never change while the server runs. */
const HEADERS = { 'Cache-Control': 'public, max-age=604800', 'Access-Control-Allow-Origin': '*' };

function folderOf(slug: string): string | null {
  if (!/^[a-z\d-]+$/.test(slug)) return null;
  try {
    return dirname(packages.resolve(`@fontsource/${slug}/package.json`));
  } catch {
    return null;
  }
}

/** What the packages tell of themselves has the form of the public catalogue. */
async function listFamilies(): Promise<object[]> {
  const folders = packages.resolve.paths('@fontsource/any')?.map((folder) => join(folder, '@fontsource'));
  const folder = folders?.find(existsSync);
  if (!folder) return [];
  const slugs = await readdir(folder);
  const told = await Promise.all(
    slugs.map((slug) => readFile(join(folder, slug, 'metadata.json'), 'utf8').catch(() => null)),
  );
  return told.filter((text) => text !== null).map((text) => JSON.parse(text) as object);
}

/** "ital,wght@0,400;1,700" names a regular and a bold italic font; without it the regular one is meant. */
function stylesOf(axes: string | undefined): string[] {
  const [names = '', list = ''] = axes?.split('@') ?? [];
  const order = names.split(',');
  const styles = list.split(';').map((values) => {
    const given = values.split(',');
    const weight = given[order.indexOf('wght')] ?? '400';
    return `${weight}${given[order.indexOf('ital')] === '1' ? '-italic' : ''}`;
  });
  return [...new Set(styles)].filter((style) => /^\d00(-italic)?$/.test(style));
}

/** None when the family isn't there, or has none of the styles. */
async function rulesOf(asked: string): Promise<string | null> {
  const [family = '', axes] = asked.split(':');
  const slug = family.trim().toLowerCase().replaceAll(' ', '-');
  const folder = folderOf(slug);
  if (!folder) return null;
  const wanted = axes === undefined ? ['400'] : stylesOf(axes);
  const files = wanted.map((style) => join(folder, `${style}.css`)).filter(existsSync);
  const sheets = await Promise.all(files.map((file) => readFile(file, 'utf8')));
  const rules = sheets
    .join('\n')
    // Which letters a file holds stands before its rule: "latin", "greek-ext".
    .replace(
      /\/\* (.+?)-\d00-(?:normal|italic) \*\//g,
      (_, name: string) => `/* ${name.slice(slug.length + 1)} */`,
    )
    .replace(
      /url\(\.\/files\/([a-z\d-]+\.woff2)\) format\('woff2'\)(?:, url\([^)]*\) format\('woff'\))?/g,
      `url(${PATH}/${slug}/$1) format('woff2')`,
    );
  return rules || null;
}

export const fonts: Service = {
  path: PATH,
  limit: 0,
  async answer(request) {
    const { pathname, searchParams } = new URL(request.url);
    const [, slug, name] = FILE.exec(pathname) ?? [];
    if (slug && name) {
      const folder = folderOf(slug);
      const file = folder && join(folder, 'files', name);
      if (!file || !existsSync(file)) return new Response(null, { status: 404 });
      return new Response(await readFile(file), { headers: { ...HEADERS, 'Content-Type': 'font/woff2' } });
    }
    if (pathname === `${PATH}/v1/fonts`) return json(await listFamilies());
    if (pathname !== `${PATH}/css2`) return new Response(null, { status: 404 });
    const sheets = await Promise.all([...new Set(searchParams.getAll('family'))].map(rulesOf));
    const found = sheets.filter((sheet) => sheet !== null);
    if (found.length === 0) return new Response(null, { status: 400 });
    return new Response(found.join('\n'), {
      headers: { ...HEADERS, 'Content-Type': 'text/css; charset=utf-8' },
    });
  },
};
