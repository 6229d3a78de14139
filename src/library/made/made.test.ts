/*
 * Holds the list of effects and the recipes to each other and pins what must not shift between
 * runs: names, tempos and lengths of some pieces, and which sound the cache gives up first.
 */
import { expect, test } from 'vitest';
import { RECIPES } from './effects';
import type { MadeMusic } from './entries';
import { MUSIC } from './music';
import { renderCache } from './render-cache';
import { SFX } from './sounds';

const pieces = MUSIC as MadeMusic[];

test('pieces of music have keys and names of their own, the same in every run', () => {
  // 31 styles and seven variants of each: 31 * 8.
  expect(pieces.length).toBeGreaterThanOrEqual(248);
  expect(new Set(pieces.map(({ k }) => k)).size).toBe(pieces.length);
  expect(new Set(pieces.map(({ name }) => name)).size).toBe(pieces.length);
  expect(pieces.filter(({ name }) => /\d/.test(name))).toEqual([]);
  const told = ['lofi', 'lofi-v1', 'lofi-v5', 'cine-v3', 'cine-v5', 'zen-v3', 'zen-v7'].map((key) => {
    const { name, bpm, bars, grp } = pieces.find(({ k }) => k === key)!;
    return [name, bpm, bars, grp];
  });
  expect(told).toEqual([
    ['Lo-fi study', 80, 16, 'Chill'],
    ['Slow afternoon', 77, 16, 'Chill'],
    ['Cloudy tape', 85, 20, 'Chill'],
    ['Final kingdom', 72, 10, 'Cinematic'],
    ['Rising storm', 76, 16, 'Cinematic'],
    ['Quiet steps', 60, 8, 'Chill'],
    ['Rainy pages', 59, 8, 'Chill'],
  ]);
});

test('each sound effect in the list has a recipe', () => {
  const keys = SFX.filter(({ file }) => !file).map(({ k }) => k);
  expect(keys.length).toBeGreaterThanOrEqual(93);
  // Sorted, as the order doesn't matter; equality also finds a recipe that no entry names.
  expect(keys.toSorted()).toEqual(Object.keys(RECIPES).toSorted());
});

test('made sounds are kept until they take too much memory; those in use stay', () => {
  // 40,000,000 bytes each: five fit below the 209,715,200 of the cache, the sixth makes
  // 240,000,000 and pushes out one. That is `b`, since the `get` has moved `a` behind the others.
  const long = () => ({ ch: [new Float32Array(10_000_000)], sr: 44_100 });
  const names = ['a', 'b', 'c', 'd', 'e'];
  for (const name of names) renderCache.set(name, long());
  renderCache.get('a');
  renderCache.set('f', long());
  expect([...names, 'f'].filter((name) => renderCache.has(name))).toEqual(['a', 'c', 'd', 'e', 'f']);
});
