/** New files made from a clip: what can be worked on, writing them, and putting them in the clip's place. */
import { Failure, showToast } from '../../../shell';
import {
  editMainTrack,
  findPictureClip,
  growFile,
  importMade,
  linkedSounds,
  type MediaRecord,
  mediaOf,
  onlyMedia,
  pickVideoAudioCodec,
  pickVideoCodec,
  releaseMedia,
  Soundtrack,
  stretchClipTimes,
  type TimelineClip,
  VideoWriter,
  VX,
  vSyncLinks,
} from '../../core';

const MOTION_MAX_SECONDS = 20;
/** What rounded times may add. */
const TOLERANCE = 0.05;

/** The clip's video; none when it can't be worked on, and the user has been told why. */
export function checkMotionClip(
  clip: TimelineClip | null,
  limit = MOTION_MAX_SECONDS,
): MediaRecord | undefined {
  const media = clip ? mediaOf(clip) : undefined;
  if (!clip || media?.kind !== 'video' || media.missing) return undefined;
  if (typeof VideoEncoder === 'undefined' || typeof VideoDecoder === 'undefined') {
    showToast('This browser cannot do this. Use Chrome, Edge or Safari.', 'warn');
    return undefined;
  }
  if (clip.out - clip.in > limit + TOLERANCE) {
    showToast(`Trim the clip to ${limit} seconds or less first. This takes a lot of work per frame.`);
    return undefined;
  }
  return media;
}

/** Bits for each pixel of each frame. */
const QUALITY = 0.12;
const SOUND_BITS = 160_000;

export interface Film {
  /** Without the extension. */
  name: string;
  canvas: OffscreenCanvas;
  fps: number;
  frames: number;
  /** Whose own sound it gets. */
  soundOf?: TimelineClip;
  signal: AbortSignal;
}

/** Writes a film, whose pictures `draw` gives one by one as the canvas shows them. It isn't yet in the project. */
export async function makeFilm(
  { name, canvas, fps, frames, soundOf, signal }: Film,
  draw: (emit: () => Promise<void>) => Promise<void>,
): Promise<MediaRecord> {
  const { width, height } = canvas;
  const bitrate = Math.round(width * height * fps * QUALITY);
  const video = await pickVideoCodec('avc', width, height, fps, bitrate);
  if (!video) throw new Failure('encoder');
  const heard = soundOf && mediaOf(soundOf);
  const audio = heard?.hasAudio ? await pickVideoAudioCodec() : null;
  const seconds = frames / fps;
  const destination = await growFile('video/mp4', ((bitrate + SOUND_BITS) * seconds) / 8, 'media');
  let writer: VideoWriter | undefined;
  try {
    writer = await VideoWriter.open({
      container: 'mp4',
      canvas,
      video: { ...video, fps, bitrate, frames },
      audio: audio && { ...audio, bitrate: SOUND_BITS, seconds },
      destination,
    });
    if (audio && heard) {
      const track = new Soundtrack(onlyMedia(heard), soundOf.in, soundOf.out, null);
      await track.prepare(audio, () => {});
      for await (const [left, right] of track.stretches()) await writer.sound(left, right);
    }
    let written = 0;
    await draw(async () => {
      await writer?.picture(written / fps, 1 / fps);
      written++;
    });
    await writer.finish();
    const file = (await destination.finish())!;
    return await importMade(new File([file], `${name}.mp4`, { type: 'video/mp4' }), signal);
  } catch (error) {
    await writer?.abandon();
    await destination.abandon();
    throw error;
  }
}

/** What was found in a source, moment by moment, as it lies in a file that begins at `from` and is slower. */
function moved<T extends { t0: number; fps: number }>(track: T, from: number, slower: number): T {
  return { ...track, t0: (track.t0 - from) * slower, fps: track.fps / slower };
}

/**
 * Shows a new file in place of the clip's part of its source, as one step to undo. Made `slower`, it plays at normal
 * speed; all that moves with the picture then takes longer, too.
 */
export function replaceClipMedia(given: TimelineClip, media: MediaRecord, slower = 1): TimelineClip | null {
  let clip: TimelineClip | undefined;
  vSyncLinks();
  const isDone = editMainTrack(() => {
    clip = findPictureClip(given.id)?.item;
    if (!clip) return false;
    VX.media.set(media.id, media);
    const { in: from, out, faces, stab, ramp } = clip;
    const words = VX.trans[String(clip.mediaId)];
    // Stays where it stands: the new file begins at another moment.
    for (const sound of linkedSounds(clip)) delete sound.link;
    const length = slower === 1 ? out - from : media.duration;
    const longer = slower === 1 ? 1 : slower * (ramp ? 1 : clip.speed);
    Object.assign(clip, { mediaId: media.id, in: 0, out: Math.min(length, media.duration) });
    if (slower > 1) clip.speed = 1;
    if (faces) clip.faces = moved(faces, from, slower);
    if (stab) clip.stab = moved(stab, from, slower);
    if (longer !== 1) {
      for (const keys of Object.values(clip.kf)) for (const key of keys) key.t *= longer;
      stretchClipTimes(clip, longer);
    }
    if (words && slower === 1) {
      VX.trans[String(media.id)] = words
        .filter(({ s, e }) => s >= from && e <= out)
        .map((word) => ({ ...word, s: word.s - from, e: word.e - from }));
    }
    return true;
  });
  if (isDone) return clip ?? null;
  releaseMedia(media);
  showToast('The clip has gone meanwhile, so nothing was changed.', 'warn');
  return null;
}
