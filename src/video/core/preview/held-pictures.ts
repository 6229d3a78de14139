/**
 * Where a file is damaged, its player gives up and shows nothing. The clip's pictures then come from where exports get
 * theirs: the last good one stays until there is another.
 */
import { openFrameSource } from '../media/frames/frame-source';
import { redrawSoon } from '../playhead';
import type { FrameImage, FrameSource, ItemId, TimelineClip } from '../types';

class HeldPicture {
  image: FrameImage | null = null;
  private readonly source: Promise<FrameSource | null>;
  /** Source seconds of the picture, and of the one that is to follow. */
  private shown = Number.NaN;
  private wanted = Number.NaN;
  private isClosed = false;
  private isBusy = false;

  constructor(clip: TimelineClip) {
    this.source = openFrameSource(clip).catch(() => null);
  }

  get isComing(): boolean {
    return this.isBusy;
  }

  goTo(t: number): void {
    this.wanted = t;
    if (!this.isBusy && t !== this.shown) void this.load();
  }

  private async load(): Promise<void> {
    this.isBusy = true;
    const source = await this.source;
    while (!this.isClosed && this.shown !== this.wanted) {
      const t = this.wanted;
      const frame = await source?.at(t).catch(() => null);
      if (frame && !this.isClosed) this.image = copied(frame);
      this.shown = t;
    }
    this.isBusy = false;
    if (!this.isClosed) redrawSoon();
  }

  close(): void {
    this.isClosed = true;
    void this.source.then((source) => source?.close());
  }
}

/** The source closes its own picture as soon as it is asked for the next. */
function copied({ img, iw, ih, rot }: FrameImage): FrameImage {
  const canvas = new OffscreenCanvas(iw, ih);
  canvas.getContext('2d')!.drawImage(img, 0, 0, iw, ih);
  return { img: canvas, iw, ih, rot };
}

const held = new Map<ItemId, HeldPicture>();

/** What stands in for a player that has failed, or for the one that takes its place until it shows something. */
export function heldPicture(clip: TimelineClip, sourceTime: number, hasFailed: boolean): FrameImage | null {
  let picture = held.get(clip.id);
  if (!picture && hasFailed) {
    picture = new HeldPicture(clip);
    held.set(clip.id, picture);
  }
  if (hasFailed) picture?.goTo(sourceTime);
  return picture?.image ?? null;
}

export const isHeldPictureComing = (id: ItemId): boolean => held.get(id)?.isComing ?? false;

/** A player has just failed, and there is nothing yet to take its place. */
export const isPictureMissing = (): boolean =>
  [...held.values()].some(({ image, isComing }) => !image && isComing);

/** Lets go of all but these clips' pictures. */
export function keepHeldPictures(ids: ReadonlySet<ItemId>): void {
  for (const [id, picture] of held) {
    if (ids.has(id)) continue;
    picture.close();
    held.delete(id);
  }
}
