/** Texts and what belongs to them, one below the other, as large as the room allows. */
import { layersBottom, type Made, shiftLayers } from './layers';

/** Its layers' places are counted from its own top. */
export interface Group {
  readonly layers: readonly Made[];
  /** The room above it, unless it is the first. */
  readonly gap: number;
}

/** Empty texts leave no gap. */
export function below(gap: number, ...layers: readonly (Made | null)[]): Group | null {
  const made = layers.filter((layer) => layer !== null);
  return made.length > 0 ? { layers: made, gap } : null;
}

const heightOf = (groups: readonly Group[]) =>
  groups.reduce((height, { layers, gap }, i) => height + (i > 0 ? gap : 0) + layersBottom(layers), 0);

export interface Room {
  readonly y: number;
  readonly h: number;
}

const SHRINK = 0.93;
const LEAST = 0.2;

export interface Placed {
  readonly layers: Made[];
  /** What their sizes were multiplied with. */
  readonly factor: number;
  readonly top: number;
  readonly bottom: number;
}

/** Makes the groups smaller until they have room. */
export function placeGroups(
  room: Room,
  make: (factor: number) => readonly (Group | null)[],
  at: 'top' | 'middle' | 'bottom' = 'middle',
): Placed {
  let factor = 1;
  const groupsAt = () => make(factor).filter((group) => group !== null);
  let groups = groupsAt();
  while (heightOf(groups) > room.h && factor > LEAST) {
    factor *= SHRINK;
    groups = groupsAt();
  }
  const spare = room.h - heightOf(groups);
  const top = room.y + spare * { top: 0, middle: 0.5, bottom: 1 }[at];
  let bottom = top;
  for (const [i, { layers, gap }] of groups.entries()) {
    if (i > 0) bottom += gap;
    shiftLayers(layers, bottom);
    bottom = layersBottom(layers);
  }
  return { layers: groups.flatMap(({ layers }) => layers), factor, top, bottom };
}
