import { expect, test, vi } from 'vitest';

test('a player that starts stops the others, but not what people play to', async () => {
  // A table of its own, which no other test has filled.
  vi.resetModules();
  const { players, stopOtherPlayers } = await import('./views');
  const stopped: string[] = [];
  for (const id of ['song', 'metro', 'beats']) {
    players.add({ id, staysIn: () => true, stop: () => stopped.push(id), accompanies: id === 'metro' });
  }
  stopOtherPlayers('song');
  expect(stopped).toEqual(['beats']);
});
