/** Pictures between two others, by bending both along the movement. */
import { jobWorker } from '../../../shell';
import type { FrameImage } from '../../core';
import { greySurface } from '../tracking/grey-pictures';
import type { Grey } from '../tracking/search';
import { CardCanvas, type CardPicture } from './card-canvas';
import type { FlowField } from './flow';
import type { MotionJobs } from './worker';

/** Makes pictures between the two that it was given last. */
export interface InBetween {
  /** Shows what was drawn last. */
  readonly canvas: OffscreenCanvas;
  /** Takes the next one; the first is both. */
  next(picture: FrameImage): Promise<void>;
  /** From 0, which is the former one, to 1, which is the latter. */
  draw(part: number): Promise<void>;
  close(): void;
}

/** The longer side of the pictures in which movement is looked for. */
const GREY_SIDE = 320;

const worker = jobWorker<MotionJobs>(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
);

interface Shown extends CardPicture {
  readonly content: OffscreenCanvas;
  readonly pen: OffscreenCanvasRenderingContext2D;
  grey: Grey | null;
}

function emptyPicture(width: number, height: number): Shown {
  const content = new OffscreenCanvas(width, height);
  const pen = content.getContext('2d', { alpha: false })!;
  pen.imageSmoothingQuality = 'high';
  return { content, pen, grey: null, version: 0 };
}

/**
 * Marks a pair whose movement hasn't been looked for. It is compared by identity, so a found field
 * without any movement still counts as found.
 */
const STILL: FlowField = { flow: new Float32Array(2), gw: 1, gh: 1, BS: 8 };

export function bentPictures(width: number, height: number, signal: AbortSignal): InBetween {
  const card = new CardCanvas(width, height);
  const scale = GREY_SIDE / Math.max(width, height);
  // The longer side becomes 320 and the other follows, but no less than 36: 1920×1080 gives
  // 320×180, while 3840×240 gives 320×36 instead of 320×20.
  const [across, down] = [width, height].map((side) => Math.max(36, Math.round(side * scale))) as [
    number,
    number,
  ];
  const { pen, grey } = greySurface(across, down);
  let before = emptyPicture(width, height);
  let now = emptyPicture(width, height);
  const movement = { content: STILL, version: 0 };
  let isFirst = true;

  const greyOf = (picture: Shown) => {
    // Kept until take() paints over the picture. After a swap the former picture still has its
    // grey one, so a run of pairs needs one new grey picture for each.
    if (!picture.grey) {
      pen.drawImage(picture.content, 0, 0, across, down);
      picture.grey = grey();
    }
    return picture.grey;
  };
  const show = (content: FlowField) => {
    // The version rises only with another field, so drawing several parts of one pair leaves it as
    // it is.
    if (movement.content !== content) Object.assign(movement, { content, version: movement.version + 1 });
  };
  const take = (picture: Shown, { img }: FrameImage) => {
    picture.pen.drawImage(img, 0, 0, width, height);
    picture.version++;
    picture.grey = null;
  };

  return {
    canvas: card.canvas,
    async next(picture) {
      [before, now] = [now, before];
      take(now, picture);
      // Without this the former picture would be blank until a second one came.
      if (isFirst) take(before, picture);
      isFirst = false;
      // The field belonged to the pair before. Left in place, it would bend the new pictures along
      // an old movement.
      show(STILL);
    },
    async draw(part) {
      // The ends need no movement, so a pair of which only 0 or 1 is drawn never costs a search.
      // The first part in between pays for it, and later ones reuse the field.
      if (part > 0 && part < 1 && movement.content === STILL) {
        show(await worker.run('flow', { before: greyOf(before), now: greyOf(now) }, { signal }));
      }
      const { gw, gh, BS } = movement.content;
      const size = [across, down] as const;
      // Blocks at the edge may reach past the picture: 320×180 in blocks of 8 makes 40×23 of them,
      // which cover 320×184. So the card gets both sizes.
      const blocks = movement.content === STILL ? size : ([gw * BS, gh * BS] as const);
      await card.draw('between', [before, now, movement], { part, size, blocks });
    },
    close: () => card.close(),
  };
}
