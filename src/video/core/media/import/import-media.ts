/** A file as a media record: what it is, how large and long, how it looks and sounds. */
import { decodeAudioFile, type PlanarAudio } from '../../../../audio/dsp';
import { Failure, releaseAddress, smallPicture, THUMB_HEIGHT } from '../../../../shell';
import { ENDLESS } from '../../items';
import { loadPeaks } from '../../sound/peaks';
import { soundsLikeSpeech } from '../../sound/speech';
import type { MediaId, MediaRecord } from '../../types';
import { nextItemId } from '../../vx';
import { holdingOf, type MeasuredSound, measureSound } from '../packets/other-files';
import { type PhotoFacts, readCameraPhoto } from '../photos/camera-photo';
import { hasRoomForPhotos, keepPhoto } from '../photos/kept-photos';
import { keptPhoto, readPhoto } from '../photos/photo';
import { measureVideo, readVideo } from './video-file';

const PICTURE_NAMES = new Set(['jpg', 'jpeg', 'png', 'webp', 'gif', 'avif', 'bmp']);
const SOUND_NAMES = new Set(['mp3', 'wav', 'm4a', 'aac', 'ogg', 'oga', 'opus', 'flac']);

/** The file's type decides, else its name. What is neither picture nor sound is tried as a video. */
function mediaKind({ name, type }: File): MediaRecord['kind'] {
  const [family] = type.split('/');
  if (family === 'image' || family === 'audio' || family === 'video') return family;
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  if (PICTURE_NAMES.has(extension)) return 'image';
  return SOUND_NAMES.has(extension) ? 'audio' : 'video';
}

function newRecord(file: File, id: MediaId, kind: MediaRecord['kind']): MediaRecord {
  return {
    id,
    file,
    url: URL.createObjectURL(file),
    name: file.name.replace(/\.[^.]*$/, '') || 'Media',
    kind,
    width: 0,
    height: 0,
    duration: 0,
    hasAudio: false,
  };
}

/** A photo that was read before. It is decoded when it is first shown. */
export function knownPhoto(file: File, id: MediaId, facts: PhotoFacts): MediaRecord {
  return describePhoto(newRecord(file, id, 'image'), facts);
}

function describePhoto(media: MediaRecord, { width, height, thumb }: PhotoFacts): MediaRecord {
  return Object.assign(media, { width, height, duration: ENDLESS, thumb, strip: [{ t: 0, url: thumb }] });
}

export async function readMedia(file: File, id: MediaId = nextItemId()): Promise<MediaRecord> {
  const media = newRecord(file, id, mediaKind(file));
  try {
    if (file.size === 0) throw new Failure('unsupported');
    await readAsCalled(media);
    return media;
  } catch (error) {
    URL.revokeObjectURL(media.url);
    throw error;
  }
}

/** Names get lost and mixed up on the way: what isn't as it is called may still be one of the others. */
async function readAsCalled(media: MediaRecord): Promise<void> {
  const called = media.kind;
  try {
    await READERS[called](media);
  } catch (error) {
    // Safari shows the first picture of any film as a photo.
    if (called === 'video' && (await holdingOf(media.file)) === 'film') throw error;
    for (const kind of ['image', 'video'] as const) {
      if (kind === called) continue;
      Object.assign(media, { kind, hasAudio: false });
      const isRead = await READERS[kind](media).then(
        () => true,
        () => false,
      );
      if (isRead) return;
    }
    media.kind = called;
    throw error;
  }
}

const READERS: Record<MediaRecord['kind'], (media: MediaRecord) => Promise<void>> = {
  async image(media) {
    const facts = await readCameraPhoto(media.file);
    if (facts) {
      describePhoto(media, facts);
      return;
    }
    const photo = await readPhoto(media.file);
    const { width, height } = photo;
    describePhoto(media, { width, height, thumb: smallPicture(photo, width, height, THUMB_HEIGHT) });
    // Others are read again when they are first shown.
    if (hasRoomForPhotos()) keepPhoto(media, await keptPhoto(photo));
    else photo.close();
  },
  async audio(media) {
    await measureAudio(media);
    media.speaks = await soundsLikeSpeech(media);
    if (media.audio) media.peaks = peaksOf(media.audio);
    else void loadPeaks(media);
  },
  async video(media) {
    try {
      await readVideo(media);
    } catch (error) {
      // Voice recorders and downloads put mere sound into files that are called videos.
      if ((await holdingOf(media.file)) !== 'sound') throw error;
      media.kind = 'audio';
      await READERS.audio(media);
    }
  },
};

async function measureAudio(media: MediaRecord): Promise<void> {
  media.hasAudio = true;
  const long = await measureLong(media.file);
  if (long) {
    media.duration = long.seconds;
    media.isCut = long.isCut;
    return;
  }
  const audio = await decodeAudioFile(media.file);
  const length = audio.ch[0]?.length ?? 0;
  if (length === 0) throw new Failure('unsupported');
  media.audio = audio;
  media.isCut = audio.isCut;
  media.duration = length / audio.sr;
}

/**
 * A video or a sound for those who only play it: how large and long it is, without what the timeline shows of it. It has no
 * address yet.
 */
export async function measureMedia(file: File, kind: 'video' | 'audio'): Promise<MediaRecord> {
  const media = newRecord(file, 0, kind);
  try {
    await (kind === 'video' ? measureVideo(media) : measureAudio(media));
    return media;
  } finally {
    releaseAddress(media.url);
    media.url = '';
  }
}

/**
 * Decoded, a minute and a half of music takes this much. Longer sounds are decoded part by part, when they are needed: ten
 * songs would fill the memory, and each would keep people waiting.
 */
const MOST_KEPT = 32 * 1024 * 1024;
/** Smaller files hold no more than that, not even voice messages. */
const SMALL_FILE = 1024 * 1024;

/** What a sound is that is too long to be kept decoded; none for others. */
async function measureLong(file: File): Promise<MeasuredSound | null> {
  if (file.size < SMALL_FILE) return null;
  const measured = await measureSound(file).catch(() => null);
  return measured && measured.bytes > MOST_KEPT ? measured : null;
}

const PEAKS_PER_SECOND = 100;

/** The largest sample of every hundredth of a second, looking at every third sample. */
function peaksOf({ ch, sr }: PlanarAudio): Float32Array {
  const length = ch[0].length;
  const peaks = new Float32Array(Math.ceil((length / sr) * PEAKS_PER_SECOND));
  for (let bin = 0; bin < peaks.length; bin++) {
    const end = Math.min(length, Math.floor(((bin + 1) * sr) / PEAKS_PER_SECOND));
    let peak = 0;
    for (const channel of ch) {
      for (let i = Math.floor((bin * sr) / PEAKS_PER_SECOND); i < end; i += 3) {
        peak = Math.max(peak, Math.abs(channel[i]));
      }
    }
    peaks[bin] = peak;
  }
  return peaks;
}
