/** Stickers: emoji and icons as pictures that move. */
import { type IconId, iconName, iconPicture } from '../../../library';
import { showToast, withBusy } from '../../../shell';
import { edit, importMedia, type Keyframe, type Keyframes, VX, vAddMedia, vFind, vSelect } from '../../core';

/**
 * Key and label, in the order of the buttons. A key added here also needs a case in
 * motionPresetKeys, or its sticker stands still.
 */
export const STICKER_MOTIONS = [
  ['none', 'Still'],
  ['pop', 'Pop in'],
  ['bounce', 'Bounce'],
  ['wiggle', 'Wiggle'],
  ['pulse', 'Pulse'],
  ['float', 'Float'],
  ['spin', 'Spin'],
  ['swing', 'Swing'],
] as const;
export type StickerMotion = (typeof STICKER_MOTIONS)[number][0];

const SIDE = 512;
const SECONDS = 3;
/** Of the frame. */
const SIZE = 0.22;

/**
 * Keys that alternate from the even value, one per step. Three seconds in steps of 0.3 give 11
 * keys; half a second in steps of 1 still gives two, the last pulled back to 0.5. The tiny
 * addition saves the last key when the division comes out a hair too low.
 */
function again(length: number, step: number, odd: number, even: number): Keyframe[] {
  const count = Math.max(2, Math.floor(length / step + 1e-9) + 1);
  return Array.from({ length: count }, (_, s) => ({
    t: Math.min(length, s * step),
    v: s % 2 === 1 ? odd : even,
    e: 'smooth',
  }));
}

/** The keyframes of a motion over so many seconds. Those of its size are factors. */
export function motionPresetKeys(motion: string, length: number): Keyframes {
  switch (motion) {
    // A short clip spends at most a third of its time growing: 0.6 seconds give 0.2.
    case 'pop':
      return {
        scale: [
          { t: 0, v: 0, e: 'back' },
          { t: Math.min(0.35, length / 3), v: 1, e: 'smooth' },
        ],
      };
    case 'bounce':
      return { y: again(length, 0.3, -0.06, 0) };
    case 'wiggle':
      return { rot: again(length, 0.15, 12, -12) };
    case 'pulse':
      return { scale: again(length, 0.4, 1.15, 1) };
    case 'float':
      return { y: again(length, 1, -0.03, 0.03) };
    case 'spin':
      // Whole turns only, of about two seconds each, so it ends upright.
      return {
        rot: [
          { t: 0, v: 0, e: 'linear' },
          { t: length, v: 360 * Math.max(1, Math.round(length / 2)), e: 'linear' },
        ],
      };
    case 'swing':
      return { rot: again(length, 0.6, 18, -18) };
    default:
      return {};
  }
}

/**
 * The picture is fetched before the project is touched, so a failed download leaves only the
 * message.
 */
export async function importStickerIcon(id: IconId, motion: string): Promise<void> {
  try {
    const media = await withBusy(
      'Adding the sticker',
      async () => importMedia(await iconPicture(id, `Sticker ${iconName(id)}`, SIDE)),
      {
        after: 300,
      },
    );
    edit(() => {
      media.name = `Sticker · ${iconName(id)}`;
      VX.media.set(media.id, media);
      const ref = vAddMedia(media, 'ovl');
      const sticker = vFind(ref) as (typeof VX.ovl)[number];
      // Size keys are factors of 1, while the sticker rests at SIZE. They are multiplied below, so
      // a pulse of 1.15 becomes 0.253; the other keys go in as they are.
      const { scale, ...others } = motionPresetKeys(motion, SECONDS);
      Object.assign(sticker, { in: 0, out: SECONDS, fit: 'fit', motion });
      Object.assign(sticker.xf, { x: 0, y: 0, scale: SIZE });
      sticker.kf = {
        ...sticker.kf,
        ...others,
        ...(scale && { scale: scale.map((key) => ({ ...key, v: key.v * SIZE })) }),
      };
      vSelect(ref);
    });
  } catch {
    showToast("Couldn't add that sticker. Check your connection.", 'warn');
  }
}
