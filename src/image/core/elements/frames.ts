/** Places for photos, drawn until there is one. */
import { selectedLayers } from '../document';
import { endShadow } from '../pixels/shadow';
import { frameOutline } from '../render/paint-picture';
import { IM } from '../state';
import type { DesignLayer, Fractions, FrameLayer } from '../types';

/** A place that waits for a photo, and may be filled or taken away. */
export const isEmptyFrame = (layer: DesignLayer): layer is FrameLayer =>
  layer.type === 'frame' && !layer.hidden && !layer.locked;

/** The next photo goes there, unless one is selected already. */
export function selectEmptyFrame(): void {
  if (selectedLayers()[0]?.type === 'frame') return;
  const frame = IM.doc?.layers.find(isEmptyFrame);
  if (frame) IM.sel = [frame.id];
}

export function paintFrame(context: CanvasRenderingContext2D, layer: FrameLayer): void {
  const { w, h } = layer;
  context.beginPath();
  frameOutline(context, layer);
  context.fillStyle = '#dfe3e8';
  context.fill();
  endShadow(context);

  context.save();
  context.clip();
  context.beginPath();
  for (let x = -h; x < w; x += Math.max(w, h) / 14) {
    context.moveTo(x - w / 2, -h / 2);
    context.lineTo(x - w / 2 + h, h / 2);
  }
  context.lineWidth = Math.max(w, h) / 60;
  context.strokeStyle = 'rgba(0,0,0,.06)';
  context.stroke();
  context.restore();

  // Hills in a picture.
  const side = Math.min(w, h) * 0.22;
  context.beginPath();
  context.rect(-side / 2, -0.38 * side, side, 0.76 * side);
  context.moveTo(-side / 2, 0.25 * side);
  for (const [x, y] of [
    [-0.1, -0.08],
    [0.18, 0.18],
    [0.3, 0.06],
    [0.5, 0.25],
  ] as const) {
    context.lineTo(x * side, y * side);
  }
  context.lineWidth = side / 12;
  context.lineJoin = 'round';
  context.strokeStyle = '#9aa4b1';
  context.stroke();
}

/** The part of a picture that fills a box: all of its height or all of its width, from the middle. */
export function coveringPart(
  picture: { width: number; height: number },
  { w, h }: Pick<FrameLayer, 'w' | 'h'>,
): Fractions {
  const wider = picture.width / picture.height / (w / h);
  const [across, down] = [Math.min(1, 1 / wider), Math.min(1, wider)];
  return { x: (1 - across) / 2, y: (1 - down) / 2, w: across, h: down };
}

export type Cell = readonly [x: number, y: number, w: number, h: number];

const cells = (columns: number, rows: number): Cell[] =>
  Array.from({ length: columns * rows }, (_, i) => [
    (i % columns) / columns,
    Math.floor(i / columns) / rows,
    1 / columns,
    1 / rows,
  ]);

/** Places for several photos, as fractions of the page. */
export const PHOTO_GRIDS: readonly (readonly [label: string, cells: readonly Cell[]])[] = [
  ['1', cells(1, 1)],
  ['2 side by side', cells(2, 1)],
  ['2 stacked', cells(1, 2)],
  ['3 columns', cells(3, 1)],
  [
    '1 + 2',
    [
      [0, 0, 0.5, 1],
      [0.5, 0, 0.5, 0.5],
      [0.5, 0.5, 0.5, 0.5],
    ],
  ],
  ['2 × 2', cells(2, 2)],
  ['Big + 3', [[0, 0, 1, 0.62], ...cells(3, 1).map(([x, , w]): Cell => [x, 0.62, w, 0.38])]],
  ['3 × 3', cells(3, 3)],
];
