/** Keeps the picture and the sound of an export beside each other: what one is ahead of the other fills the memory. */
import { cancelled } from '../../../shell';

type Side = 'pictures' | 'sound';

export class Pace {
  /** How far each side got, in seconds. */
  private readonly at: Record<Side, number> = { pictures: 0, sound: 0 };
  private stopped = false;
  private wake = () => {};

  /** How far one side may be ahead of the other. */
  constructor(private readonly lead: Readonly<Record<Side, number>>) {}

  /** Completes when it is this side's turn to go on from here. */
  async reach(side: Side, t: number): Promise<void> {
    this.at[side] = t;
    this.wake();
    const other = side === 'sound' ? 'pictures' : 'sound';
    while (!this.stopped && t > this.at[other] + this.lead[side]) {
      await new Promise<void>((resolve) => {
        this.wake = resolve;
      });
    }
    if (this.stopped) throw cancelled();
  }

  /** Nobody waits for a side that has ended, or that there isn't. */
  end(side: Side): void {
    this.at[side] = Number.POSITIVE_INFINITY;
    this.wake();
  }

  /** Both sides fail at their next step. */
  stop(): void {
    this.stopped = true;
    this.wake();
  }
}
