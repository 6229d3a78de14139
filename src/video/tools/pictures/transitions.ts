/** More ways from one clip to the next. */
import { clamp } from '../../../shell';
import {
  type DrawOptions,
  drawIncoming,
  drawOutgoing,
  SCRATCH,
  type Surface,
  scratchCanvas,
  type Transition,
  type TransitionMoment,
} from '../../core';

type Draw = (moment: TransitionMoment) => void;

/** Strongest half-way. */
const swell = ({ p }: TransitionMoment) => Math.sin(p * Math.PI);
/**
 * Blurs, shifts and glows are measured by it, so they look alike at any picture size.
 */
const longSide = ({ width, height }: TransitionMoment) => Math.max(width, height);

/** Before the middle the old clip, then the new one. */
function drawOne(moment: TransitionMoment, options: DrawOptions = {}): void {
  if (moment.p < 0.5) drawOutgoing(moment, options);
  else drawIncoming(moment, options);
}

/** Numbers that look like chance but are the same for the same time, in the preview and in the file. */
function chance({ t }: TransitionMoment): (k: number) => number {
  // Time in steps of a sixtieth of a second: within one step the same k gives the same number, and
  // each k a number of its own.
  const frame = Math.floor(t * 60);
  return (k) => {
    const value = Math.sin((frame + k) * 12.9898) * 43758.5453;
    return value - Math.floor(value);
  };
}

/** The new clip shows inside a shape that grows. */
const reveal =
  (outline: (surface: Surface, moment: TransitionMoment) => void): Draw =>
  (moment) => {
    // The old clip fills the frame first; the new one covers it only inside the outline.
    drawOutgoing(moment);
    drawIncoming(moment, { clip: (surface) => within(surface, () => outline(surface, moment)) });
  };

/**
 * The outline only adds to the path; it is begun and made the clip here. The clip stays on the
 * surface until the state is restored by the caller.
 */
function within(surface: Surface, outline: () => void): void {
  surface.beginPath();
  outline();
  surface.clip();
}

/** A copy of the frame as it is drawn so far. */
function copyFrame({ surface, width, height }: TransitionMoment): OffscreenCanvas {
  const copy = scratchCanvas(SCRATCH.transition, width, height);
  const pen = copy.getContext('2d')!;
  // Wipes pixels and settings that an earlier use may have left.
  pen.reset();
  pen.drawImage(surface.canvas, 0, 0, width, height, 0, 0, width, height);
  return copy;
}

/** Everything on the frame itself, whatever transform the surface has. */
function onFrame({ surface }: TransitionMoment, draw: () => void): void {
  // Keeps blend mode, alpha and fill from reaching whatever is drawn next.
  surface.save();
  draw();
  surface.restore();
}

/**
 * Both clips move together, 1.1 apart: with e at 0.5 they stand at -0.55 and 0.55. The blur is
 * nothing at either end and strongest half-way, 67 pixels for a long side of 1920.
 */
const pan =
  (axis: 'dx' | 'dy'): Draw =>
  (moment) => {
    const blurPx = swell(moment) * longSide(moment) * 0.035;
    drawOutgoing(moment, { [axis]: -1.1 * moment.e, blurPx });
    drawIncoming(moment, { [axis]: 1.1 - 1.1 * moment.e, blurPx });
  };

/**
 * Both move the positive way, exactly 1 apart, so the new clip follows the old without a gap.
 */
const slide =
  (axis: 'dx' | 'dy'): Draw =>
  (moment) => {
    drawOutgoing(moment, { [axis]: moment.e });
    drawIncoming(moment, { [axis]: moment.e - 1 });
  };

function glitch(moment: TransitionMoment): void {
  drawOne(moment);
  const { surface, width, height } = moment;
  const s = swell(moment);
  if (s < 0.05) return;
  const g = chance(moment);
  // The bands are drawn onto the surface they come from. Without a copy, later bands would pick up
  // those already shifted.
  const copy = copyFrame(moment);
  // Between 8 and 17 bands.
  const bands = 8 + Math.floor(10 * g(1));
  for (let i = 0; i < bands; i++) {
    const y = g(3 * i) * height;
    // Cut off at the lower edge, so that no band reads beyond the copy. Half-way, a band moves
    // sideways by up to an eighth of the width.
    const band = Math.min((0.01 + 0.08 * g(5 * i)) * height, height - y);
    if (band > 0)
      surface.drawImage(copy, 0, y, width, band, (g(7 * i) - 0.5) * width * 0.25 * s, y, width, band);
  }
  // First a brightening ghost of the frame, slightly to the right, then a faint red over
  // everything. Both grow with s.
  onFrame(moment, () => {
    surface.globalCompositeOperation = 'screen';
    surface.globalAlpha = 0.5 * s;
    surface.drawImage(copy, 0.012 * longSide(moment) * s, 0, width, height);
    surface.globalCompositeOperation = 'multiply';
    surface.globalAlpha = 0.12 * s;
    surface.fillStyle = '#ff004c';
    surface.fillRect(0, 0, width, height);
  });
}

