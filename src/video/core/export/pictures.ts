/** The exact pictures of an export's clips. */
import { waitMs } from '../../../shell';
import { isCardAway } from '../grade/gl-state';
import { openFrameSource } from '../media/frames/frame-source';
import { srcTime, visibleAt } from '../time';
import type { FrameImage, FrameSource, ItemId, TimelineClip, VideoDocument } from '../types';

/** Only visible clips hold decoders. */
export class Pictures {
  private readonly sources = new Map<ItemId, FrameSource | null>();

  constructor(
    private readonly project: VideoDocument,
    /** Masters read camera files in a way of their own. */
    private readonly open: typeof openFrameSource = openFrameSource,
  ) {}

  async at(t: number): Promise<Record<ItemId, FrameImage | null>> {
    const frames: Record<ItemId, FrameImage | null> = {};
    for (const [clip, local, source] of await this.visible(t)) {
      frames[clip.id] = (await source?.at(srcTime(clip, local))) ?? null;
    }
    return frames;
  }

  /** The only clip's frame, as it was filmed. */
  async frameAt(t: number): Promise<VideoFrame | null> {
    const [[clip, local, source] = []] = await this.visible(t);
    return (clip && local !== undefined && (await source?.frameAt?.(srcTime(clip, local)))) || null;
  }

  private async visible(t: number) {
    const visible = visibleAt(t, this.project);
    for (const [id, source] of this.sources) {
      if (visible.some(([clip]) => clip.id === id)) continue;
      source?.close();
      this.sources.delete(id);
    }
    const open: [TimelineClip, number, FrameSource | null][] = [];
    for (const [clip, local] of visible) {
      let source = this.sources.get(clip.id);
      if (source === undefined) {
        source = await this.open(clip, this.project);
        this.sources.set(clip.id, source);
      }
      open.push([clip, local, source]);
    }
    return open;
  }

  close(): void {
    for (const source of this.sources.values()) source?.close();
    this.sources.clear();
  }
}

const PATIENCE_MS = 20_000;

/** Sleep, or a crash of its driver, takes the graphics card away for a moment; then a picture is drawn again. */
export async function drawSurely(draw: () => void): Promise<void> {
  draw();
  for (const began = performance.now(); isCardAway(); draw()) {
    if (performance.now() - began > PATIENCE_MS) throw new Error('The graphics card no longer answers.');
    await waitMs(100);
  }
}
