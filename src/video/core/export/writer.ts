/** Writes pictures and sound into one video file. Whatever makes videos can use it: exports, smooth copies. */
import type { AudioSampleSource, Output, StreamTargetChunk, VideoSample, VideoSampleSource } from 'mediabunny';
import { isCopyQuicker } from '../media/quick-picture';
import type { AudioChoice, VideoChoice } from './codecs';
import type { Destination } from './destination';

export interface WriterSettings {
  container: 'mp4' | 'webm';
  canvas: OffscreenCanvas;
  video: VideoChoice & { fps: number; bitrate: number; frames: number };
  audio: (AudioChoice & { bitrate: number; seconds: number }) | null;
  destination: Destination;
}

export const SOUND_RATE = 48_000;
/** Seconds between pictures that can be jumped to. */
const KEY_FRAMES = 2;

export class VideoWriter {
  /** Samples that were given so far. */
  private heard = 0;

  private constructor(
    private readonly output: Output,
    private readonly pictures: VideoSampleSource,
    private readonly takePicture: (t: number, duration: number) => VideoSample | Promise<VideoSample>,
    private readonly makePicture: (frame: VideoFrame, t: number, duration: number) => VideoSample,
    private readonly sounds: AudioSampleSource | null,
    private readonly makeSample: (
      data: Float32Array<ArrayBuffer>,
      at: number,
    ) => Parameters<AudioSampleSource['add']>[0],
    private readonly destination: Destination,
    private readonly written: () => ArrayBuffer | null,
  ) {}

  static async open({ container, canvas, video, audio, destination }: WriterSettings): Promise<VideoWriter> {
    const media = await import('mediabunny');
    const { AudioSample, AudioSampleSource, BufferTarget, Mp4OutputFormat, Output, Quality } = media;
    if (audio?.mux === 'mp3') (await import('@mediabunny/mp3-encoder')).registerMp3Encoder();
    const { writable } = destination;
    const memory = new BufferTarget();
    // The muxer also closes what is given up, and a closed file takes the place of the one that was there before.
    const write = (chunk: StreamTargetChunk) => writable?.write(chunk as FileSystemWriteChunkType);
    const target = writable ? new media.StreamTarget(new WritableStream({ write }), { chunked: true }) : memory;
    // The index stands in front, so that the video starts at once wherever it is played from.
    const format =
      container === 'webm'
        ? new media.WebMOutputFormat()
        : new Mp4OutputFormat({ fastStart: writable ? 'reserve' : 'in-memory' });
    const output = new Output({ format, target });
    const pictures = new media.VideoSampleSource({
      codec: video.mux,
      fullCodecString: video.codec,
      quality: new Quality({ bitrate: video.bitrate }),
      keyFrameInterval: KEY_FRAMES,
      latencyMode: 'quality',
    });
    output.addVideoTrack(pictures, {
      ...(Number.isInteger(video.fps) ? { frameRate: video.fps } : {}),
      maximumPacketCount: video.frames + 10,
    });
    let sounds: AudioSampleSource | null = null;
    if (audio) {
      sounds = new AudioSampleSource({ codec: audio.mux, quality: new Quality({ bitrate: audio.bitrate }) });
      output.addAudioTrack(sounds, { maximumPacketCount: Math.ceil(audio.seconds * 110) + 100 });
    }
    await output.start();
    const makeSample = (data: Float32Array<ArrayBuffer>, at: number) =>
      new AudioSample({
        data,
        format: 'f32-planar',
        numberOfChannels: 2,
        sampleRate: SOUND_RATE,
        timestamp: at / SOUND_RATE,
      });
    const pixels = (await isCopyQuicker()) ? new Uint8Array(canvas.width * canvas.height * 4) : null;
    const makePicture = (frame: VideoFrame, timestamp: number, duration: number) =>
      new media.VideoSample(frame, { timestamp, duration });
    const takePicture = async (timestamp: number, duration: number) => {
      if (!pixels) return new media.VideoSample(canvas, { timestamp, duration });
      // The canvas keeps its memory only when nobody holds its picture while it is drawn on again.
      const shown = new VideoFrame(canvas, { timestamp: 0 });
      const { codedWidth, codedHeight } = shown;
      await shown.copyTo(pixels, { format: 'RGBX' });
      shown.close();
      const copy = new VideoFrame(pixels, { format: 'RGBX', codedWidth, codedHeight, timestamp: 0 });
      return makePicture(copy, timestamp, duration);
    };
    return new VideoWriter(
      output,
      pictures,
      takePicture,
      makePicture,
      sounds,
      makeSample,
      destination,
      () => memory.buffer,
    );
  }

  /** Takes what the canvas shows as the next picture; completes when there is room for another. */
  async picture(t: number, duration: number): Promise<void> {
    const sample = await this.takePicture(t, duration);
    await this.pictures.add(sample);
    sample.close();
  }

  /** Takes a frame as the next picture; it stays the caller's. */
  async frame(frame: VideoFrame, t: number, duration: number): Promise<void> {
    const sample = this.makePicture(frame.clone(), t, duration);
    await this.pictures.add(sample);
    sample.close();
  }

  /** Takes the next stretch of sound. */
  async sound(left: Float32Array, right: Float32Array): Promise<void> {
    for (let from = 0; from < left.length; from += SOUND_RATE) {
      const to = Math.min(left.length, from + SOUND_RATE);
      const block = new Float32Array(2 * (to - from));
      block.set(left.subarray(from, to));
      block.set(right.subarray(from, to), to - from);
      const sample = this.makeSample(block, this.heard);
      await this.sounds?.add(sample);
      sample.close();
      this.heard += to - from;
    }
  }

  /** The finished file; `null` when it lies where the user wanted it. */
  async finish(): Promise<Blob | null> {
    await this.output.finalize();
    return this.destination.finish(this.written());
  }

  async abandon(): Promise<void> {
    await this.output.cancel().catch(() => {});
    await this.destination.abandon();
  }
}