function pixelate(moment: TransitionMoment): void {
  drawOne(moment);
  const { surface, width, height } = moment;
  const s = swell(moment);
  if (s < 0.04) return;
  // Squares grow towards the middle: a frame of 1920 by 1080 has blocks of 71 pixels half-way, so
  // it shrinks to 27 by 15.
  const block = Math.max(1, Math.round(2 + (s * longSide(moment)) / 28));
  const [w, h] = [Math.max(1, Math.round(width / block)), Math.max(1, Math.round(height / block))];
  const small = scratchCanvas(SCRATCH.transition, w, h);
  const pen = small.getContext('2d')!;
  pen.reset();
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(surface.canvas, 0, 0, width, height, 0, 0, w, h);
  onFrame(moment, () => {
    // Shrinking was smooth, to mix the colours of a block; enlarging must not be, or the squares
    // would blur.
    surface.imageSmoothingEnabled = false;
    surface.drawImage(small, 0, 0, w, h, 0, 0, width, height);
  });
}

function burn(moment: TransitionMoment): void {
  drawOutgoing(moment);
  drawIncoming(moment, { alpha: moment.e });
  const { surface, width, height, p } = moment;
  const s = swell(moment);
  // The glow wanders from 0.2 to 0.8 of the width. Its strength follows s, so nothing of it
  // remains at either end.
  const [x, y] = [width * (0.2 + 0.6 * p), 0.4 * height];
  const glow = surface.createRadialGradient(x, y, 0, x, y, longSide(moment) * (0.3 + 0.6 * s));
  glow.addColorStop(0, `rgba(255,236,190,${0.95 * s})`);
  glow.addColorStop(0.35, `rgba(255,140,40,${0.8 * s})`);
  glow.addColorStop(0.7, `rgba(200,40,10,${0.45 * s})`);
  glow.addColorStop(1, 'rgba(0,0,0,0)');
  onFrame(moment, () => {
    surface.globalCompositeOperation = 'screen';
    surface.fillStyle = glow;
    surface.fillRect(0, 0, width, height);
  });
}

