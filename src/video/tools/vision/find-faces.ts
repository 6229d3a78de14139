/** Looks for faces in photos and videos. */
import {
  cancelled,
  clamp,
  embeddedHost,
  Failure,
  failureCode,
  isCancel,
  orCancelled,
  showToast,
  waitMs,
  withProgress,
  yieldToEventLoop,
} from '../../../shell';
import {
  edit,
  findItem,
  keepSeries,
  type MediaRecord,
  mediaOf,
  openFrameSource,
  openVideo,
  type Picture,
  type TimelineClip,
  UNDO_ACTION,
  vPause,
} from '../../core';
import { type FaceBox, packFaces, withoutGaps } from './face-track';
import { type FoundFace, followedFace, isSameFace } from './followed-face';
import { mpLoad } from './models';

/** Looks per second of a clip. */
const RATE = 8;
const PHOTO_WIDTH = 640;
const CLIP_WIDTH = 480;
const CENTRES_WIDTH = 320;

type Finder = NonNullable<Awaited<ReturnType<typeof mpLoad<'face'>>>>;
type Look = (picture: Picture) => Promise<FoundFace[]>;

/** Less sure than this, it looks at a face again from near: doors and trees then are none. */
const SURE = 0.7;
/** How much of what is around a face it then sees, in sizes of the face. */
const AROUND = 2.2;
/** A film so narrow that it would be higher is looked at in a smaller size. */
const HIGHEST = 1280;
/** More square parts are only needed where the picture is a mere stripe. */
const MOST_PARTS = 8;

/**
 * Looks at pictures of this shape. The finder makes squares of them, in which the faces of a wide one are small: looked
 * at closely, its square parts show those who are further away.
 */
function watcher(
  given: Finder,
  widest: number,
  { width: w, height: h }: Pick<MediaRecord, 'width' | 'height'>,
  closely = true,
): Look {
  let finder = given;
  const width = Math.max(8, Math.round(Math.min(widest, (HIGHEST * w) / h)));
  const height = clamp(Math.round((width * h) / w), 8, HIGHEST);
  const whole = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  const side = Math.min(width, height);
  const square = new OffscreenCanvas(side, side).getContext('2d', { willReadFrequently: true })!;
  // They overlap by half, so that each face is whole in one of them.
  const needed = Math.ceil((Math.max(width, height) - side) / (side / 2));
  const steps = closely ? Math.min(needed, MOST_PARTS) : 0;

  /** The faces on a canvas that shows the picture from this place on, so many times enlarged. */
  const found = ({ canvas }: OffscreenCanvasRenderingContext2D, left = 0, top = 0, zoom = 1) =>
    finder.detect(canvas).detections.flatMap(({ boundingBox: box, categories: [face] }) => {
      if (!box) return [];
      const place = [(left + box.originX / zoom) / width, (top + box.originY / zoom) / height] as const;
      const size = [box.width / zoom / width, box.height / zoom / height] as const;
      return { sure: face?.score ?? 0, box: [...place, ...size] as FaceBox } satisfies FoundFace;
    });
  const isFoundAgain = (picture: Picture, face: FaceBox) => {
    const [x, y, w, h] = [face[0] * width, face[1] * height, face[2] * width, face[3] * height];
    const seen = AROUND * Math.max(w, h);
    const [left, top, zoom] = [x + (w - seen) / 2, y + (h - seen) / 2, side / seen];
    square.clearRect(0, 0, side, side);
    square.drawImage(picture, -left * zoom, -top * zoom, width * zoom, height * zoom);
    return found(square, left, top, zoom).some(({ box }) => isSameFace(box, face));
  };

  const lookAt = (picture: Picture) => {
    whole.drawImage(picture, 0, 0, width, height);
    const seen = found(whole);
    const near: typeof seen = [];
    for (let i = 0; steps > 0 && i <= steps; i++) {
      const [left, top] = [((width - side) * i) / steps, ((height - side) * i) / steps];
      square.drawImage(whole.canvas, -left, -top);
      near.push(...found(square, left, top));
    }
    seen.push(...near.sort((a, b) => b.sure - a.sure));
    const faces: FoundFace[] = [];
    for (const face of seen) {
      if (faces.some(({ box }) => isSameFace(box, face.box))) continue;
      if (face.sure >= SURE || isFoundAgain(picture, face.box)) faces.push(face);
    }
    return faces;
  };

  return async (picture) => {
    for (;;) {
      try {
        return lookAt(picture);
      } catch {
        const now = await mpLoad('face');
        if (!now) throw new Failure('model');
        if (now === finder) return [];
        // The graphics card was reset meanwhile.
        finder = now;
      }
    }
  };
}

/** The faces at each look, from the clip's first moment in its source to the last. */
async function lookThrough(
  clip: TimelineClip,
  look: Look,
  isPhoto: boolean,
  tell: (fraction: number) => void,
  signal: AbortSignal,
): Promise<FaceBox[][]> {
  const source = await openFrameSource({ ...clip, rev: false });
  if (!source) throw new Failure('video');
  const looks: FaceBox[][] = [];
  try {
    const count = isPhoto ? 1 : Math.max(1, Math.round((clip.out - clip.in) * RATE) + 1);
    for (let k = 0; k < count; k++) {
      signal.throwIfAborted();
      const frame = await source.at(isPhoto ? 0 : clip.in + k / RATE);
      looks.push(frame ? (await look(frame.img)).map(({ box }) => box) : []);
      tell((k + 1) / count);
      await yieldToEventLoop();
    }
  } finally {
    source.close();
  }
  return looks;
}

