/** What the Colour page works on: a clip's own grade, or one of its nodes. */
import { query, showToast } from '../../../shell';
import {
  type ClipGrade,
  defaultGrade,
  editClip,
  findItem,
  type GradeNode,
  type ItemId,
  inspectedClip,
  itemDur,
  lutHere,
  redrawSoon,
  renderInspector,
  type TimelineClip,
  VX,
  v1Starts,
  vSeek,
  vSelect,
} from '../../core';
import {
  copyGrade,
  gradeClips,
  hasOwnPicture,
  insertNode,
  newGradeNode,
  removeNode,
  selectedNodeIndex,
  selectNode,
  type WholeNode,
  wholeNode,
} from '../nodes';
import { COLOUR_PAGE, type HeldGrade } from './state';

/** The selected clip, if it has a picture of its own. */
export function colourClip(): TimelineClip | null {
  const clip = inspectedClip();
  return clip && hasOwnPicture(clip) ? clip : null;
}

export interface GradeTarget {
  /** The path that leads to it from the clip. */
  path: string;
  /** Its place among the clip's `nodes`, and the node with nothing missing; -1 and none for the clip's own grade. */
  place: number;
  node: WholeNode | null;
  wheels: ClipGrade['wheels'];
  curves: ClipGrade['curves'];
}

export function gradeTarget(clip: TimelineClip): GradeTarget {
  const place = selectedNodeIndex(clip) - 1;
  const found = clip.nodes?.[place];
  const node = found ? wholeNode(found) : null;
  const { wheels, curves } = node ?? clip.fx;
  return { path: node ? `nodes.${place}` : 'fx', place, node, wheels, curves };
}

/** Changes curves or wheels while they are dragged. The caller makes the step to undo. */
export function changeTarget(change: Pick<ClipGrade, 'wheels' | 'curves'>): void {
  const clip = colourClip();
  if (!clip) return;
  const { node, place } = gradeTarget(clip);
  if (node && clip.nodes) clip.nodes = clip.nodes.with(place, { ...clip.nodes[place], ...change });
  else clip.fx = { ...clip.fx, ...change, look: 'custom' };
  renderInspector();
  redrawSoon();
}

/** Changes the selected node as one step; nothing for the clip's own grade. */
export function editNode(change: (node: WholeNode) => GradeNode): boolean {
  return editClip((clip) => {
    const { node, place } = gradeTarget(clip);
    if (!node || !clip.nodes) return false;
    clip.nodes = clip.nodes.with(place, change(node));
    return true;
  });
}

// ---------------------------------------------------------------- Clips

/** The clips of the main track that have a picture, with their number and start. */
export function shots(): { clip: TimelineClip; number: number; start: number }[] {
  const starts = v1Starts();
  return VX.v1
    .map((clip, i) => ({ clip, number: i + 1, start: starts[i] ?? 0 }))
    .filter(({ clip }) => hasOwnPicture(clip));
}

export function chooseShot(id: ItemId): void {
  const shot = shots().find(({ clip }) => clip.id === id);
  if (!shot) return;
  VX.nodeSel = 0;
  VX.nodeShow = null;
  COLOUR_PAGE.pick = false;
  vSelect({ kind: 'v1', id });
  showClip(shot.clip);
}

/** Goes to the middle of a clip. */
export function showClip(clip: TimelineClip): void {
  const overlay = findItem('ovl', clip.id);
  const start = overlay?.start ?? shots().find((shot) => shot.clip.id === clip.id)?.start ?? 0;
  vSeek(start + itemDur(clip) / 2, true);
}

/** The next or previous one; it stops at both ends. */
export function stepShot(by: 1 | -1): void {
  const all = shots();
  const at = all.findIndex(({ clip }) => clip.id === VX.sel?.id && VX.sel.kind === 'v1');
  const next = at < 0 ? all[0] : all[at + by];
  if (!next) return;
  chooseShot(next.clip.id);
  query('.cpshot.cur')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

// ---------------------------------------------------------------- Nodes

export function chooseNode(n: number): void {
  const clip = colourClip();
  if (!clip) return;
  selectNode(clip, n);
  // Keys belong to nodes.
  if (n === 0) COLOUR_PAGE.pick = false;
  renderInspector();
  redrawSoon();
}

/** Behind the selected one. Beside the clip's own grade nothing can stand. */
export function addNode(mode: NonNullable<GradeNode['mode']>, isWindow = false): void {
  editClip((clip) => {
    const node = newGradeNode();
    if (mode !== 'serial' && selectedNodeIndex(clip) > 0) node.mode = mode;
    if (isWindow) node.win = { ...node.win, type: 'circle' };
    insertNode(clip, node);
  });
}

export function addWindowNode(): void {
  COLOUR_PAGE.tab = 'win';
  addNode('serial', true);
}

export const switchNode = () => editNode((node) => ({ ...node, on: !node.on }));

export const deleteNode = () =>
  editClip((clip) => {
    const { node, place } = gradeTarget(clip);
    if (!node) return false;
    removeNode(clip, place);
    return true;
  });

/** A node keeps its window and how it joins the others, the clip its colour table. */
export function resetGrade(): void {
  editClip((clip) => {
    const { node, place } = gradeTarget(clip);
    if (node && clip.nodes) {
      const { mode, win } = node;
      clip.nodes = clip.nodes.with(place, { ...newGradeNode(), ...(mode && { mode }), win });
    } else {
      const { lut, lutMix } = clip.fx;
      clip.fx = { ...defaultGrade(), lut, lutMix };
    }
  });
}

// ---------------------------------------------------------------- Whole grades

export function heldGrade({ fx, nodes = [] }: TimelineClip): HeldGrade {
  return { ...structuredClone({ fx, nodes }), cube: fx.lut ? VX.luts[fx.lut] : undefined };
}

export function useGrade({ fx, nodes, cube }: HeldGrade): boolean {
  return editClip((clip) => {
    copyGrade(clip, { fx: { ...fx, lut: cube ? lutHere(cube) : null }, nodes });
    VX.nodeSel = 0;
    VX.nodeShow = null;
  });
}

export function copyThisGrade(): void {
  const clip = colourClip();
  if (!clip) return;
  COLOUR_PAGE.clip = heldGrade(clip);
  showToast('Grade copied.');
}

export function pasteGrade(): void {
  if (COLOUR_PAGE.clip) useGrade(COLOUR_PAGE.clip);
  else showToast('Copy a grade first.');
}

export function applyToAll(): void {
  const clip = colourClip();
  if (clip) gradeClips(VX.v1, clip, (others) => `Grade applied to ${others}.`);
}
