/** The picture in the editor: what the players show, drawn as the file will have it. */
import { byId } from '../../../shell';
import { aspectParts } from '../frame-size';
import { mediaOf } from '../items';
import { isPhotoComing, photoOf } from '../media/photos/kept-photos';
import { compose, previewDocument, vDraw } from '../operations';
import { previewLayers } from '../tables';
import { SAME_FRAME, srcTime, visibleAt } from '../time';
import type { FrameImage, ItemId, MediaRecord, TextItem, TimelineClip, VideoDocument } from '../types';
import { frameRate, VX } from '../vx';
import { heldPicture, isHeldPictureComing, isPictureMissing, keepHeldPictures } from './held-pictures';
import { beginFrame, pooledVideo } from './pool';

/** Players round the time to which they are sent. Any further away they may show the frame before or after. */
const EXACT = 0.0001;
/** Pixels between the picture and the panel's edges. */
const MARGIN = 12;
const NARROW = 760;
/** The picture's share of a phone's height. */
const TALLEST = 0.58;

export function targetTime(clip: TimelineClip, media: MediaRecord, local: number): number {
  return Math.max(0, Math.min(srcTime(clip, local), media.duration - 0.001));
}

function frameOf(clip: TimelineClip, media: MediaRecord, local: number): FrameImage | null {
  if (media.missing) return null;
  if (media.kind === 'image') {
    const bitmap = photoOf(media);
    return bitmap ? { img: bitmap, iw: bitmap.width, ih: bitmap.height, rot: 0 } : null;
  }
  const { el, shown } = pooledVideo(clip);
  if (el.error || el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || !el.videoWidth) {
    return heldPicture(clip, targetTime(clip, media, local), el.error !== null);
  }
  const frame = { img: el, iw: el.videoWidth, ih: el.videoHeight, rot: 0 };
  // Also after a jump it may still have the picture from before.
  return shown === undefined ? frame : { ...frame, at: shown };
}

/** While playing, photos are made ready this many seconds before they show. */
const AHEAD = 2;

function preparePhotos(t: number, project: VideoDocument): void {
  for (const [clip] of visibleAt(t, project)) {
    const media = mediaOf(clip);
    if (media?.kind === 'image' && !media.missing) photoOf(media);
  }
}

export type PreviewFrames = Record<ItemId, FrameImage | null>;

/** The pictures of the clips visible at a time, as far as their players have them by now. */
function previewFrames(t: number, project: VideoDocument): PreviewFrames {
  beginFrame();
  if (VX.playing) preparePhotos(t + AHEAD, project);
  const frames: PreviewFrames = {};
  const visible = visibleAt(t, project);
  for (const [clip, local] of visible) {
    const media = mediaOf(clip);
    if (media) frames[clip.id] = frameOf(clip, media, local);
  }
  keepHeldPictures(new Set(visible.map(([clip]) => clip.id)));
  return frames;
}

interface NeededPlayer {
  id: ItemId;
  el: HTMLVideoElement;
  time: number;
}

/** The players that this frame needs, each with its time. */
function neededPlayers(t: number, project: VideoDocument): NeededPlayer[] {
  return visibleAt(t, project).flatMap(([clip, local]) => {
    const media = mediaOf(clip);
    if (media?.kind !== 'video' || media.missing) return [];
    const { el } = pooledVideo(clip);
    // None goes past its own end, which may come earlier than that of the file's tables.
    return {
      id: clip.id,
      el,
      time: Math.min(targetTime(clip, media, local) + SAME_FRAME, el.duration || Infinity),
    };
  });
}

/** A player tells when it has arrived, and the frame is drawn again. */
const isComing = ({ id, el }: NeededPlayer) =>
  el.error ? isHeldPictureComing(id) : el.seeking || el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA;

/** While the project plays, a picture that is a little late is better than none. */
const isBlank = ({ el }: NeededPlayer) =>
  el.seeking && !el.error && el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA;

