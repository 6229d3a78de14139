/** Texts and what belongs to them, one below the other, as large as the room allows. */
import { layersBottom, type Made, shiftLayers } from './layers';

/** Its layers' places are counted from its own top. */
export interface Group {
  readonly layers: readonly Made[];
  /** The room above it, unless it is the first. */
  readonly gap: number;
  /** It may be left out for the letters' sake, and the highest number goes first. */
  readonly spare?: number;
  /** Its own smallest size of letters. */
  readonly least?: number;
}

/** Empty texts leave no gap. */
export function below(gap: number, ...layers: readonly (Made | null)[]): Group | null {
  const made = layers.filter((layer) => layer !== null);
  return made.length > 0 ? { layers: made, gap } : null;
}

/** What the design can do without, when its letters would be too small to read. */
export const spare = (order: number, group: Group | null): Group | null => group && { ...group, spare: order };

const heightOf = (groups: readonly Group[]) =>
  groups.reduce((height, { layers, gap }, i) => height + (i > 0 ? gap : 0) + layersBottom(layers), 0);

export interface Room {
  readonly y: number;
  readonly h: number;
  /** The smallest letters that can be read on the page. */
  readonly least?: number | undefined;
}

const hasSmaller = (groups: readonly Group[], usual: number) =>
  groups.some(({ layers, least = usual }) =>
    layers.some((layer) => layer.type === 'text' && layer.size < 0.999 * least),
  );

const SHRINK = 0.93;
const LEAST = 0.2;

export interface Placed {
  readonly layers: Made[];
  /** What their sizes were multiplied with. */
  readonly factor: number;
  readonly top: number;
  readonly bottom: number;
}

/** Makes the groups smaller until they have room. They begin at `largest`. */
export function placeGroups(
  room: Room,
  make: (factor: number) => readonly (Group | null)[],
  at: 'top' | 'middle' | 'bottom' = 'middle',
  largest = 1,
): Placed {
  let factor = largest;
  let kept = Number.POSITIVE_INFINITY;
  const groupsAt = () =>
    make(factor).filter((group): group is Group => group !== null && (group.spare ?? 0) < kept);
  let groups = groupsAt();
  const fits = () => heightOf(groups) <= room.h;
  for (;;) {
    while (!fits() && factor > LEAST) {
      factor *= SHRINK;
      groups = groupsAt();
    }
    const next = Math.max(0, ...groups.map(({ spare: order = 0 }) => order));
    if (next === 0 || (fits() && !hasSmaller(groups, room.least ?? 0))) break;
    kept = next;
    factor = largest;
    groups = groupsAt();
  }
  const free = room.h - heightOf(groups);
  const top = room.y + free * { top: 0, middle: 0.5, bottom: 1 }[at];
  let bottom = top;
  for (const [i, { layers, gap }] of groups.entries()) {
    if (i > 0) bottom += gap;
    shiftLayers(layers, bottom);
    bottom = layersBottom(layers);
  }
  return { layers: groups.flatMap(({ layers }) => layers), factor, top, bottom };
}
