/** Runs colour nodes on the card: one pass for each, between three pictures that are kept there. */
import { radians } from '../../../shell';
import {
  curvesIdentity,
  curveTexture,
  type GradeNode,
  type GradeProgram,
  glState,
  linkProgram,
  type NodeWindow,
  type TimelineClip,
  type VideoDocument,
  VX,
  WHEEL_SCALES,
  wheelShift,
  wheelsActive,
} from '../../core';
import { hueTintRgb, trackedWindowAt, type WholeNode, wholeNode } from './model';
import { NODE_FRAG_SHADER } from './shader';

// ---------------------------------------------------------------- Which nodes run

/**
 * Nodes that work on the same picture, in the order of the chain: a serial one begins a group, and works on what the
 * group before has made.
 */
export function nodeGroups<N extends GradeNode>(nodes: readonly N[]): N[][] {
  const groups: N[][] = [];
  for (const node of nodes) {
    const group = node.mode === 'parallel' || node.mode === 'layer' ? groups.at(-1) : undefined;
    if (group) group.push(node);
    else groups.push([node]);
  }
  return groups;
}

const CORRECTIONS = ['ex', 'con', 'sat', 'temp', 'tint', 'hi', 'sh', 'hue'] as const;
const AMOUNTS = [...CORRECTIONS, 'lift', 'gam', 'gain', 'shA', 'hiA'] as const;

function changesColour(node: GradeNode): boolean {
  return (
    node.mix !== 0 &&
    (AMOUNTS.some((amount) => node[amount]) || wheelsActive(node.wheels) || !curvesIdentity(node.curves))
  );
}

/** The place among a clip's `nodes` of the one that shows what it selects; -1 without one. */
function shownPlace({ id }: TimelineClip, project: VideoDocument): number {
  return project.mattes !== false && VX.nodeShow?.id === id ? VX.nodeShow.n : -1;
}

/** A group in which no node changes anything passes its picture on. */
export function workingNodes(clip: TimelineClip, project: VideoDocument): GradeNode[] {
  const { nodes = [] } = clip;
  const shown = nodes[shownPlace(clip, project)];
  return nodeGroups(nodes.filter(({ on }) => on !== false))
    .filter((group) => group.some((node) => node === shown || changesColour(node)))
    .flat();
}

// ---------------------------------------------------------------- What is kept on the card

interface KeptPicture {
  texture: WebGLTexture;
  framebuffer: WebGLFramebuffer;
}

interface Kept extends Partial<GradeProgram> {
  /** All of it goes with the context that it was made in. */
  gl: WebGL2RenderingContext;
  pictures: KeptPicture[];
  width: number;
  height: number;
}

let kept: Kept | null = null;

/** The grade's own pictures have the first three units. */
const UNITS = { src: 3, base: 4, ncurve: 5 } as const;

function makeProgram(gl: WebGL2RenderingContext): Partial<GradeProgram> {
  try {
    const made = linkProgram(gl, NODE_FRAG_SHADER);
    for (const [name, unit] of Object.entries(UNITS)) gl.uniform1i(made.u.get(name) ?? null, unit);
    return made;
  } catch (error) {
    if (!gl.isContextLost()) console.error('[nodes]', error);
    return {};
  }
}

/** None when the card can't draw into it. */
function makePicture(gl: WebGL2RenderingContext, width: number, height: number): KeptPicture | null {
  const texture = gl.createTexture();
  const framebuffer = gl.createFramebuffer();
  gl.activeTexture(gl.TEXTURE0 + UNITS.src);
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texStorage2D(gl.TEXTURE_2D, 1, glState.cbf ? gl.RGBA16F : gl.RGBA8, width, height);
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
  if (gl.checkFramebufferStatus(gl.FRAMEBUFFER) === gl.FRAMEBUFFER_COMPLETE) return { texture, framebuffer };
  drop(gl, [{ texture, framebuffer }]);
  return null;
}

function drop(gl: WebGL2RenderingContext, pictures: readonly KeptPicture[]): void {
  for (const { texture, framebuffer } of pictures) {
    gl.deleteFramebuffer(framebuffer);
    gl.deleteTexture(texture);
  }
}

/** Clips of several sizes in one frame share the pictures, which are as large as the largest. */
function makeRoom(room: Kept, width: number, height: number): boolean {
  if (room.pictures.length > 0 && room.width >= width && room.height >= height) return true;
  const { gl } = room;
  drop(gl, room.pictures);
  room.width = Math.max(room.width, width);
  room.height = Math.max(room.height, height);
  const made = [0, 1, 2]
    .map(() => makePicture(gl, room.width, room.height))
    .filter((picture) => picture !== null);
  room.pictures = made.length === 3 ? made : [];
  if (room.pictures.length > 0) return true;
  drop(gl, made);
  // A smaller clip may still fit.
  room.width = room.height = 0;
  return false;
}

