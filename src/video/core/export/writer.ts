/** Writes pictures and sound into one video file. Whatever makes videos can use it: exports, smooth copies. */
import type { StreamTargetChunk } from 'mediabunny';
import { soundPiece } from '../../../audio/dsp';
import { canCopyPixels } from '../media/frames/quick-picture';
import type { AudioChoice, VideoChoice } from './codecs';
import type { Destination } from './destination';
import { PictureEncoder } from './picture-encoder';
import { planesSize, writePlanes } from './planes';
import { colouringOf } from './trial-picture';

export interface WriterSettings {
  container: 'mp4' | 'webm';
  canvas: OffscreenCanvas | HTMLCanvasElement;
  video: VideoChoice & { fps: number; bitrate: number; frames: number };
  audio: (AudioChoice & { bitrate: number; seconds: number }) | null;
  /** Where the file is written; whoever gives it finishes it. */
  destination: Pick<Destination, 'write'>;
}

type Media = typeof import('mediabunny');

export const SOUND_RATE = 48_000;
/** Samples that are encoded at once. Their memory is used again when there is little of it. */
const BLOCK = 4800;
/** Seconds between pictures that can be jumped to. */
const KEY_FRAMES = 2;

/** At most so many in a second: there has to be room for their index. */
const SOUND_PACKETS = 60;

/** How videos count their colours everywhere: players that overlook what a file says of it take this for granted. */
export const USUAL_COLOURS: VideoColorSpaceInit = {
  fullRange: false,
  matrix: 'bt709',
  primaries: 'bt709',
  transfer: 'bt709',
};

/**
 * Where the header of a VP9 picture leaves its colours open, after the byte of its kind and three to find it by, it gets
 * the usual ones: what the file says beside it is overlooked by many players.
 */
function nameColours(picture: Uint8Array): void {
  const BT_709 = 2;
  if (picture[4]! >> 5 === 0) picture[4]! |= BT_709 << 5;
}

const microseconds = (t: number) => Math.round(t * 1e6);

const timesOf = (t: number, duration: number) => ({
  timestamp: microseconds(t),
  duration: microseconds(duration),
});

/** The file, and the tracks that it is made of. */
async function startFile(media: Media, { container, video, audio, destination }: WriterSettings) {
  const { AudioSampleSource, EncodedVideoPacketSource, Mp4OutputFormat, Output, Quality } = media;
  // The muxer also closes what is given up, and a closed file takes the place of the one that was there before.
  const stream = new WritableStream<StreamTargetChunk>({ write: (chunk) => destination.write(chunk) });
  const target = new media.StreamTarget(stream);
  // The index stands in front, so that the video starts at once wherever it is played from.
  const format =
    container === 'webm' ? new media.WebMOutputFormat() : new Mp4OutputFormat({ fastStart: 'reserve' });
  const output = new Output({ format, target });
  const pictures = new EncodedVideoPacketSource(video.mux);
  output.addVideoTrack(pictures, {
    ...(Number.isInteger(video.fps) ? { frameRate: video.fps } : {}),
    maximumPacketCount: video.frames + 10,
  });
  const sounds =
    audio && new AudioSampleSource({ codec: audio.mux, quality: new Quality({ bitrate: audio.bitrate }) });
  if (sounds)
    output.addAudioTrack(sounds, { maximumPacketCount: Math.ceil(audio.seconds * SOUND_PACKETS) + 100 });
  await output.start();
  return { output, mux: video.mux, pictures, sounds };
}

export class VideoWriter {
  private readonly encoder: PictureEncoder;
  /** The newest encoded picture on its way into the file. */
  private arrival: Promise<void> = Promise.resolve();
  /** Some encoders say when pictures end in place of when they begin: what counts is the time since the first one. */
  private origin: number | undefined;
  private keyFrames = 0;
  /** Those of the video whose frames were handed on. What is drawn later gets them, too. */
  private colours: VideoColorSpaceInit | null = null;
  /** Both channels of a block, used again and again. */
  private readonly block = new Float32Array(2 * BLOCK);
  /** Where the canvas is copied to. */
  private pixels: Uint8Array<ArrayBuffer> | undefined;
  /** The same in the way in which videos keep it, for encoders that can't be trusted with it. */
  private planes: Uint8Array<ArrayBuffer> | undefined;
  /** The newest copy. Pictures that show the same share its memory. */
  private copy: VideoFrame | undefined;
  /** Samples that were given so far. */
  private heard = 0;

  private constructor(
    private readonly media: Media,
    private readonly file: Awaited<ReturnType<typeof startFile>>,
    private readonly canvas: WriterSettings['canvas'],
    /** Whether the canvas is copied rather than handed over: some encoders would keep its range of colours. */
    readonly copies: boolean,
    /** Whether colours are turned into those of videos here: the encoder would do it wrongly. */
    private readonly converts: boolean,
    config: VideoEncoderConfig,
  ) {
    this.encoder = new PictureEncoder(config, (chunk, about) => this.take(chunk, about));
  }

