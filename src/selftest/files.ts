/** Files on their way into the editors, and what the browser itself makes of files. */
import { type Close, hiddenVideo, listen, releaseAddress, releaseVideo, videoEvent } from '../shell';

const METADATA_MS = 15_000;

/** One of the site's own files for the self-test. */
export async function testMedia(name: string, type = ''): Promise<File> {
  const answer = await fetch(`/selftest-media/${name}`).catch(() => null);
  if (!answer) throw new Error(`${name} could not be fetched: the site does not answer`);
  if (!answer.ok) throw new Error(`${name} is missing on this site`);
  return new File([await answer.blob()], name, { type });
}

/** The next time that the page asks for files it gets these, as if somebody had picked them. Closed, it isn't waiting any more. */
export function feedNextFilePicker(files: readonly File[]): Close {
  const stop = listen(
    window,
    'click',
    (event) => {
      const input = event.target;
      if (!(input instanceof HTMLInputElement) || input.type !== 'file') return;
      stop();
      event.preventDefault();
      const given = new DataTransfer();
      for (const file of files) given.items.add(file);
      input.files = given.files;
      // The page listens from when it has asked.
      queueMicrotask(() => input.dispatchEvent(new Event('change', { bubbles: true })));
    },
    { capture: true },
  );
  return stop;
}

/** Plays a file in an element that nobody sees, for as long as `work` takes. */
export async function inPlayer<T>(file: Blob, work: (video: HTMLVideoElement) => Promise<T>): Promise<T> {
  const address = URL.createObjectURL(file);
  const video = hiddenVideo(address);
  try {
    return await work(video);
  } finally {
    releaseAddress(address);
    releaseVideo(video);
  }
}

export interface VideoFileInfo {
  duration: number;
  width: number;
  height: number;
}

export function videoFileInfo(file: Blob): Promise<VideoFileInfo> {
  return inPlayer(file, async (video) => {
    video.preload = 'metadata';
    const isRead = await videoEvent(video, 'loadedmetadata', METADATA_MS).catch(() => false);
    if (!isRead && !video.error) throw new Error('video metadata timeout');
    const { duration, videoWidth: width, videoHeight: height } = video;
    // Of a film whose pictures it can't decode a browser may still play the sound.
    if (video.error || width === 0) throw new Error('the exported video does not play here');
    return { duration, width, height };
  });
}

/** By the platform's own decoder, in samples of that rate. */
export async function decodeSound(file: Blob, rate: number): Promise<AudioBuffer> {
  const data = await file.arrayBuffer();
  return new OfflineAudioContext(1, 1, rate).decodeAudioData(data);
}

export const channelsOf = (sound: AudioBuffer) =>
  Array.from({ length: sound.numberOfChannels }, (_, i) => sound.getChannelData(i));

export const kilobytes = ({ size }: Blob) => size / 1024;
