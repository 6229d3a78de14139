// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { tileKeys } from './tile-keys';

test('the arrow keys take every row, also where rounded rows share a part of a pixel', () => {
  const grid = document.createElement('div');
  // With a height of 267.02, the first row ends at 267.02 while the second begins at 267. Compared
  // without tolerance, ArrowDown would skip that row and land on tile 5.
  const tops = [0, 0, 267, 267, 534, 534];
  grid.append(
    ...tops.map((top, i) => {
      const tile = document.createElement('button');
      tile.getBoundingClientRect = () => new DOMRect((i % 2) * 200, top, 190, 267.02);
      return tile;
    }),
  );
  document.body.append(grid);
  // The handler looks for its tiles in the element that it listens on, so the keys sent to a tile
  // must bubble.
  grid.addEventListener('keydown', tileKeys);
  const tiles = [...grid.querySelectorAll('button')];
  tiles[1]!.focus();
  const places = ['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowLeft'].map((key) => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    return tiles.indexOf(document.activeElement as HTMLButtonElement);
  });
  expect(places).toEqual([3, 5, 3, 2]);
});