const arePhotosComing = (t: number, project: VideoDocument) =>
  visibleAt(t, project).some(([clip]) => {
    const media = mediaOf(clip);
    return media !== undefined && isPhotoComing(media);
  });

/** The players that were last sent to another time. */
let sent = new Set<HTMLVideoElement>();

function send(players: readonly NeededPlayer[]): void {
  sent = new Set(players.map(({ el }) => el));
  for (const { el, time } of players) el.currentTime = time;
}

/** A title is seen while it is written, though it still fades in at the moment at which it starts. */
export function shownProject(): VideoDocument {
  const { sel, time, playing } = VX;
  if (playing || sel?.kind !== 'text') return VX;
  const isNew = ({ id, start }: TextItem) => id === sel.id && Math.abs(start - time) < 1 / frameRate();
  return { ...VX, texts: VX.texts.map((text) => (isNew(text) ? { ...text, anim: 'none' } : text)) };
}

let awaited: ((frames: PreviewFrames) => void)[] = [];

/**
 * Hands over the pictures at the playhead: at once, or as soon as players that are still on their way to it have them.
 * Nothing happens when another project is opened first.
 */
export function withShownFrames(use: (frames: PreviewFrames) => void): void {
  const { pid } = VX;
  awaited.push((frames) => VX.pid === pid && use(frames));
  vDraw();
}

let isShown = false;

/** Whether the picture is one of the open project, not of one before it. */
export const isProjectShown = () => isShown;

/** The picture stays until the next project has one. */
export function forgetShown(): void {
  isShown = false;
}

export function drawPreview(): void {
  const canvas = byId<HTMLCanvasElement>('vPrev');
  const surface = canvas.getContext('2d');
  if (!surface || byId('view-video').hidden) return;
  const { width, height } = canvas;
  const project = previewDocument();
  const frames = previewFrames(VX.time, project);
  const players = neededPlayers(VX.time, project);
  // The last picture stays until every player has its new one, and every photo is there.
  if (isPictureMissing() || players.some(VX.playing ? isBlank : isComing)) return;
  if (!VX.playing && arePhotosComing(VX.time, project)) return;
  const away = VX.playing
    ? []
    : players.filter(({ el, time }) => !el.error && Math.abs(el.currentTime - time) > EXACT);
  if (away.some(({ el }) => !sent.has(el))) {
    send(away);
    return;
  }
  compose(surface, width, height, VX.time, frames, { ...project, mattes: true });
  for (const layer of previewLayers.rows()) {
    layer.draw({ surface, width, height, t: VX.time, frames, playing: VX.playing });
  }
  isShown = true;
  const users = awaited;
  awaited = [];
  for (const use of users) use(frames);
  // Where the playhead has moved on meanwhile: what a scrub comes by was seen first.
  send(away);
}

/** Gives the picture the size that the window and the project's shape allow, then draws it. */
export function fitPreview(): void {
  const wrap = byId('vPrevWrap');
  if (byId('view-video').hidden || wrap.clientWidth === 0) return;
  const [across, down] = aspectParts(VX.aspect);
  const room = wrap.clientWidth - 2 * MARGIN;
  const narrow = innerWidth <= NARROW;
  const tall = Math.round(Math.min((room * down) / across, TALLEST * innerHeight) + 2 * MARGIN);
  wrap.style.height = narrow ? `${tall}px` : '';
  const high = Math.max(1, wrap.clientHeight - 2 * MARGIN);
  const width = Math.floor(Math.min(room, (high * across) / down));
  const height = Math.floor((width * down) / across);
  for (const id of ['vPrev', 'vGz'])
    Object.assign(byId(id).style, { width: `${width}px`, height: `${height}px` });
  const canvas = byId<HTMLCanvasElement>('vPrev');
  const density = Math.min(2, devicePixelRatio || 1);
  const [w, h] = [Math.round(width * density), Math.round(height * density)];
  if (canvas.width !== w) canvas.width = w;
  if (canvas.height !== h) canvas.height = h;
  vDraw();
}
