/** Pictures of files that only the platform's media element can play: it is sent to each time. */
import { clamp, hiddenVideo, releaseVideo, seekVideo, videoEvent } from '../../../../shell';
import { SAME_FRAME } from '../../time';

const OPEN_MS = 30_000;
/** Only broken files take this long, however busy the machine is. */
const SEEK_MS = 30_000;
/** An element that has missed several times in a row isn't waited for that long any more. */
const SHORT_SEEK_MS = 250;
const MISSES_BEFORE = 2;

export class SeekingVideoSource {
  private readonly video: HTMLVideoElement;
  private misses = 0;

  constructor(url: string) {
    this.video = hiddenVideo(url);
  }

  /** Completes when the element knows its size and duration. */
  async open(): Promise<void> {
    const { video } = this;
    if (video.readyState >= video.HAVE_METADATA) return;
    if (!(await videoEvent(video, 'loadedmetadata', OPEN_MS))) throw new Error('timeout');
  }

  /** The element itself; after a miss it shows what it has. */
  async at(t: number): Promise<HTMLVideoElement> {
    const { video } = this;
    const wanted = clamp(t + SAME_FRAME, 0, Math.max(0, video.duration - 0.001));
    const there = Math.abs(video.currentTime - wanted) <= SAME_FRAME;
    if (!there || video.readyState < video.HAVE_CURRENT_DATA) {
      const patience = this.misses > MISSES_BEFORE ? SHORT_SEEK_MS : SEEK_MS;
      this.misses = (await seekVideo(video, wanted, patience)) ? 0 : this.misses + 1;
    }
    return video;
  }

  close(): void {
    releaseVideo(this.video);
  }
}