export const MORE_TRANSITIONS: readonly Transition[] = [
  {
    id: 'spin',
    label: 'Spin',
    draw(moment) {
      const { p, e } = moment;
      // Where e is 0.5 at the middle, both clips have a scale of 0.7 at the change, so the size
      // doesn't jump.
      if (p < 0.5) drawOutgoing(moment, { dr: 180 * e, ds: 1 - 0.6 * e, alpha: 1 - 0.6 * p });
      else drawIncoming(moment, { dr: -180 * (1 - e), ds: 0.4 + 0.6 * e });
    },
  },
  {
    id: 'zoomout',
    label: 'Zoom out',
    draw(moment) {
      // The new clip lies underneath here, and the old one shrinks and fades away on top of it.
      drawIncoming(moment, { ds: 1.25 - 0.25 * moment.e });
      drawOutgoing(moment, { ds: 1 - 0.45 * moment.e, alpha: 1 - moment.e });
    },
  },
  { id: 'whip', label: 'Whip pan', draw: pan('dx') },
  { id: 'whipup', label: 'Whip up', draw: pan('dy') },
  {
    id: 'flash',
    label: 'Flash',
    draw(moment) {
      const { surface, width, height, p } = moment;
      drawOne(moment, { ds: p < 0.5 ? 1 + 0.1 * p : 1.05 - 0.1 * (p - 0.5) });
      onFrame(moment, () => {
        // Full white at the middle hides the change of clips. It starts at p 0.1875 and is gone by
        // 0.8125.
        surface.globalAlpha = Math.max(0, 1 - 3.2 * Math.abs(p - 0.5));
        surface.fillStyle = '#fff';
        surface.fillRect(0, 0, width, height);
      });
    },
  },
  { id: 'glitch', label: 'Glitch', draw: glitch },
  { id: 'pixel', label: 'Pixelate', draw: pixelate },
  { id: 'burn', label: 'Film burn', draw: burn },
  {
    id: 'shake',
    label: 'Shake cut',
    draw(moment) {
      // Rises evenly from 0 to 1 at the middle and falls back, so shaking, zoom and blur all start
      // and end at rest.
      const k = moment.p < 0.5 ? 2 * moment.p : 2 * (1 - moment.p);
      // Each drawing trembles anew, like a hand.
      const tremble = () => (Math.random() - 0.5) * 0.06 * k;
      drawOne(moment, { dx: tremble(), dy: tremble(), ds: 1 + 0.06 * k, blurPx: k * longSide(moment) * 0.006 });
    },
  },
  { id: 'slideleft', label: 'Slide right', draw: slide('dx') },
  { id: 'slidedown', label: 'Slide down', draw: slide('dy') },
  {
    id: 'split',
    label: 'Split open',
    draw: reveal((surface, { width, height, e }) => surface.rect((width / 2) * (1 - e), 0, width * e, height)),
  },
  {
    id: 'doors',
    label: 'Doors',
    draw(moment) {
      const { width, height, e } = moment;
      // Each door is a strip of the old clip at one side, half the width at first and nothing at
      // the end. The picture on it stays in place.
      const door = (width / 2) * (1 - e);
      drawIncoming(moment);
      drawOutgoing(moment, {
        clip: (surface) =>
          within(surface, () => {
            surface.rect(0, 0, door, height);
            surface.rect(width - door, 0, door, height);
          }),
      });
    },
  },
  {
    id: 'bars',
    label: 'Blinds',
    draw: reveal((surface, { width, height, e }) => {
      const band = height / 8;
      // Each blind opens a little after the one above. The first is open at e 0.625; the last
      // starts at about 0.33 and is open at 0.95, before the end.
      for (let i = 0; i < 8; i++) surface.rect(0, i * band, width, band * clamp(1.6 * e - 0.075 * i, 0, 1));
    }),
  },
  {
    id: 'clock',
    label: 'Clock wipe',
    draw: reveal((surface, moment) => {
      const [x, y] = [moment.width / 2, moment.height / 2];
      surface.moveTo(x, y);
      // Starts at twelve o'clock. The long side as radius is more than half the diagonal, so the
      // hand sweeps the corners too.
      surface.arc(x, y, longSide(moment), -Math.PI / 2, -Math.PI / 2 + 2 * Math.PI * moment.e);
      surface.closePath();
    }),
  },
  {
    id: 'diamond',
    label: 'Diamond',
    draw: reveal((surface, { width, height, e }) => {
      // The corners are covered once k reaches half of width plus height, so the new clip fills
      // the frame from e 0.5 on.
      const [x, y, k] = [width / 2, height / 2, (width + height) * e];
      surface.moveTo(x, y - k);
      surface.lineTo(x + k, y);
      surface.lineTo(x, y + k);
      surface.lineTo(x - k, y);
      surface.closePath();
    }),
  },
  {
    id: 'heart',
    label: 'Heart',
    draw: reveal((surface, moment) => {
      const long = longSide(moment);
      // In the end it rises and grows faster: until then, the old clip shows in its notch.
      const last = moment.e ** 4;
      const k = long * (1.6 * moment.e + 1.1 * last);
      const [x, y] = [moment.width / 2, moment.height / 2 - 0.15 * k - 0.92 * long * last];
      // The notch of the heart. At e 1, k is 2.7 long sides and the notch lies 0.515 of one above
      // the middle, outside even a square frame.
      surface.moveTo(x, y + 0.3 * k);
      surface.bezierCurveTo(x, y, x - 0.5 * k, y, x - 0.5 * k, y + 0.3 * k);
      surface.bezierCurveTo(x - 0.5 * k, y + 0.6 * k, x, y + 0.75 * k, x, y + k);
      surface.bezierCurveTo(x, y + 0.75 * k, x + 0.5 * k, y + 0.6 * k, x + 0.5 * k, y + 0.3 * k);
      surface.bezierCurveTo(x + 0.5 * k, y, x, y, x, y + 0.3 * k);
    }),
  },
  {
    id: 'rotate',
    label: 'Roll',
    draw(moment) {
      // The clips stay 1.2 apart and 25 apart in tilt, so they seem to roll by as one piece.
      drawOutgoing(moment, { dr: -25 * moment.e, dx: -1.2 * moment.e });
      drawIncoming(moment, { dr: 25 * (1 - moment.e), dx: 1.2 * (1 - moment.e) });
    },
  },
];
