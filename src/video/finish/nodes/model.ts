/** What a colour node holds. Node 1 is the clip's own grade; a clip's `nodes` are the second one and those after it. */
import * as v from 'valibot';
import { clamp, radians } from '../../../shell';
import {
  curvesAndWheels,
  type GradeNode,
  likeDefaults,
  type NodeKey,
  type NodeWindow,
  plainNumber,
} from '../../core';

export const NODE_WINDOW_SHAPES = [
  ['none', 'Whole picture'],
  ['circle', 'Circle'],
  ['rect', 'Rectangle'],
  ['grad', 'Gradient (sky, ground)'],
] as const satisfies readonly (readonly [NodeWindow['type'], string])[];

const defaultNodeKey = (): NodeKey => ({ on: false, h: 25, w: 40, soft: 0.4, ylo: 0, yhi: 1 });

const defaultNodeWindow = (): NodeWindow => ({
  type: 'none',
  x: 0.5,
  y: 0.5,
  w: 0.22,
  h: 0.3,
  rot: 0,
  soft: 0.35,
  inv: false,
  trk: null,
});

const NEUTRAL = {
  on: true,
  name: '',
  mix: 1,
  ex: 0,
  con: 0,
  sat: 0,
  temp: 0,
  tint: 0,
  hi: 0,
  sh: 0,
  hue: 0,
  lift: 0,
  gam: 0,
  gain: 0,
  shH: 210,
  shA: 0,
  hiH: 35,
  hiA: 0,
};

/** A node with nothing missing but what only some have. */
export type WholeNode = typeof NEUTRAL &
  Pick<GradeNode, 'mode' | 'wheels' | 'curves'> & { q: NodeKey; win: NodeWindow };

export function newGradeNode(): WholeNode {
  return { ...NEUTRAL, q: defaultNodeKey(), win: defaultNodeWindow() };
}

/** A copy in which nothing is missing. */
export function wholeNode(node: GradeNode): WholeNode {
  return {
    ...NEUTRAL,
    ...node,
    q: { ...defaultNodeKey(), ...node.q },
    win: { ...defaultNodeWindow(), ...node.win },
  };
}

const SHAPE_NAMES: Readonly<Record<string, string>> = { circle: 'Circle', rect: 'Box', grad: 'Gradient' };

/** What a node without a name of its own is called. */
export function defaultNodeName({ q, win }: GradeNode): string {
  const shape = SHAPE_NAMES[win?.type ?? 'none'];
  if (shape) return win?.trk?.length ? `${shape} (tracked)` : shape;
  return q?.on ? 'Key' : 'Correction';
}

/** Where the centre of a window is, at a time counted from the clip's start. */
export function trackedWindowAt(
  { x, y, trk }: Pick<NodeWindow, 'x' | 'y' | 'trk'>,
  t: number,
): [x: number, y: number] {
  const last = trk?.at(-1);
  if (!trk || !last) return [x, y];
  const next = trk.findIndex((point) => point.t > t);
  if (next < 0) return [last.x, last.y];
  const to = trk[next]!;
  const from = trk[next - 1] ?? to;
  const part = clamp((t - from.t) / (to.t - from.t || 1), 0, 1);
  return [from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part];
}

/** A shift of red, green and blue towards a hue, which makes nothing brighter. */
export function hueTintRgb(hue: number, amount: number): [red: number, green: number, blue: number] {
  const parts = [0, 1, 2].map((i) => Math.cos(radians(hue) - i * 2.0944));
  const mean = parts.reduce((sum, part) => sum + part, 0) / 3;
  return parts.map((part) => (part - mean) * amount) as [number, number, number];
}

const { type, ...places } = defaultNodeWindow();
const point = v.object({ t: plainNumber, x: plainNumber, y: plainNumber });

/** A project's nodes, which may come from a file of anybody's making. */
export const nodesSchema = v.array(
  v.object({
    ...likeDefaults(NEUTRAL),
    mode: v.optional(v.fallback(v.optional(v.picklist(['serial', 'parallel', 'layer'])), undefined)),
    q: v.optional(v.fallback(v.object(likeDefaults(defaultNodeKey())), () => ({ ...defaultNodeKey() }))),
    win: v.optional(
      v.fallback(
        v.object({
          ...likeDefaults(places),
          type: v.optional(v.fallback(v.picklist(NODE_WINDOW_SHAPES.map(([shape]) => shape)), type)),
          trk: v.optional(v.fallback(v.nullable(v.array(point)), null)),
        }),
        () => ({ ...defaultNodeWindow() }),
      ),
    ),
    ...curvesAndWheels,
  }),
);