/** Makes all ready for pictures of this size; false when this card can't do it. */
export function prepareNodes(width: number, height: number): boolean {
  const { gl } = glState;
  if (!gl || gl.isContextLost()) return false;
  if (kept?.gl !== gl) kept = { gl, ...makeProgram(gl), pictures: [], width: 0, height: 0 };
  const ready = kept.prog !== undefined && makeRoom(kept, width, height);
  glState.nodeTarget = (ready && kept.pictures[0]?.framebuffer) || null;
  return ready;
}

/** Gives back the room on the card. */
export function forgetNodePictures(): void {
  if (!kept) return;
  drop(kept.gl, kept.pictures);
  Object.assign(kept, { pictures: [], width: 0, height: 0 });
}

// ---------------------------------------------------------------- One pass

const SHAPES: Readonly<Record<NodeWindow['type'], number>> = { none: 0, circle: 1, rect: 2, grad: 3 };

type Rgb = [red: number, green: number, blue: number];

const SLIDERS = { sh: 'lift', mid: 'gam', hi: 'gain' } as const;

/** The shift that a slider, a colour and the node's wheel make together. */
function shift(node: WholeNode, wheel: keyof typeof SLIDERS, hue = 0, amount = 0): Rgb {
  const [colour, light] = WHEEL_SCALES[wheel];
  const lean = hueTintRgb(hue, amount);
  const level = node[SLIDERS[wheel]] * light;
  return wheelShift(node.wheels, wheel).map((part, c) => part + lean[c]! * colour + level) as Rgb;
}

/** What the program takes of a node, at a time counted from the clip's start. */
export function nodeValues(node: WholeNode, t: number): Record<string, number | readonly number[]> {
  const { q, win } = node;
  return {
    ...Object.fromEntries(CORRECTIONS.map((name) => [name, node[name]])),
    mixv: node.mix,
    lift: shift(node, 'sh', node.shH, node.shA),
    gam: shift(node, 'mid'),
    gain: shift(node, 'hi', node.hiH, node.hiA),
    offs: wheelShift(node.wheels, 'off'),
    qh: q.h,
    qw: q.w,
    qsoft: q.soft,
    ylo: q.ylo,
    yhi: q.yhi,
    wc: trackedWindowAt(win, t),
    wrad: [win.w, win.h],
    wrot: radians(win.rot),
    wsoft: win.soft,
    winv: win.inv ? 1 : 0,
  };
}

function setGradeNodeUniforms({ gl, u }: Kept, given: GradeNode, isShown: boolean): void {
  const node = wholeNode(given);
  const at = (name: string) => u?.get(name) ?? null;
  for (const [name, value] of Object.entries(nodeValues(node, glState.tm))) {
    if (typeof value === 'number') gl.uniform1f(at(name), value);
    else if (value.length === 2) gl.uniform2fv(at(name), value);
    else gl.uniform3fv(at(name), value);
  }
  gl.uniform1i(at('qon'), node.q.on ? 1 : 0);
  gl.uniform1i(at('wtype'), SHAPES[node.win.type] ?? 0);
  gl.uniform1i(at('show'), isShown ? 1 : 0);
  const curves = node.curves && !curvesIdentity(node.curves) ? curveTexture(node.curves) : null;
  gl.uniform1i(at('nUseCurve'), curves ? 1 : 0);
  if (curves) bind(gl, UNITS.ncurve, curves);
}

function bind(gl: WebGL2RenderingContext, unit: number, texture: WebGLTexture | null): void {
  gl.activeTexture(gl.TEXTURE0 + unit);
  gl.bindTexture(gl.TEXTURE_2D, texture);
}

/** Runs the nodes over what the grading pass has drawn into the first picture; the last one draws into the canvas. */
export function runNodes(
  nodes: readonly GradeNode[],
  width: number,
  height: number,
  clip: TimelineClip,
  project: VideoDocument = VX,
): void {
  if (!kept?.prog) return;
  const { gl, pictures, prog, u } = kept;
  const at = (name: string) => u?.get(name) ?? null;
  const shown = clip.nodes?.[shownPlace(clip, project)];
  gl.useProgram(prog);
  gl.uniform1f(at('aspect'), width / height);
  let input = pictures[0]!;
  let toCome = nodes.length;
  for (const group of nodeGroups(nodes)) {
    let before: KeptPicture | null = null;
    for (const [place, node] of group.entries()) {
      const isLast = --toCome === 0;
      const target: KeptPicture | null = isLast
        ? null
        : pictures.find((picture) => picture !== input && picture !== before)!;
      // A picture that is being drawn into may not even lie ready to be read.
      bind(gl, UNITS.src, input.texture);
      bind(gl, UNITS.base, (before ?? input).texture);
      gl.uniform1i(at('useBase'), before ? 1 : 0);
      gl.uniform1i(at('layer'), node.mode === 'layer' ? 1 : 0);
      gl.uniform1f(at('kmix'), 1 / (place + 1));
      setGradeNodeUniforms(kept, node, node === shown);
      gl.bindFramebuffer(gl.FRAMEBUFFER, target?.framebuffer ?? null);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
      before = target;
    }
    if (before) input = before;
  }
  gl.useProgram(glState.prog);
  bind(gl, 0, glState.tex);
}
