/**
 * The levels behind each column of pixels, kept from frame to frame: scrolling reads only the columns that come
 * into view, and a moving playhead none. The pixels themselves are drawn anew; copying pictures costs more.
 */
import type { Channels } from '../../dsp';
import { peakStats, peaksOf } from './peaks';

export interface LaneLevels {
  readonly min: Float32Array;
  readonly max: Float32Array;
  readonly rms: Float32Array;
}

export class ColumnLevels {
  lanes: readonly LaneLevels[] = [];
  /** How many columns there are before the clip ends. */
  count = 0;
  private ch: Channels = [];
  private key = '';
  private first = 0;

  /**
   * Column 0 is the clip's column `first`. Columns lie on a grid fixed to the clip, so that the picture doesn't
   * shimmer while it scrolls.
   */
  show(ch: Channels, samplesPerColumn: number, first: number, width: number): void {
    const measured = ch.map((channel) => peaksOf(channel).next);
    const key = [width, samplesPerColumn, ...measured].join('|');
    const isSame = this.ch === ch && this.key === key;
    const moved = isSame ? first - this.first : width;
    this.count = Math.max(0, Math.min(width, Math.ceil((ch[0]?.length ?? 0) / samplesPerColumn) - first));
    if (this.lanes.length !== ch.length || this.lanes[0]?.min.length !== width) {
      const row = () => new Float32Array(width);
      this.lanes = ch.map(() => ({ min: row(), max: row(), rms: row() }));
    }
    Object.assign(this, { ch, key, first });

    const overlap = width - Math.abs(moved);
    if (overlap <= 0) {
      this.read(samplesPerColumn, 0, width);
    } else if (moved !== 0) {
      for (const { min, max, rms } of this.lanes) {
        for (const row of [min, max, rms]) {
          row.copyWithin(Math.max(0, -moved), Math.max(0, moved), Math.max(0, moved) + overlap);
        }
      }
      this.read(samplesPerColumn, moved > 0 ? overlap : 0, moved > 0 ? width : -moved);
    }
  }

  private read(samplesPerColumn: number, from: number, to: number): void {
    this.lanes.forEach(({ min, max, rms }, index) => {
      const channel = this.ch[index]!;
      for (let x = from; x < to; x++) {
        const start = Math.floor((this.first + x) * samplesPerColumn);
        const end = Math.max(start + 1, (this.first + x + 1) * samplesPerColumn);
        const stats = peakStats(channel, start, end);
        min[x] = stats?.min ?? 0;
        max[x] = stats?.max ?? 0;
        rms[x] = stats?.rms ?? 0;
      }
    });
  }
}
