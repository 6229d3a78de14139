/** One recorder that writes what it gets into a file as it comes, so that hours of it need no memory. */
import { type Destination, growFile } from '../../../core';
import type { Source } from './streams';

const TYPES = [
  'video/mp4;codecs=avc1,mp4a.40.2',
  'video/mp4',
  'video/webm;codecs=vp9,opus',
  'video/webm;codecs=vp8,opus',
  'video/webm',
];

/** The recorder's own choice when it is empty. */
function recorderMimeType(stream: MediaStream): string {
  // Asked for sound that the stream hasn't got, some browsers wait for it, and neither record nor end.
  const isSilent = stream.getAudioTracks().length === 0;
  const types = isSilent ? TYPES.map((type) => type.replace(/,.*/, '')) : TYPES;
  return types.find((type) => MediaRecorder.isTypeSupported(type)) ?? '';
}

const SLICE_MS = 1000;
/** What is written is safe once its part is closed. Until then the browser holds its slices as well. */
const PART_BYTES = 64 * 1024 * 1024;
/** A recorder that hasn't ended so long after it was told to never will. */
const LONGEST_END_MS = 30_000;

interface Processor {
  readonly readable: ReadableStream<VideoFrame>;
}
type NewProcessor = new (options: { track: MediaStreamTrack }) => Processor;

/** When the next picture comes, with which a recording that begins now begins. */
async function nextPicture(stream: MediaStream, ended: Promise<void>): Promise<number> {
  const began = performance.now();
  const [track] = stream.getVideoTracks();
  const { MediaStreamTrackProcessor: Reader } = globalThis as { MediaStreamTrackProcessor?: NewProcessor };
  if (!track || !Reader) return began;
  const watched = track.clone();
  // Without any picture it would be waited for, and the device held, for ever.
  void ended.then(() => watched.stop());
  const { value } = await new Reader({ track: watched }).readable.getReader().read();
  value?.close();
  watched.stop();
  return value ? performance.now() : began;
}

export interface Take {
  readonly source: Source;
  /** Milliseconds; of its first picture. */
  readonly began: Promise<number>;
  /** Completes when the recorder has ended, by `stop` or by itself: the device was unplugged, the disk is full. */
  readonly ended: Promise<void>;
  /** It ended because there was no more room. */
  isFull(): boolean;
  stop(): void;
  /** After it has ended. */
  file(name: string): Promise<File>;
  abandon(): Promise<void>;
}

export function beginTake(source: Source): Take {
  const mimeType = recorderMimeType(source.stream);
  const options = mimeType ? { mimeType, videoBitsPerSecond: source.bits } : {};
  const recorder = new MediaRecorder(source.stream, options);
  const type = () => (recorder.mimeType || mimeType || 'video/webm').split(';')[0]!;
  const files: Destination[] = [];
  const parts: Blob[] = [];
  /** Of the open part. */
  let slices: Blob[] = [];
  let open: Destination | null = null;
  let position = 0;
  let isFull = false;

  const closePart = async () => {
    const part = await open?.finish();
    if (part) parts.push(part);
    slices = [];
    open = null;
    position = 0;
  };
  const write = async (slice: Blob) => {
    slices.push(slice);
    if (isFull) return;
    if (!open) files.push((open = await growFile(type(), Number.POSITIVE_INFINITY, 'media')));
    const data = new Uint8Array(await slice.arrayBuffer());
    await open.write({ type: 'write', position, data });
    position += data.length;
    if (position >= PART_BYTES) await closePart();
  };
  let writing = Promise.resolve();
  recorder.ondataavailable = ({ data }) => {
    writing = writing
      .then(() => write(data))
      .catch(() => {
        isFull = true;
        // What was written of this part only takes room from the rest: its slices are there.
        if (open) void files.pop()?.abandon();
        open = null;
        stop();
      });
  };
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  recorder.onstop = () => end();
  const stop = () => {
    if (recorder.state !== 'inactive') recorder.stop();
    setTimeout(end, LONGEST_END_MS);
  };
  recorder.start(SLICE_MS);
  return {
    source,
    began: nextPicture(source.stream, ended),
    ended,
    isFull: () => isFull,
    stop,
    async file(name) {
      await writing;
      // Without room, the slices themselves are the last part.
      if (!isFull) await closePart().catch(() => {});
      const extension = type().includes('mp4') ? 'mp4' : 'webm';
      return new File([...parts, ...slices], `${name}.${extension}`, { type: type() });
    },
    async abandon() {
      await writing;
      for (const file of files) await file.abandon();
    },
  };
}
