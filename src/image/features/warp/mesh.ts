/** Bends the picture of a layer: it is cut into triangles, and each is drawn where its corners go. */
import { clamp } from '../../../shell';
import {
  castShadow,
  type DesignLayer,
  isWarped,
  type LayerEffect,
  layerMatrix,
  newCanvas,
  type Point,
  typeOf,
} from '../../core';
import { FARTHEST, imWarpFn, type Mapping } from './mappings';

const CELLS = 24;
const CELLS_OF_FLAT = 14;

type Triangle = readonly [Point, Point, Point];

/** A pixel that an edge runs through, in whatever direction, is covered from both sides. */
const OVERLAP_PX = 0.8;
/** Slivers would become long spikes. */
const MOST_WIDENED = 4;

/** With each edge moved outwards, so that no seam shows between neighbours. */
function widened(triangle: Triangle): Point[] {
  const [[x0, y0], [x1, y1], [x2, y2]] = triangle;
  const sides = [Math.hypot(x1 - x2, y1 - y2), Math.hypot(x2 - x0, y2 - y0), Math.hypot(x0 - x1, y0 - y1)];
  const around = sides.reduce((sum, side) => sum + side, 0) || 1;
  // The middle of the circle inside, which is as far from every edge.
  const middle = (axis: 0 | 1) => triangle.reduce((sum, point, i) => sum + point[axis] * sides[i]!, 0) / around;
  const [mx, my] = [middle(0), middle(1)];
  const radius = Math.abs((x1 - x0) * (y2 - y0) - (x2 - x0) * (y1 - y0)) / around;
  const factor = Math.min(MOST_WIDENED, 1 + OVERLAP_PX / radius);
  return triangle.map(([x, y]) => [mx + (x - mx) * factor, my + (y - my) * factor]);
}

/** Draws one triangle of a picture onto another. What lies there already is replaced, see-through places too. */
export function drawTriangle(
  context: CanvasRenderingContext2D,
  source: HTMLCanvasElement,
  [[sx0, sy0], [sx1, sy1], [sx2, sy2]]: Triangle,
  to: Triangle,
): void {
  const [[x0, y0], [x1, y1], [x2, y2]] = to;
  const area = (sx1 - sx0) * (sy2 - sy0) - (sx2 - sx0) * (sy1 - sy0);
  if (Math.abs(area) < 1e-9 || !to.flat().every(Number.isFinite)) return;
  const across = (d1: number, d2: number) => (d1 * (sy2 - sy0) - d2 * (sy1 - sy0)) / area;
  const down = (d1: number, d2: number) => (d2 * (sx1 - sx0) - d1 * (sx2 - sx0)) / area;
  const [a, b] = [across(x1 - x0, x2 - x0), across(y1 - y0, y2 - y0)];
  const [c, d] = [down(x1 - x0, x2 - x0), down(y1 - y0, y2 - y0)];
  context.save();
  context.beginPath();
  for (const point of widened(to)) context.lineTo(...point);
  context.closePath();
  context.globalCompositeOperation = 'destination-out';
  context.fill();
  context.globalCompositeOperation = 'lighter';
  context.clip();
  context.transform(a, b, c, d, x0 - a * sx0 - c * sy0, y0 - b * sx0 - d * sy0);
  context.drawImage(source, 0, 0);
  context.restore();
}

const mappingOf = ({ warp, w, h }: DesignLayer): Mapping => imWarpFn(warp!, Math.max(1e-6, h / Math.max(1, w)));

/** What stands out of the box is bent, too: long letters, lines along the edge. As fractions of the box. */
function rimOf(layer: DesignLayer): Point {
  const beyond = (typeOf(layer)?.overhang?.(layer) ?? 0) + 1;
  // No narrower than a cell: slivers would draw what lies in the box outside it.
  const share = (side: number) => clamp(beyond / Math.max(1, side), 1 / CELLS, 0.5);
  return [share(layer.w), share(layer.h)];
}

