/**
 * What is done to a clip's colour nodes, in the panel and on the Colour page. These change the clip only: the caller makes
 * a step to undo of it. Places are those among the clip's `nodes`, from 0.
 */
import { clamp } from '../../../shell';
import { type GradeNode, mediaOf, type NodeWindow, type OverlayClip, type TimelineClip, VX } from '../../core';
import { trackedWindowAt, wholeNode } from './model';

/** The node that is being worked on, counted from 1; 0 is the clip's own grade. */
export function selectedNodeIndex({ nodes = [] }: TimelineClip): number {
  return clamp(VX.nodeSel, 0, nodes.length);
}

/** Works on another node. When the picture shows what a node selects, it shows that of the new one. */
export function selectNode(clip: TimelineClip, n: number): void {
  VX.nodeSel = n;
  if (VX.nodeShow) showMatte(clip, n > 0);
}

/** Shows in the preview what the selected node selects, or shows the picture again. */
export function showMatte(clip: TimelineClip, on: boolean): void {
  const n = selectedNodeIndex(clip) - 1;
  VX.nodeShow = on && n >= 0 ? { id: clip.id, n } : null;
}

/** Puts a node behind the selected one and selects it. */
export function insertNode(clip: TimelineClip, node: GradeNode): void {
  const at = selectedNodeIndex(clip);
  clip.nodes = (clip.nodes ?? []).toSpliced(at, 0, node);
  selectNode(clip, at + 1);
}

/** The node before it is selected then. */
export function removeNode(clip: TimelineClip, place: number): void {
  setNodes(clip, clip.nodes?.toSpliced(place, 1));
  VX.nodeSel = place;
  VX.nodeShow = null;
}

/** Lets a node change places with its neighbour, if it has one there. */
export function moveNode(clip: TimelineClip, place: number, by: -1 | 1): void {
  const nodes = [...(clip.nodes ?? [])];
  const [node, other] = [nodes[place], nodes[place + by]];
  if (!node || !other) return;
  nodes[place] = other;
  nodes[place + by] = node;
  clip.nodes = nodes;
  selectNode(clip, place + by + 1);
}

/** A clip without nodes has no list. */
function setNodes(clip: TimelineClip, nodes: readonly GradeNode[] | undefined): void {
  if (nodes?.length) clip.nodes = structuredClone([...nodes]);
  else delete clip.nodes;
}

/** Whether a clip has a picture of its own to correct. */
export function hasOwnPicture(clip: TimelineClip): boolean {
  const kind = mediaOf(clip)?.kind;
  return !(clip as OverlayClip).adj && kind !== undefined && kind !== 'audio';
}

/** Gives a clip the whole grade of another one, nodes included. */
export function copyGrade(clip: TimelineClip, { fx, nodes }: Pick<TimelineClip, 'fx' | 'nodes'>): void {
  clip.fx = structuredClone(fx);
  setNodes(clip, nodes);
}

// ---------------------------------------------------------------- Windows

/** A window further right and down, with its whole path; in parts of the picture. */
export function shiftWindow(win: NodeWindow, dx: number, dy: number): NodeWindow {
  const trk = win.trk?.map(({ t, x, y }) => ({ t, x: x + dx, y: y + dy })) ?? null;
  return { ...win, x: win.x + dx, y: win.y + dy, trk };
}

/** Puts another window into a node. */
export function setWindow(clip: TimelineClip, place: number, change: (win: NodeWindow) => NodeWindow): boolean {
  const node = clip.nodes?.[place];
  if (!clip.nodes || !node) return false;
  clip.nodes = clip.nodes.with(place, { ...node, win: change(wholeNode(node).win) });
  return true;
}

/** Changes the windows of a clip that move, each as a new record: other copies of the clip may hold the old ones, too. */
function changeWindows(clip: TimelineClip, change: (win: NodeWindow) => NodeWindow): void {
  clip.nodes &&= clip.nodes.map((node) =>
    node.win?.trk ? { ...node, win: change(wholeNode(node).win) } : node,
  );
}

/** Gives the paths of windows other times, in the opposite order maybe. */
export function changePathTimes(clip: TimelineClip, change: (t: number) => number): void {
  changeWindows(clip, (win) => ({
    ...win,
    trk: win.trk?.map((point) => ({ ...point, t: change(point.t) })).sort((a, b) => a.t - b.t) ?? null,
  }));
}

/** So many seconds were cut from the clip's head. */
export const shiftPaths = (clip: TimelineClip, cut: number) => changePathTimes(clip, (t) => t - cut);

/** A window that stays where it is at a time counted from the clip's start. */
export function heldWindow(win: NodeWindow, t: number): NodeWindow {
  const [x, y] = trackedWindowAt(win, t);
  return { ...win, x, y, trk: null };
}

export function holdWindows(clip: TimelineClip, t: number): void {
  changeWindows(clip, (win) => heldWindow(win, t));
}
