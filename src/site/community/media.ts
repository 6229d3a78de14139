/** Pictures and sounds on their way to the community and back. */
import { listen } from '../../base';
import { editors, type Sound } from './editors';

export const THUMB_SIDE = 480;
const THUMB_QUALITY = 0.82;
const SOUND_RATE = 48_000;
const LONGEST_SOUND = 900;
/** Longer ones are encoded smaller. */
const LONG_SOUND = 420;

/** Says itself what is wrong. */
export class Unfit extends Error {}

export interface Thumb {
  readonly blob: Blob;
  /** Of the picture itself. */
  readonly w: number;
  readonly h: number;
}

function toBlob(canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('no picture'))), type, quality);
  });
}

export const toPng = (canvas: HTMLCanvasElement) => toBlob(canvas, 'image/png');

/** As many bytes as a shared picture may have. */
export const MOST_PICTURE = 8_000_000;
const PHOTO_QUALITY = 0.92;

/** Editors give PNG, in which photos are larger than what can be shared. */
export async function toFit(picture: Blob): Promise<Blob> {
  if (picture.size <= MOST_PICTURE) return picture;
  const bitmap = await createImageBitmap(picture);
  const { height, width } = bitmap;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d')!.drawImage(bitmap, 0, 0);
  bitmap.close();
  return toBlob(canvas, 'image/webp', PHOTO_QUALITY);
}

export async function toThumb(source: HTMLCanvasElement | Blob): Promise<Thumb> {
  const picture = source instanceof Blob ? await createImageBitmap(source) : source;
  const { height: h, width: w } = picture;
  const scale = Math.min(1, THUMB_SIDE / Math.max(w, h));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(w * scale));
  canvas.height = Math.max(1, Math.round(h * scale));
  const context = canvas.getContext('2d')!;
  // JPEG knows no transparency.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  if ('close' in picture) picture.close();
  return { blob: await toBlob(canvas, 'image/jpeg', THUMB_QUALITY), w, h };
}

/** The encoder comes with the editors of sound. */
async function encodeMp3(sound: Sound, kbps: number): Promise<Blob> {
  await editors.__velmoranAudio.loadView('audio');
  return editors.__quillmar.encodeMp3(sound.ch, sound.sr, kbps);
}

function refuseLong(dur: number): void {
  if (dur > LONGEST_SOUND) throw new Unfit('That’s longer than 15 minutes. Share a shorter part.');
}

export async function encodeSound(sound: Sound & { name: string }): Promise<{ file: File; dur: number }> {
  const dur = (sound.ch[0]?.length ?? 0) / sound.sr;
  refuseLong(dur);
  const blob = await encodeMp3(sound, dur > LONG_SOUND ? 128 : 192);
  return { file: new File([blob], `${sound.name || 'sound'}.mp3`, { type: 'audio/mpeg' }), dur };
}

/** What stands for a beat or a song where it can't be opened. */
export const encodePreview = (ch: readonly Float32Array[], kbps: number) =>
  encodeMp3({ ch, sr: SOUND_RATE }, kbps);

/** Asked before decoding, which takes 20 MB a minute: small files can last for hours. */
async function toldLength(file: Blob): Promise<number> {
  const audio = new Audio();
  const address = URL.createObjectURL(file);
  await new Promise((resolve) => {
    for (const type of ['loadedmetadata', 'error']) listen(audio, type, resolve, { once: true });
    audio.preload = 'metadata';
    audio.src = address;
  });
  URL.revokeObjectURL(address);
  return Number.isFinite(audio.duration) ? audio.duration : 0;
}

/** How long a sound file is, once it is sure that it can be heard and shared. */
export async function soundLength(file: Blob): Promise<number> {
  refuseLong(await toldLength(file));
  const { ch, sr } = await decodeAudio(file).catch(() => {
    throw new Unfit('That sound file couldn’t be read.');
  });
  const dur = (ch[0]?.length ?? 0) / sr;
  refuseLong(dur);
  return dur;
}

export async function decodeAudio(file: Blob): Promise<Sound> {
  const context = new OfflineAudioContext(2, 1, SOUND_RATE);
  const sound = await context.decodeAudioData(await file.arrayBuffer());
  const count = Math.min(2, sound.numberOfChannels);
  // Copies: threads of the editors take them over.
  return { ch: Array.from({ length: count }, (_, i) => sound.getChannelData(i).slice()), sr: SOUND_RATE };
}
