/**
 * The levels behind each column of pixels, kept from frame to frame: scrolling reads only the columns that come
 * into view, and a moving playhead none. The pixels themselves are drawn anew; copying pictures costs more.
 */
import type { Channels } from '../../dsp';
import { PEAK_BLOCK, peakStats, peaksOf } from './peaks';

export interface LaneLevels {
  readonly min: Float32Array;
  readonly max: Float32Array;
  readonly rms: Float32Array;
}

export class ColumnLevels {
  lanes: readonly LaneLevels[] = [];
  /** How many columns there are before the clip ends. */
  count = 0;
  /** Held loosely: a clip that has been closed must leave memory. */
  private from: WeakRef<Channels> | null = null;
  private samplesPerColumn = 0;
  private first = 0;
  /** Per channel, how many blocks were measured when its columns were read. */
  private measured: readonly number[] = [];

  /**
   * Column 0 is the clip's column `first`. Columns lie on a grid fixed to the clip, so that the picture doesn't
   * shimmer while it scrolls.
   */
  show(ch: Channels, samplesPerColumn: number, first: number, width: number): void {
    const fits = this.lanes.length === ch.length && this.lanes[0]?.min.length === width;
    const isSame = fits && this.from?.deref() === ch && this.samplesPerColumn === samplesPerColumn;
    const moved = isSame ? first - this.first : width;
    const before = this.measured;
    if (!fits) {
      const row = () => new Float32Array(width);
      this.lanes = ch.map(() => ({ min: row(), max: row(), rms: row() }));
    }
    if (!isSame) this.from = new WeakRef(ch);
    this.samplesPerColumn = samplesPerColumn;
    this.first = first;
    this.measured = ch.map((channel) => peaksOf(channel).next);
    this.count = Math.max(0, Math.min(width, Math.ceil((ch[0]?.length ?? 0) / samplesPerColumn) - first));

    const overlap = width - Math.abs(moved);
    if (overlap <= 0) {
      this.lanes.forEach((lane, index) => {
        this.read(lane, ch[index]!, 0, width);
      });
      return;
    }
    this.lanes.forEach((lane, index) => {
      const channel = ch[index]!;
      if (moved !== 0) {
        const from = Math.max(0, moved);
        for (const row of [lane.min, lane.max, lane.rms])
          row.copyWithin(Math.max(0, -moved), from, from + overlap);
        this.read(lane, channel, moved > 0 ? overlap : 0, moved > 0 ? width : -moved);
      }
      // What has been measured since takes the place of a first impression.
      const [from, to] = [before[index]!, this.measured[index]!].map(
        (blocks) => (blocks * PEAK_BLOCK) / samplesPerColumn - first,
      );
      if (to! > from!)
        this.read(lane, channel, Math.max(0, Math.floor(from!)), Math.min(width, Math.ceil(to!)));
    });
  }

  private read({ min, max, rms }: LaneLevels, channel: Float32Array, from: number, to: number): void {
    // With the sample before it, a column touches its neighbour however steep the wave is.
    const joined = this.samplesPerColumn < PEAK_BLOCK ? 1 : 0;
    for (let x = from; x < to; x++) {
      const start = Math.floor((this.first + x) * this.samplesPerColumn) - joined;
      const end = Math.max(start + 1 + joined, (this.first + x + 1) * this.samplesPerColumn);
      const stats = peakStats(channel, start, end);
      min[x] = stats?.min ?? 0;
      max[x] = stats?.max ?? 0;
      rms[x] = stats?.rms ?? 0;
    }
  }
}
