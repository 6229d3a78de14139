/** Runs in the page: an export and the bare encoder, one after the other, so that both see the same machine. */

export interface Rates {
  /** Pictures in a second, for each round. */
  ours: number[];
  bare: number[];
}

/**
 * `work` makes a video. What it gives to the encoder is kept, up to so many pictures, since more would fill the memory; the
 * encoder gets the very same alone. Goes into the page by itself, so it holds all that it needs.
 */
export async function againstBareEncoder(
  work: () => Promise<unknown>,
  rounds: number,
  mostKept: number,
): Promise<Rates> {
  /** As many wait in the encoder as in an export. */
  const MOST_WAITING = 16;

  interface Finished {
    config: VideoEncoderConfig;
    frames: { frame: VideoFrame; options?: VideoEncoderEncodeOptions }[];
  }

  /** Pictures in the whole video. */
  let count = 0;

  async function finishedFrames(): Promise<Finished> {
    const { encode, configure } = VideoEncoder.prototype;
    const found: Partial<Finished> & Pick<Finished, 'frames'> = { frames: [] };
    VideoEncoder.prototype.configure = function (config) {
      found.config = config;
      configure.call(this, config);
    };
    VideoEncoder.prototype.encode = function (frame, options) {
      count++;
      if (found.frames.length < mostKept) found.frames.push({ frame: frame.clone(), options });
      encode.call(this, frame, options);
    };
    try {
      await work();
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

  async function rate(pictures: number, run: () => Promise<unknown>): Promise<number> {
    const began = performance.now();
    await run();
    return (1000 * pictures) / (performance.now() - began);
  }

  const finished = await finishedFrames();
  const ours: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < rounds; round++) {
    ours.push(await rate(count, work));
    bare.push(await rate(finished.frames.length, () => encodeAlone(finished)));
  }
  for (const { frame } of finished.frames) frame.close();
  return { ours, bare };
}

/** Outside the page: one line for each round, and one for all. */
export function tellRates({ ours, bare }: Rates): void {
  const percent = (own: number, alone: number) => `${((100 * own) / alone).toFixed(0)} %`;
  for (const [i, own] of ours.entries()) {
    const alone = bare[i]!;
    console.log(
      `  ${own.toFixed(0)} frames a second, ${percent(own, alone)} of the encoder's ${alone.toFixed(0)}`,
    );
  }
  const sum = (all: number[]) => all.reduce((total, one) => total + one, 0);
  console.log(`  together: ${percent(sum(ours), sum(bare))}`);
}
