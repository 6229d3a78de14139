/*
 * Arranges three photos in a grid or a row, puts tape on two of them and sets the words in the
 * remaining room. The page class picks a function that returns the photo places and the words'
 * box. Photos are painted before the tape, so the strips lie on top of them.
 */
import type { DesignLayout } from '../../../core';
import { mixHex } from '../kit/colours';
import { frameLayer, shapeLayer } from '../kit/layers';
import { begin, boxOf } from './begin';

/**
 * Left, top, width and height, in the order in which frameLayer takes them.
 */
type Place = readonly [x: number, y: number, w: number, h: number];

/** Three photos, held by two strips of tape. */
export const tapeCollage: DesignLayout = (...given) => {
  const { W, H, m, pad, cls, dark, bg, R, block } = begin(...given);
  const [, , { ac, ac2 }] = given;
  const gap = 0.025 * m;
  const { photos, words, al, f } = {
    sq() {
      const [w, h] = [0.55 * W, 0.6 * H];
      // What the large photo and the gap leave over becomes the side column. With W, H and m at
      // 1000 and pad at 60, side is 1000 - 120 - 550 - 25 = 305 and half is (600 - 25) / 2 =
      // 287.5.
      const [x, side, half] = [pad + w + gap, W - 2 * pad - w - gap, (h - gap) / 2];
      const y = pad + h + 0.05 * H;
      return {
        photos: [
          [pad, pad, w, h],
          [x, pad, side, half],
          [x, pad + half + gap, side, half],
        ] as Place[],
        words: boxOf(pad, y, W - 2 * pad, H - y - 0.7 * pad),
        ...{ al: 'left' as const, f: 'ktc' },
      };
    },
    tall() {
      const [high, low, w] = [0.34 * H, 0.22 * H, (W - 2 * pad - gap) / 2];
      const second = pad + high + gap;
      const y = second + low + 0.04 * H;
      return {
        photos: [
          [pad, pad, W - 2 * pad, high],
          [pad, second, w, low],
          [pad + w + gap, second, w, low],
        ] as Place[],
        words: boxOf(pad, y, W - 2 * pad, H - y - pad),
        ...{ al: 'center' as const, f: 'ktc' },
      };
    },
    wide() {
      const x = 0.44 * W;
      const w = 0.58 * (W - x - pad);
      const [side, half] = [W - x - pad - w - gap, (H - 2 * pad - gap) / 2];
      return {
        photos: [
          [x, pad, w, H - 2 * pad],
          [x + w + gap, pad, side, half],
          [x + w + gap, pad + half + gap, side, half],
        ] as Place[],
        words: boxOf(pad, pad, x - 2 * pad, H - 2 * pad),
        ...{ al: 'left' as const, f: 'ktsc' },
      };
    },
    ultra() {
      const x = 0.4 * W;
      const w = (W - x - pad - 2 * gap) / 3;
      return {
        photos: [0, 1, 2].map((i): Place => [x + i * (w + gap), 0.6 * pad, w, H - 1.2 * pad]),
        words: boxOf(pad, 0.6 * pad, x - 2 * pad, H - 1.2 * pad),
        ...{ al: 'left' as const, f: 'ktsc' },
      };
    },
  }[cls]();
  const colour = dark ? 'rgba(255,255,255,.55)' : mixHex(ac2 || ac, '#ffffff', 0.35);
  const [length, width] = [0.17 * m, 0.05 * m];
  // A fifth of the strip's width sits above the given y, before it is turned, so it crosses the
  // photo's top edge.
  const tape = (x: number, y: number, rot: number) =>
    shapeLayer('rect', [x, y - 0.2 * width, length, width], colour, { rot, opacity: 0.85 });
  // The order of the places matters: the first photo gets tape at its top left corner, the second
  // at its top right. About a third of each strip, 0.35 of its length, sticks out sideways.
  const [[x1, y1], [x2, y2, w2]] = photos as [Place, Place];
  const tf = R() < 0.4 ? (['Caveat', 700] as const) : undefined;
  return {
    bg,
    layers: [
      ...photos.map((place) => frameLayer(place, { radius: 3 })),
      tape(x1 - 0.35 * length, y1, -32),
      tape(x2 + w2 - 0.65 * length, y2, 30),
      ...block(words, { al, f, tf }).layers,
    ],
  };
};
