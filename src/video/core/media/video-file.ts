/** Reads a video: what the media element and the file's own tables say of it. */
import { clamp, currentView, Failure } from '../../../shell';
import { renderTimeline } from '../operations';
import type { DemuxedFile, FilmstripPicture, MediaRecord } from '../types';
import { hiddenVideo, releaseVideo, seekVideo, videoEvent } from './hidden-video';
import { MP4 } from './mp4';
import { smallPicture, THUMB_HEIGHT } from './thumbnails';

const METADATA_MS = 30_000;
const DURATION_MS = 5000;
const THUMB_MS = 5000;
const STRIP_MS = 3000;
const STRIP_HEIGHT = 64;

/** Later than any video lasts: an element that is sent there finds out how long it is. */
const PAST_THE_END = 1e7;

export async function readVideo(media: MediaRecord): Promise<void> {
  const video = hiddenVideo(media.url);
  try {
    const [demux] = await Promise.all([readTables(media.file), loadMetadata(video)]);
    media.demux = demux;
    media.width = video.videoWidth;
    media.height = video.videoHeight;
    if (media.width === 0) throw new Failure('no video');
    media.duration = Number.isFinite(video.duration) ? video.duration : (demux?.video?.duration ?? 0);
    media.hasAudio = demux ? demux.audio !== undefined : true;

    await seekVideo(video, Math.min(media.duration / 10, 1), THUMB_MS);
    media.thumb = smallPicture(video, media.width, media.height, THUMB_HEIGHT);
    media.strip = [{ t: 0, url: media.thumb }];
  } catch (error) {
    releaseVideo(video);
    throw error;
  }
  makeStrip(media, video);
}

async function loadMetadata(video: HTMLVideoElement): Promise<void> {
  const loaded = await videoEvent(video, 'loadedmetadata', METADATA_MS).catch(() => {
    throw new Failure('unsupported');
  });
  if (!loaded) throw new Failure('timeout');
  // Recordings that were never finished don't tell their length: the element looks for their end.
  const began = performance.now();
  if (!Number.isFinite(video.duration)) video.currentTime = PAST_THE_END;
  while (!Number.isFinite(video.duration)) {
    const left = DURATION_MS - (performance.now() - began);
    if (left <= 0 || !(await videoEvent(video, 'durationchange', left))) return;
  }
}

/** Only MP4 files and their kin have tables that are read here; tracks of a single sample make them useless. */
async function readTables(file: File): Promise<DemuxedFile | null> {
  if (!/\.(mp4|m4v|mov|3gp)$/i.test(file.name) && !/mp4|quicktime/.test(file.type)) return null;
  const found = await MP4.parse(file).catch(() => null);
  return found && [found.video, found.audio].every((track) => !track || track.n > 1) ? found : null;
}

/** Strips are made one after the other, so that many files at once don't all fight for the decoder. */
let strips: Promise<void> = Promise.resolve();

/** Pictures from all along the video, for its clips on the timeline. The file is in use long before they are there. */
function makeStrip(media: MediaRecord, video: HTMLVideoElement): void {
  strips = strips.then(async () => {
    const count = clamp(Math.round(media.duration / 2), 4, 18);
    const strip: FilmstripPicture[] = [];
    try {
      for (let i = 0; i < count; i++) {
        const t = ((i + 0.5) / count) * media.duration;
        await seekVideo(video, t, STRIP_MS);
        strip.push({ t, url: smallPicture(video, media.width, media.height, STRIP_HEIGHT) });
      }
      media.strip = strip;
      if (currentView() === 'video') renderTimeline();
    } catch {
      // The one picture that it has will do.
    } finally {
      releaseVideo(video);
    }
  });
}
