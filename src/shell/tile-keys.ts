/** Grids of tiles, which one press puts somewhere. */

const centreOf = (tile: Element) => {
  const { left, top, width, height } = tile.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2, top, bottom: top + height };
};

/** Rows touch where places are rounded: tiles of neighbouring rows may share a part of a pixel. */
const SHARED = 1;

/** The nearest tile in the rows above (-1) or below (1). */
function inOtherRow(tiles: readonly HTMLElement[], from: HTMLElement, way: number): HTMLElement | undefined {
  const here = centreOf(from);
  let nearest: HTMLElement | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const tile of tiles) {
    const { x, y, top, bottom } = centreOf(tile);
    const isThere = way > 0 ? top >= here.bottom - SHARED : bottom <= here.top + SHARED;
    const apart = Math.hypot(x - here.x, y - here.y);
    if (isThere && apart < least) [nearest, least] = [tile, apart];
  }
  return nearest;
}

/**
 * Makes a grid of buttons one stop for the Tab key, moved through by the arrow keys: its `keydown` handler. It asks for
 * nothing else, so the tiles may change at any time.
 */
export function tileKeys(event: KeyboardEvent): void {
  const { key, shiftKey, ctrlKey, altKey, metaKey } = event;
  const tiles = [
    ...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('button:not(:disabled)'),
  ];
  const at = tiles.indexOf(event.target as HTMLElement);
  if (at < 0 || ctrlKey || altKey || metaKey) return;
  if (key === 'Tab') {
    // The browser goes on from the tile at that end.
    tiles.at(shiftKey ? 0 : -1)!.focus({ preventScroll: true });
    return;
  }
  const to = {
    ArrowRight: () => tiles[at + 1],
    ArrowLeft: () => tiles[at - 1],
    ArrowDown: () => inOtherRow(tiles, tiles[at]!, 1),
    ArrowUp: () => inOtherRow(tiles, tiles[at]!, -1),
    Home: () => tiles[0],
    End: () => tiles.at(-1),
  }[key];
  if (!to) return;
  event.preventDefault();
  // The editor's own shortcuts would move what is selected.
  event.stopPropagation();
  to()?.focus();
}
