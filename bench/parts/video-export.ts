/** Runs in the page: the editor's export and the bare encoder, one after the other, so that both see the same machine. */
import type { vExportRun } from '../../src/video/core/operations';
import type { VideoDocument } from '../../src/video/core/types';

declare const __velmoran: { VX: VideoDocument; vExportRun: typeof vExportRun };
declare const __velmoranAI: { vImport(files: File[]): Promise<void> };

/** Goes into the page by itself, so it holds all that it needs. */
export async function compare(rounds: number) {
  const OPTIONS = {
    name: 'bench',
    res: '480',
    fps: 30,
    returnBlob: true,
    ui: { set() {}, close() {} },
  } as const;
  /** As many wait in the encoder as in an export. */
  const MOST_WAITING = 16;
  /** More would fill the memory; the encoder's rate doesn't depend on it. */
  const MOST_KEPT = 1800;

  interface Finished {
    config: VideoEncoderConfig;
    frames: { frame: VideoFrame; options?: VideoEncoderEncodeOptions }[];
  }

  /** Pictures in the whole video. */
  let count = 0;

  /** What an export gives to the encoder. */
  async function finishedFrames(): Promise<Finished> {
    const { encode, configure } = VideoEncoder.prototype;
    const found: Partial<Finished> & Pick<Finished, 'frames'> = { frames: [] };
    VideoEncoder.prototype.configure = function (config) {
      found.config = config;
      configure.call(this, config);
    };
    VideoEncoder.prototype.encode = function (frame, options) {
      count++;
      if (found.frames.length < MOST_KEPT) found.frames.push({ frame: frame.clone(), options });
      encode.call(this, frame, options);
    };
    try {
      await __velmoran.vExportRun(OPTIONS);
    } finally {
      Object.assign(VideoEncoder.prototype, { encode, configure });
    }
    if (!found.config) throw new Error('The export used no encoder.');
    return { ...found, config: found.config };
  }

  async function encodeAlone({ config, frames }: Finished): Promise<void> {
    const encoder = new VideoEncoder({ output() {}, error: console.error });
    encoder.configure(config);
    for (const { frame, options } of frames) {
      encoder.encode(frame, options);
      while (encoder.encodeQueueSize >= MOST_WAITING) {
        await new Promise((resolve) => encoder.addEventListener('dequeue', resolve, { once: true }));
      }
    }
    await encoder.flush();
    encoder.close();
  }

  /** Pictures in a second. */
  async function rate(pictures: number, work: () => Promise<unknown>): Promise<number> {
    const began = performance.now();
    await work();
    return (1000 * pictures) / (performance.now() - began);
  }

  // The film on the start page would take part of the machine's time.
  location.hash = '#video';
  await __velmoranAI.vImport([...(document.getElementById('given') as HTMLInputElement).files!]);
  // So would its filmstrip.
  const [media] = __velmoran.VX.media.values();
  while (!media?.strip || media.strip.length < 2) await new Promise((resolve) => setTimeout(resolve, 100));
  const finished = await finishedFrames();
  const ours: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < rounds; round++) {
    ours.push(await rate(count, () => __velmoran.vExportRun(OPTIONS)));
    bare.push(await rate(finished.frames.length, () => encodeAlone(finished)));
  }
  for (const { frame } of finished.frames) frame.close();
  return { ours, bare };
}
