/*
 * Feeds Visit clock times as plain numbers, so that gaps, repeated sends and the limit on actions
 * are checked without waiting, and passes addresses with a room's code through it to see them
 * emptied.
 */
import { expect, test } from 'vitest';
import { Visit } from './visit';

const around = { p: '/', q: '', r: '', w: 800, l: 'en', b: 0, m: 0, g: 0 } as const;
const MINUTE = 60_000;

test('a visit is told once for all that is new, without idle time', () => {
  const visit = new Visit(0, true);
  visit.reach(40);
  visit.activity(2000, true);
  // Too soon to be looked at, but the visitor did something.
  visit.activity(2500, false);
  // Ten minutes away from the desk count as 30 seconds.
  visit.activity(10 * MINUTE, true);
  const told = visit.hide(10 * MINUTE + 1000, around);
  // Engaged time is 2 s, then 30 s for the long gap and 1 s more; `d` runs on from the start
  // regardless.
  expect(told).toMatchObject({ e: 33_000, d: 601_000, s: 40, x: 1, a: [] });
  expect(told?.i).toMatch(/^[a-z\d]{9,14}$/);
  expect(visit.hide(11 * MINUTE, around)).toBeNull();
  visit.show(12 * MINUTE);
  visit.typeSearch('  Remove Noise ');
  // Ten milliseconds more still round to 33 seconds; the typed search, now an action, is what
  // makes this record new.
  expect(visit.hide(12 * MINUTE + 10, around)).toMatchObject({ e: 33_010, a: [['search', 'remove noise']] });
  for (let i = 0; i < 40; i++) visit.act('out', `${i}`);
  visit.show(13 * MINUTE);
  expect(visit.hide(13 * MINUTE, around)?.a).toHaveLength(30);
});

test('a page that nobody saw tells nothing, and no record holds the code of a room', () => {
  expect(new Visit(0, false).hide(MINUTE, around)).toBeNull();
  const secret = { ...around, q: '?a=1&edit=Secret&b=2', r: 'https://studio.test/?edit=Secret#image' };
  expect(new Visit(0, true).hide(MINUTE, secret)).toMatchObject({
    q: '?a=1&edit=&b=2',
    r: 'https://studio.test/?edit=#image',
  });
});