function reportFailure(error: unknown, isPhoto: boolean): void {
  if (isCancel(error)) return;
  if (failureCode(error) !== 'model') showToast(`Couldn't read this ${isPhoto ? 'photo' : 'video'}.`, 'warn');
  else if (embeddedHost) showToast('Face blur works on the Velmoran website.', 'warn');
  else showToast("Couldn't load the face model. Check your connection and try again.", 'warn');
}

/** Finds the faces of a clip and covers them. */
export async function vFindFaces(given: TimelineClip | null): Promise<void> {
  const media = given && mediaOf(given);
  if (!given || !media || media.missing || media.kind === 'audio') {
    showToast('Select a video or photo first.');
    return;
  }
  const isPhoto = media.kind === 'image';
  vPause();
  try {
    const looks = await withProgress('Finding faces', async (dialog, signal) => {
      dialog.set(0.02, 'Loading the face model…');
      const finder = await orCancelled(mpLoad('face'), signal);
      if (!finder) throw new Failure('model');
      const look = watcher(finder, isPhoto ? PHOTO_WIDTH : CLIP_WIDTH, media);
      const tell = (fraction: number) => dialog.set(fraction, 'Looking for faces…');
      return lookThrough(given, look, isPhoto, tell, signal);
    });
    if (!looks.some(({ length }) => length > 0)) {
      showToast(`No faces found in this ${isPhoto ? 'photo' : 'clip'}.`);
      return;
    }
    const done = edit(() => {
      const clip = findItem('v1', given.id) ?? findItem('ovl', given.id);
      if (!clip) return false;
      clip.faces = {
        on: true,
        t0: isPhoto ? 0 : given.in,
        fps: isPhoto ? 1 : RATE,
        frames: keepSeries(packFaces(withoutGaps(looks))),
        style: 'blur',
        amount: 1,
      };
    });
    if (!done) return;
    const count = looks[0]!.length;
    const told = isPhoto
      ? `${count === 1 ? 'Face' : `${count} faces`} blurred.`
      : 'Faces blurred. They stay covered as people move.';
    showToast(told, '', UNDO_ACTION);
  } catch (error) {
    reportFailure(error, isPhoto);
  }
}

/** Where the face is that is followed, moment by moment; parallel lists. */
export interface FaceCentres {
  /** Seconds. */
  t: number[];
  /** Its centre across the picture, 0 to 1; not a number where there is no face. */
  x: number[];
  /** The part of the picture that it fills. */
  m: number[];
}

const PATIENCE_MS = 12_000;
const MOST_CENTRES = 300;
const LOOKS_UNTIL_CLOSE = 10;

/** So many seconds apart from each other, through the whole video. */
function regularly(duration: number): number[] {
  const rate = clamp(MOST_CENTRES / duration, 0.5, 2);
  return Array.from({ length: Math.max(1, Math.ceil((duration - 0.05) * rate)) }, (_, k) => k / rate);
}

/**
 * For cutting a video to another shape. Without the model there is no track.
 *
 * @param times Source seconds to look at, ascending. As there are fewer, small faces are found as well.
 */
export async function sampleFaceCentres(
  media: MediaRecord,
  analysis: { faces?: FaceCentres },
  progress: { set(fraction: number, status?: string): void } | null,
  isCancelled: () => boolean,
  times?: readonly number[],
): Promise<void> {
  const finder = await Promise.race([mpLoad('face'), waitMs(PATIENCE_MS).then(() => null)]);
  if (!finder) return;
  const lookClosely = watcher(finder, CLIP_WIDTH, media, true);
  const lookQuickly = watcher(finder, CENTRES_WIDTH, media, false);
  let isClose = times !== undefined;
  /** Looks in a row that found nobody. */
  let missed = 0;
  const look = async (picture: Parameters<Look>[0]) => {
    const faces = await (isClose ? lookClosely : lookQuickly)(picture);
    if (isClose || faces.length > 0) {
      missed = 0;
      return faces;
    }
    if (missed++ % LOOKS_UNTIL_CLOSE > 0) return faces;
    // Somebody may be there, only small: then it goes on like this.
    const small = await lookClosely(picture);
    isClose = small.length > 0;
    return small;
  };
  const found: FaceCentres = { t: [], x: [], m: [] };
  let last: FaceBox | null = null;
  const source = await openVideo(media);
  try {
    for (const t of times ?? regularly(media.duration)) {
      if (isCancelled()) throw cancelled();
      const frame = await source.at(t);
      const faces = frame ? await look(frame.img).catch(() => []) : [];
      const face = followedFace(faces, last);
      last = face ?? last;
      found.t.push(t);
      found.x.push(face ? face[0] + face[2] / 2 : Number.NaN);
      found.m.push(face ? face[2] * face[3] : 0);
      progress?.set(0.6, 'Finding faces…');
      await yieldToEventLoop();
    }
  } finally {
    source.close();
  }
  analysis.faces = found;
}