  static async open(settings: WriterSettings): Promise<VideoWriter> {
    const { audio, canvas, video } = settings;
    const media = await import('mediabunny');
    if (audio?.mux === 'mp3') (await import('@mediabunny/mp3-encoder')).registerMp3Encoder();
    const { width, height } = canvas;
    const { bitrate, codec, fps: framerate, mux } = video;
    // The muxer then describes the stream by what it says of itself: some browsers' descriptions are broken.
    const format = mux === 'avc' || mux === 'hevc' ? { [mux]: { format: 'annexb' } } : {};
    const config = { codec, width, height, bitrate, framerate, latencyMode: 'quality', ...format } as const;
    const { isWrong, marksFullRange } = (await canCopyPixels())
      ? await colouringOf(config)
      : { isWrong: false, marksFullRange: false };
    const file = await startFile(media, settings);
    return new VideoWriter(media, file, canvas, marksFullRange, isWrong, config);
  }

  private take(chunk: EncodedVideoChunk, about: EncodedVideoChunkMetadata | undefined): void {
    this.origin ??= chunk.timestamp;
    const packet = this.media.EncodedPacket.fromEncodedChunk(chunk);
    if (this.converts && this.file.mux === 'vp9' && packet.type === 'key') nameColours(packet.data);
    const timestamp = (chunk.timestamp - this.origin) / 1e6;
    this.arrival = this.file.pictures.add(packet.clone({ timestamp }), about);
    // Whoever brings the next picture hears of it.
    this.arrival.catch(() => {});
  }

  /**
   * Takes what the canvas shows as the next picture; completes when there is room for another. `changed` says where
   * something was drawn since the last one: anywhere, unless it is given, and nowhere for `null`.
   */
  async picture(t: number, duration: number, changed?: Required<DOMRectInit> | null): Promise<void> {
    const times = timesOf(t, duration);
    if (changed === null && this.copy) return this.encode(new VideoFrame(this.copy, times), t, true);
    const shown = new VideoFrame(this.canvas, times);
    // Left to itself, the browser would choose other colours than those of the frames before.
    if (!this.copies && !this.converts && !this.colours) return this.encode(shown, t);
    // The canvas keeps its memory only when nobody holds its picture while it is drawn on again.
    const copy = await this.copied(shown, times, this.copy && changed).finally(() => shown.close());
    this.forget();
    this.copy = copy;
    await this.encode(copy.clone(), t);
  }

  /** Takes a frame as the next picture; it stays the caller's. */
  async frame(frame: VideoFrame, t: number, duration: number): Promise<void> {
    this.forget();
    const times = timesOf(t, duration);
    if (this.converts) return this.encode(await this.copied(frame, times), t);
    this.colours ??= frame.colorSpace.toJSON();
    await this.encode(new VideoFrame(frame, times), t);
  }

  /** The same picture in memory of our own, of which only the changed part is written. */
  private async copied(
    shown: VideoFrame,
    times: ReturnType<typeof timesOf>,
    changed?: Required<DOMRectInit> | null,
  ): Promise<VideoFrame> {
    const { width: codedWidth, height: codedHeight } = this.canvas;
    // The last row of a part counts as a whole one.
    this.pixels ??= new Uint8Array(4 * codedWidth * (codedHeight + 1));
    // In the order in which the canvas has them, they are copied eight times as fast.
    const order = shown.format?.startsWith('BGR') ? 'BGR' : 'RGB';
    const stride = 4 * codedWidth;
    const part = changed && {
      rect: changed,
      layout: [{ offset: 4 * changed.x + stride * changed.y, stride }],
    };
    await shown.copyTo(this.pixels, { format: `${order}A`, ...part });
    const looks = { codedWidth, codedHeight, colorSpace: this.colours ?? USUAL_COLOURS, ...times };
    if (!this.converts) return new VideoFrame(this.pixels, { ...looks, format: `${order}X` });
    this.planes ??= new Uint8Array(planesSize(codedWidth, codedHeight));
    writePlanes(this.pixels, order === 'RGB' ? [0, 2] : [2, 0], codedWidth, codedHeight, this.planes);
    return new VideoFrame(this.planes, { ...looks, format: 'I420' });
  }

  private forget(): void {
    this.copy?.close();
    this.copy = undefined;
  }

  private async encode(picture: VideoFrame, t: number, isSame = false): Promise<void> {
    const isKey = t >= this.keyFrames * KEY_FRAMES;
    if (isKey) this.keyFrames = Math.floor(t / KEY_FRAMES) + 1;
    await this.encoder.add(picture, isKey, isSame);
    await this.arrival;
  }

  /** Takes the next stretch of sound. */
  async sound(left: Float32Array, right: Float32Array): Promise<void> {
    for (let from = 0; from < left.length; from += BLOCK) {
      const to = Math.min(left.length, from + BLOCK);
      const numberOfFrames = to - from;
      this.block.set(left.subarray(from, to));
      this.block.set(right.subarray(from, to), numberOfFrames);
      const piece = {
        data: this.block.subarray(0, 2 * numberOfFrames),
        format: 'f32-planar',
        numberOfChannels: 2,
        numberOfFrames,
        sampleRate: SOUND_RATE,
      } as const;
      const sample = new this.media.AudioSample(soundPiece(piece, this.heard / SOUND_RATE));
      try {
        await this.file.sounds?.add(sample);
      } finally {
        sample.close();
      }
      this.heard += to - from;
    }
  }

  /** Completes when everything is written. */
  async finish(): Promise<void> {
    this.forget();
    await this.encoder.finish();
    await this.arrival;
    await this.file.output.finalize();
  }

  /** Writes no more. */
  async abandon(): Promise<void> {
    this.forget();
    this.encoder.close();
    await this.file.output.cancel().catch(() => {});
  }
}
