/** What the microphone gave, put in its place by the audio clock. */
import { peakOf } from '../dsp';

/** What the recorder's processor sends: the frame at which it begins, and one array per channel. */
export interface RecordedBlock {
  f: number;
  ch: readonly Float32Array[];
}

const MOST_CHANNELS = 2;
/** Samples in a page. Blocks come by the hundred each second: kept flat, they cost nothing more than their samples. */
const PAGE = 1 << 18;

export class RecordedSound {
  private readonly pages: Float32Array[][] = [];
  private first = 0;
  private end = 0;
  private channels = 1;
  private highest = 0;

  add({ f, ch }: RecordedBlock): void {
    const length = ch[0]?.length ?? 0;
    if (length === 0) return;
    if (this.end === 0) this.first = f;
    if (f < this.first) return;
    this.channels = Math.max(this.channels, Math.min(ch.length, MOST_CHANNELS));
    this.end = Math.max(this.end, f + length);
    this.highest = Math.max(this.highest, peakOf(ch.slice(0, 1)));
    for (let done = 0; done < length; ) {
      const at = f - this.first + done;
      const inPage = at % PAGE;
      const count = Math.min(length - done, PAGE - inPage);
      const page = this.page(Math.floor(at / PAGE), Math.min(ch.length, MOST_CHANNELS));
      page.forEach((samples, channel) => {
        const block = ch[Math.min(channel, ch.length - 1)]!;
        samples.set(block.subarray(done, done + count), inPage);
      });
      done += count;
    }
  }

  /** A page has a second channel from the block on that brings one; what came before is the same on both sides. */
  private page(index: number, channels: number): Float32Array[] {
    this.pages[index] ??= [new Float32Array(PAGE)];
    const page = this.pages[index]!;
    if (page.length < channels) page.push(page[0]!.slice());
    return page;
  }

  /** The highest level since it was last asked for. */
  takePeak(): number {
    const peak = this.highest;
    this.highest = 0;
    return peak;
  }

  /** The samples that lie after a frame of the clock, however few. */
  lengthFrom(frame: number): number {
    return Math.max(0, this.end - frame);
  }

  /** Everything from that frame of the clock on; what was never recorded is silent. */
  from(frame: number): Float32Array[] {
    const length = this.lengthFrom(frame);
    return Array.from({ length: this.channels }, (_, channel) => {
      const joined = new Float32Array(length);
      this.pages.forEach((page, index) => {
        const samples = page[Math.min(channel, page.length - 1)]!;
        const at = this.first + index * PAGE - frame;
        const skip = Math.max(0, -at);
        const count = Math.min(PAGE - skip, length - at - skip);
        if (count > 0) joined.set(samples.subarray(skip, skip + count), at + skip);
      });
      return joined;
    });
  }
}
