/** Several cameras that filmed the same: which of them is seen when. */
import type * as v from 'valibot';
import {
  type ItemId,
  itemFields,
  type MainClip,
  type MediaId,
  type OverlayClip,
  plainNumber,
  previewDocument,
  resetProject,
  srcTime,
  timeOfSource,
  trackSwitch,
  type VideoDocument,
  VX,
  v1Starts,
  vRefresh,
} from '../../../core';

export interface MulticamAngle {
  id: ItemId;
  mediaId: MediaId;
  kind: 'v1' | 'ovl';
  lane?: number;
}

/** From then on, this camera is seen. */
export interface MulticamCut {
  /** Seconds of the main camera's file, so that a switch stays with its moment when words are cut out before it. */
  t: number;
  a: number;
}

export interface MulticamSession {
  /** The cameras' clips hold it as `mc`. */
  gid: ItemId;
  /** The first one lies on the main track, under the others. */
  angles: MulticamAngle[];
  /** Ascending. */
  cuts: MulticamCut[];
  /** The camera that is seen now. */
  cur: number;
}

declare module '../../../core' {
  interface TimelineClip {
    /** It is one of several cameras that are being switched between. */
    mc?: ItemId;
  }
  interface VideoProject {
    /** While cameras are being switched between. Neither saved nor undone. */
    mc?: MulticamSession | null;
  }
}

export const addMulticamField = () => itemFields.add({ id: 'mc', schema: plainNumber as v.GenericSchema });

const NO_CLIP = { in: 0, out: 0 };

/** The parts of the main camera, with their starts. */
function mainParts({ gid }: MulticamSession): (readonly [clip: MainClip, start: number])[] {
  const starts = v1Starts();
  return VX.v1.map((clip, i) => [clip, starts[i]!] as const).filter(([clip]) => clip.mc === gid);
}

/** The second of the main camera's file that belongs to a time of the project. */
export function toCameraTime(mc: MulticamSession, time: number): number {
  const parts = mainParts(mc);
  const [clip, start] = parts.findLast(([, from]) => from <= time + 1e-6) ?? parts[0] ?? [NO_CLIP, 0];
  return srcTime(clip, time - start);
}

/** The way back; what was cut out lies where it was. */
export function fromCameraTime(mc: MulticamSession, t: number): number {
  const parts = mainParts(mc);
  const [clip, start] = parts.find(([{ out }]) => t < out) ?? parts.at(-1) ?? [NO_CLIP, 0];
  return start + Math.max(0, timeOfSource(clip, t));
}

export function angleAt(mc: MulticamSession, time: number): number {
  const now = toCameraTime(mc, time);
  return mc.cuts.findLast(({ t }) => t <= now + 0.001)?.a ?? 0;
}

/** The session that was begun last. It counts while its clips are there: Undo and Redo take and bring it, too. */
let begun: MulticamSession | null = null;

export function beginSession(session: MulticamSession | null): void {
  begun = session;
  followProject();
}

function followProject(): void {
  const isThere = begun && VX.ovl.some(({ mc }) => mc === begun?.gid);
  VX.mc = isThere ? begun : null;
}

/** The angle that a clip belongs to; -1 for all others. */
export function angleOf(clip: OverlayClip, { gid, angles }: MulticamSession): number {
  return clip.mc === gid ? angles.findIndex(({ mediaId }) => mediaId === clip.mediaId) : -1;
}

const HIDDEN_LANE = -1;

/**
 * The project with nothing but the camera that is seen at the playhead over the main one. The others run on behind it, so
 * that a switch shows at once.
 */
function throughCamera(project: VideoDocument): VideoDocument {
  const { mc } = VX;
  if (!mc) return project;
  const shown = angleAt(mc, VX.time);
  const ovl = project.ovl.map((clip) => {
    const angle = angleOf(clip, mc);
    return angle < 0 || angle === shown ? clip : { ...clip, lane: HIDDEN_LANE, mute: false, volume: 0 };
  });
  return { ...project, ovl, tracks: { ...project.tracks, [trackSwitch('hide', 'ovl', HIDDEN_LANE)]: true } };
}

/** `changed` runs whenever the project was. */
export function followSession(changed: () => void): void {
  previewDocument.extend('multicam', (next) => () => throughCamera(next()));
  vRefresh.extend('multicam', (next) => () => {
    followProject();
    next();
    changed();
  });
  resetProject.extend('multicam', (next) => () => {
    begun = null;
    next();
  });
}
