/** The platform's video encoder, kept busy: it works on while the next pictures are made. */
import { clamp } from '../../../shell';

/** Waiting pictures bridge whatever else the page does meanwhile. Counted in bytes: large ones would fill the memory. */
const MOST_WAITING = 96 * 1024 * 1024;
/** So many wait at most when they share their memory. */
const MOST_SAME = 90;

export class PictureEncoder {
  private encoder: VideoEncoder;
  private failure: unknown;
  private wake = () => {};
  private readonly mostWaiting: number;
  /** Of the newest pictures: whether each has memory of its own. */
  private readonly newest: boolean[] = [];

  constructor(
    private readonly config: VideoEncoderConfig,
    private readonly take: EncodedVideoChunkOutputCallback,
  ) {
    this.mostWaiting = clamp(Math.floor(MOST_WAITING / (4 * config.width * config.height)), 4, 16);
    this.encoder = this.open();
  }

  private open(): VideoEncoder {
    const encoder = new VideoEncoder({
      output: this.take,
      error: (error) => {
        // Browsers take idle encoders away from hidden tabs; the next picture gets a new one.
        if (error.name !== 'QuotaExceededError') this.failure ??= error;
        this.wake();
      },
    });
    encoder.ondequeue = () => this.wake();
    encoder.configure(this.config);
    return encoder;
  }

  private isFull(): boolean {
    const waiting = this.encoder.encodeQueueSize;
    // Most never share anything.
    if (waiting < this.mostWaiting) return false;
    return waiting >= MOST_SAME || this.newest.slice(-waiting).filter(Boolean).length >= this.mostWaiting;
  }

  /**
   * Takes a picture, which it closes; completes when there is room for another. `isSame` says that it shares its memory
   * with the one before.
   */
  async add(picture: VideoFrame, isKey: boolean, isSame = false): Promise<void> {
    try {
      const isNew = this.failure === undefined && this.encoder.state === 'closed';
      if (isNew) this.encoder = this.open();
      this.check();
      this.encoder.encode(picture, { keyFrame: isKey || isNew });
    } finally {
      picture.close();
    }
    this.newest.push(!isSame);
    if (this.newest.length > MOST_SAME) this.newest.shift();
    while (this.isFull()) {
      await new Promise<void>((resolve) => {
        this.wake = resolve;
      });
      this.check();
    }
  }

  private check(): void {
    if (this.failure !== undefined) throw this.failure;
  }

  /** Completes when all pictures are encoded. */
  async finish(): Promise<void> {
    this.check();
    // Where it fails meanwhile, flushing only says that it was broken off.
    if (this.encoder.state === 'configured')
      await this.encoder.flush().catch((error) => (this.failure ??= error));
    this.check();
    this.close();
  }

  close(): void {
    if (this.encoder.state !== 'closed') this.encoder.close();
  }
}
