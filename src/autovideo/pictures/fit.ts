/** Makes the main track exactly as long as the project's sound. */
import {
  isImageClip,
  itemDur,
  mainTrackEnd,
  nextItemId,
  pieceOf,
  setClipLength,
  transitionOverlap,
  type VideoDocument,
  VX,
  v1Starts,
} from '../../video/core';

export type FitPlan = {
  /** When the last sound ends, in seconds. */
  target: number;
  /** How many pictures lie on the main track. */
  imgs: number;
} & (
  | {
      ok: true;
      /** Cuts what is too long, repeats the clips, or lets the pictures share the time. */
      mode: 'trim' | 'loop' | 'stretch';
    }
  | { ok: false; why: 'noaudio' | 'novisual' | 'same' }
);
export type Fit = Extract<FitPlan, { ok: true }>;

/** Nobody sees that something is longer by less. */
const SAME = 0.05;
const SHORTEST_PICTURE = 1;
const MOST_CLIPS = 400;

/** Intro and outro stay as they are. */
export const ownClips = ({ v1 }: VideoDocument) => v1.filter(({ brand }) => !brand);

const picturesIn = (project: VideoDocument) => ownClips(project).filter((clip) => isImageClip(clip, project));

/** What of the main track is taken by all but its pictures. */
function restOf(project: VideoDocument): number {
  return picturesIn(project).reduce((rest, clip) => rest - itemDur(clip), mainTrackEnd(project));
}

export function fitPlan(project: VideoDocument = VX): FitPlan {
  const target = Math.max(0, ...project.audio.map((sound) => sound.start + itemDur(sound)));
  const { length: imgs } = picturesIn(project);
  const known = { target, imgs };
  if (ownClips(project).length === 0) return { ...known, ok: false, why: 'novisual' };
  if (target === 0) return { ...known, ok: false, why: 'noaudio' };
  const length = mainTrackEnd(project);
  if (Math.abs(length - target) < SAME) return { ...known, ok: false, why: 'same' };
  if (imgs > 0 && (length < target || restOf(project) + imgs * SHORTEST_PICTURE <= target)) {
    return { ...known, ok: true, mode: 'stretch' };
  }
  return { ...known, ok: true, mode: length > target ? 'trim' : 'loop' };
}

function stretch(target: number, project: VideoDocument): void {
  const pictures = picturesIn(project);
  const each = (target - restOf(project)) / pictures.length;
  for (const clip of pictures) setClipLength(clip, Math.max(SHORTEST_PICTURE, each));
  // Transitions take more of longer pictures.
  for (let turn = 0; turn < 4; turn++) {
    const missing = target - mainTrackEnd(project);
    if (Math.abs(missing) < 0.01) return;
    for (const clip of pictures) {
      setClipLength(clip, Math.max(SHORTEST_PICTURE, itemDur(clip) + missing / pictures.length));
    }
  }
}

function repeat(target: number, project: VideoDocument): void {
  const clips = structuredClone(ownClips(project));
  for (let i = 0; i < MOST_CLIPS && mainTrackEnd(project) < target - SAME; i++) {
    project.v1.push({ ...structuredClone(clips[i % clips.length]!), id: nextItemId() });
  }
}

/** How long the last clip may be for the main track to end there. */
function lengthLeft(target: number, project: VideoDocument): number {
  const rest = target - v1Starts(project).at(-1)!;
  const shared = transitionOverlap(project.v1.length - 2, project);
  // A transition takes half of a clip at most, so it gets shorter with one that is cut down to less than twice as much.
  return rest < 2 * shared ? 2 * (rest - shared) : rest;
}

function cutAt(target: number, project: VideoDocument): void {
  while (project.v1.length > 1 && lengthLeft(target, project) < SAME) project.v1.pop();
  const last = project.v1.at(-1)!;
  const length = Math.max(SAME, lengthLeft(target, project));
  if (itemDur(last) - length > 0.01) {
    if (isImageClip(last, project)) setClipLength(last, length);
    // Ramps run over the whole range, however long it is.
    else if (last.ramp) last.out = last.in + ((last.out - last.in) * length) / itemDur(last);
    else Object.assign(last, { ...pieceOf(last, 0, length, project), fadeOut: last.fadeOut });
  }
  if (last.tr.type !== 'none') last.tr = { ...last.tr, type: 'none' };
}

function fill(mode: Fit['mode'], target: number, project: VideoDocument): void {
  if (mode === 'loop') repeat(target, project);
  cutAt(target, project);
}

/** Changes the main track, without an undo step of its own. */
export function applyFit({ mode, target }: Fit, project: VideoDocument = VX): void {
  if (mode === 'stretch') stretch(target, project);
  const outro = project.v1.find(({ brand }) => brand === 'outro');
  const end = outro ? target - itemDur(outro) : target;
  // A sound may be shorter than the outro alone.
  if (!outro || mode === 'stretch' || end < SHORTEST_PICTURE) {
    fill(mode, target, project);
    return;
  }
  project.v1 = project.v1.filter((clip) => clip !== outro);
  fill(mode, end, project);
  project.v1.push(outro);
}
