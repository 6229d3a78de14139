/*
 * Checks that an operation stays one and the same function while its base and links change, and
 * that its chain is composed anew on the next call after a change. Each test declares its own
 * operations, so no links carry over.
 */
import { expect, test } from 'vitest';
import { operation, optionalOperation } from './operation';

test('callers reach the outermost link, in the order in which the links were added', () => {
  const save = operation('save', (name: string) => `saved ${name}`);
  // Taken before any link exists: callers may keep such a reference, and it must still reach links
  // added later.
  const early = save;
  for (const link of ['share', 'count', 'log', 'mail', 'sign', 'seal', 'ship']) {
    save.extend(link, (next) => (name) => `${link}(${next(name)})`);
  }
  expect(early('a')).toBe('ship(seal(sign(mail(log(count(share(saved a)))))))');
  expect(save.links).toEqual(['share', 'count', 'log', 'mail', 'sign', 'seal', 'ship']);
});

test('a link may come before the owner, and between two calls', () => {
  const draw = operation<(x: number) => number>('draw');
  draw.extend('twice', (next) => (x) => next(x) * 2);
  expect(draw.provided).toBe(false);
  draw.provide((x) => x + 1);
  expect(draw(1)).toBe(4);
  // The call above has already composed a chain, which this must discard, or the next call would
  // give 4 again. The link ignores `next`, so neither the doubling nor the base runs.
  draw.extend('instead', () => (x) => -x);
  expect(draw(1)).toBe(-1);
});

test('an operation that nobody provides is named, and none is provided or extended twice by the same hand', () => {
  const missing = operation<() => void>('vExportRun');
  expect(() => missing()).toThrow('"vExportRun"');
  missing.provide(() => {});
  expect(() => missing.provide(() => {})).toThrow('"vExportRun"');
  missing.extend('x', (next) => next);
  expect(() => missing.extend('x', (next) => next)).toThrow('"x"');
});

test('an optional operation is quiet until somebody provides it, and its links run all the same', () => {
  const seen: string[] = [];
  const redraw = optionalOperation<(what: string) => void>('redraw');
  redraw('nothing');
  redraw.extend('after', (next) => (what) => {
    next(what);
    seen.push(`after ${what}`);
  });
  redraw('a');
  expect(redraw.provided).toBe(false);
  redraw.provide((what) => seen.push(what));
  redraw('b');
  expect(seen).toEqual(['after a', 'b', 'after b']);
});
