import { expect, test } from 'vitest';
import { publish } from './hooks';
import { operation } from './operation';

test('code outside the editor finds live state and the outermost form of every operation', () => {
  const scope = globalThis as unknown as Record<string, Record<string, unknown>>;
  let clip = { name: 'a' };
  const go = operation('go', (view: string) => view);
  publish('__velmoran', {
    go,
    get state() {
      return clip;
    },
    old: 1,
  });
  publish('__velmoran', { old: 2 });
  expect(scope['__quillmar']).toBe(scope['__velmoran']);
  clip = { name: 'b' };
  go.extend('tips', (next) => (view) => `${next(view)}!`);
  const hook = scope['__velmoran'] as { go: typeof go; state: typeof clip; old: number };
  expect([hook.go('home'), hook.state.name, hook.old]).toEqual(['home!', 'b', 2]);
});
