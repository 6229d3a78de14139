/** Reads a sequence of frames forwards, as time goes on. */
import { SAME_FRAME } from '../../time';
import { frameTime } from './decode-video';

export class FrameCursor {
  /** The frame that shows, and the one after it. Both are closed by the cursor. */
  cur: VideoFrame | null = null;
  next: VideoFrame | null = null;
  private ended = false;

  constructor(private readonly frames: AsyncGenerator<VideoFrame, void, undefined>) {}

  /** The newest frame at or before a time; the first one when all are later. It never goes back. */
  async at(t: number): Promise<VideoFrame | null> {
    for (;;) {
      if (!this.next && !this.ended) await this.pull();
      if (!this.next || frameTime(this.next) > t + SAME_FRAME) return this.cur ?? this.next;
      this.cur?.close();
      this.cur = this.next;
      this.next = null;
    }
  }

  private async pull(): Promise<void> {
    const { value, done } = await this.frames.next();
    // Closed meanwhile: nobody else would let go of this frame.
    if (this.ended) value?.close();
    else if (done) this.ended = true;
    else this.next = value ?? null;
  }

  close(): void {
    this.ended = true;
    this.cur?.close();
    this.next?.close();
    this.cur = this.next = null;
    this.frames.return().catch(() => {});
  }
}
