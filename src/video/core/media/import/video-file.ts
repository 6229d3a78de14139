/** Reads a video: what the media element and the file's own tables say of it, and how it looks. */
import {
  clamp,
  currentView,
  Failure,
  hiddenVideo,
  releaseVideo,
  smallPicture,
  THUMB_HEIGHT,
  videoEvent,
} from '../../../../shell';
import { renderTimeline } from '../../operations';
import type { DemuxedFile, FilmstripPicture, MediaRecord } from '../../types';
import { openVideo, type VideoSource } from '../frames/frame-source';
import { MP4 } from '../mp4';
import { isSoundPlayable } from '../packets/other-files';
import { canDecodeVideo } from '../packets/table-packets';
import { sampleTime } from '../packets/track-samples';

type Facts = Pick<MediaRecord, 'width' | 'height' | 'duration'>;

/** How large and long it is, and what its tables say. */
export async function measureVideo(media: MediaRecord): Promise<void> {
  const asked = askElement(media.url);
  // A failure is for whoever waits for it, further down.
  asked.catch(() => {});
  const demux = await readTables(media.file);
  const facts = (await factsInTables(demux)) ?? (await asked);
  if (facts.width === 0) throw new Failure('no video');
  Object.assign(media, facts);
  if (!Number.isFinite(media.duration)) media.duration = demux?.video?.duration ?? 0;
  const track = demux?.video;
  if (track?.breaksOff) media.duration = Math.min(media.duration, sampleTime(track, track.n - 1));
  media.demux = demux;
  const isPlayable = await hasPlayableSound(media.file, demux);
  media.hasAudio = isPlayable === true;
  if (isPlayable === false) media.unheard = true;
}

/** Small pictures of a video: for lists, and from all along it for the timeline. */
export type FilmLook = Required<Pick<MediaRecord, 'thumb' | 'strip'>>;

const looks = new WeakMap<File, FilmLook>();

/** What is known of a file before it is read: its pictures needn't be made again. */
export function rememberLook(file: File, look: FilmLook): void {
  looks.set(file, look);
}

export async function readVideo(media: MediaRecord): Promise<void> {
  await measureVideo(media);
  const look = looks.get(media.file);
  if (look) {
    Object.assign(media, look);
    return;
  }
  const pictures = await openVideo(media);
  try {
    media.thumb = await pictureAt(pictures, Math.min(media.duration / 10, 1), THUMB_HEIGHT);
    media.strip = [{ t: 0, url: media.thumb }];
  } finally {
    pictures.close();
  }
  makeStrip(media);
}

/** `undefined` for silent videos. Where nobody can tell, there may be sound. */
async function hasPlayableSound(file: File, demux: DemuxedFile | null): Promise<boolean | undefined> {
  if (demux && !demux.audio) return undefined;
  if (demux?.audio?.codec) return true;
  return isSoundPlayable(file, demux?.audio?.fmt).catch(() => true);
}

const METADATA_MS = 30_000;
/** Only broken files take this long, however busy the machine is. */
const DURATION_MS = 30_000;
/** Later than any video lasts: an element that is sent there finds out how long it is. */
const PAST_THE_END = 1e7;

async function askElement(url: string): Promise<Facts> {
  const video = hiddenVideo(url);
  try {
    const loaded = await videoEvent(video, 'loadedmetadata', METADATA_MS).catch(() => {
      throw new Failure('unsupported');
    });
    if (!loaded) throw new Failure('timeout');
    // Recordings that were never finished don't tell their length: the element looks for their end.
    const began = performance.now();
    if (!Number.isFinite(video.duration)) video.currentTime = PAST_THE_END;
    while (!Number.isFinite(video.duration)) {
      const left = DURATION_MS - (performance.now() - began);
      if (left <= 0 || !(await videoEvent(video, 'durationchange', left))) break;
    }
    return { width: video.videoWidth, height: video.videoHeight, duration: video.duration };
  } finally {
    releaseVideo(video);
  }
}

/** Elements go through all of an hour-long recording that was written in pieces; its tables say the same at once. */
async function factsInTables(demux: DemuxedFile | null): Promise<Facts | null> {
  const { video, audio } = demux ?? {};
  if (!video?.fragmented || !(await canDecodeVideo(video))) return null;
  const width = Math.round(video.width * (video.pixelAspect ?? 1));
  const duration = Math.max(video.duration, audio?.duration ?? 0);
  const isUpright = video.rotation % 180 === 0;
  return isUpright
    ? { width, height: video.height, duration }
    : { width: video.height, height: width, duration };
}

/** Only MP4 files and their kin have tables that are read here; tracks of a single sample make them useless. */
async function readTables(file: File): Promise<DemuxedFile | null> {
  if (!/\.(mp4|m4v|mov|3gp)$/i.test(file.name) && !/mp4|quicktime/.test(file.type)) return null;
  const found = await MP4.parse(file).catch(() => null);
  return found && [found.video, found.audio].every((track) => !track || track.n > 1) ? found : null;
}

async function pictureAt(pictures: VideoSource, t: number, height: number): Promise<string> {
  const frame = await pictures.at(t);
  if (!frame) throw new Failure('no video');
  return smallPicture(frame.img, frame.iw, frame.ih, height);
}

const STRIP_HEIGHT = 64;

/** Strips are made one after the other, so that many files at once don't all fight for the decoder. */
let strips: Promise<void> = Promise.resolve();

/** Pictures from all along the video, for its clips on the timeline. The file is in use long before they are there. */
function makeStrip(media: MediaRecord): void {
  strips = strips.then(async () => {
    if (!media.url) return;
    // Opened only now: dozens of videos that wait would each hold a decoder and its frames.
    const pictures = await openVideo(media).catch(() => null);
    if (!pictures) return;
    const count = clamp(Math.round(media.duration / 2), 4, 18);
    const part = media.duration / count;
    const strip: FilmstripPicture[] = [];
    try {
      for (let i = 0; i < count; i++) {
        // Another project may have been opened meanwhile.
        if (!media.url) return;
        const t = (i + 0.5) * part;
        // In long videos one that needs no others is near enough.
        const quick = await pictures.keyTime(t);
        strip.push({ t, url: await pictureAt(pictures, t - quick < part / 2 ? quick : t, STRIP_HEIGHT) });
      }
      media.strip = strip;
      if (currentView() === 'video') renderTimeline();
    } catch {
      // The one picture that it has will do.
    } finally {
      pictures.close();
    }
  });
}