/** From before the box to behind it. */
const steps = (cells: number, rim: number) => [
  -rim,
  ...Array.from({ length: cells + 1 }, (_, i) => i / cells),
  1 + rim,
];

/** The farthest way that a point of the layer's edge goes, in page pixels. */
function farthest(layer: DesignLayer): number {
  const { w, h } = layer;
  const map = mappingOf(layer);
  const [across, down] = rimOf(layer);
  const edge = [
    ...steps(CELLS, across).flatMap((u): Point[] => [-down, 0, 1, 1 + down].map((v) => [u, v])),
    ...steps(CELLS, down).flatMap((v): Point[] => [-across, 0, 1, 1 + across].map((u) => [u, v])),
  ];
  let most = 0;
  for (const [u, v] of edge) {
    const [toU, toV] = map(u, v);
    most = Math.max(most, Math.hypot((toU - u) * w, (toV - v) * h) || 0);
  }
  // Corners that lie crosswise throw points into the distance.
  return Math.min(most, FARTHEST * Math.hypot(w, h));
}

interface Knot {
  readonly from: Point;
  readonly to: Point;
}

/** All triangles of the mesh. Those around the box come first, so that they never cover what is in it. */
function trianglesOf(mesh: readonly (readonly Knot[])[]): (readonly [Knot, Knot, Knot])[] {
  const last = mesh.length - 2;
  const rim: (readonly [Knot, Knot, Knot])[] = [];
  const inside: typeof rim = [];
  for (let row = 0; row <= last; row++) {
    for (let column = 0; column <= last; column++) {
      const [nw, ne] = [mesh[row]![column]!, mesh[row]![column + 1]!];
      const [sw, se] = [mesh[row + 1]![column]!, mesh[row + 1]![column + 1]!];
      const isRim = row === 0 || row === last || column === 0 || column === last;
      (isRim ? rim : inside).push([nw, ne, se], [nw, se, sw]);
    }
  }
  return [...rim, ...inside];
}

function bent(cv: HTMLCanvasElement, layer: DesignLayer, toPicture: DOMMatrixReadOnly): HTMLCanvasElement {
  const { w, h, warp } = layer;
  const map = mappingOf(layer);
  const cells = warp!.mode === 'pin' ? CELLS_OF_FLAT : CELLS;
  const place = ([u, v]: Point): Point => {
    const { x, y } = toPicture.transformPoint({ x: (u - 0.5) * w, y: (v - 0.5) * h });
    return [x, y];
  };
  const [across, down] = rimOf(layer);
  const mesh = steps(cells, down).map((v) =>
    steps(cells, across).map((u): Knot => ({ from: place([u, v]), to: place(map(u, v)) })),
  );
  const result = newCanvas(cv.width, cv.height);
  const context = result.getContext('2d')!;
  const isBeside = (points: Triangle) =>
    points.every(([x]) => x < 0) ||
    points.every(([x]) => x > cv.width) ||
    points.every(([, y]) => y < 0) ||
    points.every(([, y]) => y > cv.height);
  for (const [a, b, c] of trianglesOf(mesh)) {
    const to: Triangle = [a.to, b.to, c.to];
    if (!isBeside(to)) drawTriangle(context, cv, [a.from, b.from, c.from], to);
  }
  return result;
}

export const warpEffect: LayerEffect = {
  id: 'warp',
  order: 250,
  suits: isWarped,
  reach: farthest,
  apply({ cv, x, y }, layer, toTarget) {
    const toPicture = new DOMMatrix([1, 0, 0, 1, -x, -y]).multiply(toTarget).multiply(layerMatrix(layer));
    const picture = bent(cv, layer, toPicture);
    if (layer.shadow) {
      const context = picture.getContext('2d')!;
      const scale = Math.hypot(toTarget.a, toTarget.b) || 1;
      const alone = newCanvas(cv.width, cv.height);
      alone.getContext('2d')!.drawImage(picture, 0, 0);
      context.globalCompositeOperation = 'destination-over';
      castShadow(context, layer.shadow, scale, () => context.drawImage(alone, 0, 0));
    }
    return { cv: picture, x, y };
  },
};
