/*
 * Checks the built-in samples and the loading of further lists into `SFX` and `MUSIC`. The loading
 * test works on fresh modules with a stubbed `fetch`, which fails at first and then serves the
 * real files from `public`.
 */
import { existsSync, readFileSync } from 'node:fs';
import { afterEach, expect, test, vi } from 'vitest';
import { SFX } from '../made/sounds';
import { ALL, MUSIC_GROUPS, SFX_CATEGORIES } from './chips';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.resetModules();
});

test('samples have names that people read, and keys that last', () => {
  const about = (key: string) => SFX.find(({ k }) => k === key);
  // The number is dropped from the name but stays in the key.
  expect(about('f-hats-open-hat-03-open-short')).toMatchObject({ name: 'Open Hat · Open Short', sub: 'Hats' });
  expect(about('f-808s-808-cs2')).toMatchObject({ name: '808 - C#2', file: '/sounds/drums/808s/808-cs2.wav' });
  expect(about('t-note-pop-up')).toMatchObject({ name: 'Pop Up', sub: 'Text tone', len: 1.5 });
  expect(SFX.length).toBeGreaterThanOrEqual(180);
});

test('the catalogue comes once, and then there is something under every chip', async () => {
  // Lists of their own, which no other test sees grow.
  vi.resetModules();
  const { areCatalogueFilesLoaded, loadCatalogueFiles } = await import('./catalogue-files');
  // Imported after the reset, so these are the very arrays that the loader appends to.
  const [{ MUSIC }, { SFX }] = await Promise.all([import('../made/music'), import('../made/sounds')]);
  const lengths = () => [SFX.length, MUSIC.length];
  const before = lengths();
  let isThere = false;
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (path: string) => {
    asked.push(path);
    return new Response(isThere ? readFileSync(`public${path}`) : null, { status: isThere ? 200 : 404 });
  });
  await expect(loadCatalogueFiles()).rejects.toThrow('lib');
  // A failed load must leave both lists as they were.
  expect([areCatalogueFilesLoaded(), ...lengths()]).toEqual([false, ...before]);
  isThere = true;
  // Two calls at once share one load, and the later third adds nothing.
  await Promise.all([loadCatalogueFiles(), loadCatalogueFiles()]);
  await loadCatalogueFiles();
  // Two files for the failed try and two for the good one.
  expect(asked).toHaveLength(4);

  for (const entries of [SFX, MUSIC]) {
    expect(new Set(entries.map(({ k }) => k)).size).toBe(entries.length);
    // `expect.soft` carries on after a miss, so all absent files are reported.
    for (const { name, file } of entries) if (file) expect.soft(existsSync(`public${file}`), name).toBe(true);
  }
  // Compared both ways: no chip without entries, and no category without a chip.
  const groups = (chips: readonly string[]) => chips.filter((chip) => chip !== ALL).sort();
  expect([...new Set(SFX.map(({ cat }) => cat))].sort()).toEqual(groups(SFX_CATEGORIES));
  expect([...new Set(MUSIC.map(({ grp }) => grp))].sort()).toEqual(groups(MUSIC_GROUPS));
});
