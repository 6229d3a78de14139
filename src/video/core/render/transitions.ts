/** How one main-track clip gives way to the next. */
import type { Row } from '../../../shell';
import { type DrawOptions, drawClip, type Surface } from '../operations';
import type { ClipAtTime } from '../time';
import type { Frames, VideoDocument } from '../types';

/** One moment of a transition. */
export interface TransitionMoment {
  surface: Surface;
  width: number;
  height: number;
  /** Timeline seconds. */
  t: number;
  /** The outgoing and the incoming clip. */
  a: ClipAtTime;
  b: ClipAtTime;
  /** Progress, 0 to 1, and the same eased at both ends. */
  p: number;
  e: number;
  /**
   * Looked up by the clip's id when a side is drawn.
   */
  frames: Frames;
  project: VideoDocument;
}

export interface Transition extends Row {
  readonly label: string;
  /** Draws both clips with `drawClip`; a kind that can't draw itself is a crossfade. */
  draw?(moment: TransitionMoment): void;
}

type Draw = (moment: TransitionMoment) => void;

const drawSide =
  (side: 'a' | 'b') =>
  (moment: TransitionMoment, options: DrawOptions = {}): void => {
    const { surface, width, height, frames, project } = moment;
    const { c, local } = moment[side];
    // The two flags come after the options, so no transition can override them.
    const framed = { ...options, isV1: true, isFramed: true };
    drawClip(surface, width, height, c, local, frames[c.id], framed, project);
  };
export const drawOutgoing = drawSide('a');
export const drawIncoming = drawSide('b');

/**
 * The outgoing clip stays opaque underneath. If both were faded, at p = 0.5 they would cover only
 * 75% and the background would show through.
 */
export const crossfade: Draw = (moment) => {
  drawOutgoing(moment);
  drawIncoming(moment, { alpha: moment.p });
};

/** Half-way the frame has this colour alone. */
const dip =
  (colour: string): Draw =>
  (moment) => {
    const { surface, width, height, p } = moment;
    if (p < 0.5) drawOutgoing(moment);
    else drawIncoming(moment);
    surface.save();
    // At p = 0.25 the colour covers half; at 0.5 it covers everything, which hides the change from
    // one clip to the other.
    surface.globalAlpha = p < 0.5 ? 2 * p : 2 * (1 - p);
    surface.fillStyle = colour;
    surface.fillRect(0, 0, width, height);
    surface.restore();
  };

/** The widest blur, as a part of the frame's longer side. */
const BLUR = 0.02;

export const TRANSITION_ROWS: Transition[] = [
  { id: 'none', label: 'None' },
  { id: 'cross', label: 'Crossfade', draw: crossfade },
  { id: 'black', label: 'Dip to black', draw: dip('#000') },
  { id: 'white', label: 'Dip to white', draw: dip('#fff') },
  {
    id: 'slide',
    label: 'Slide',
    draw(moment) {
      // The shifts stay 1 apart: at e = 0.25 they are -0.25 and 0.75, so the clips move together.
      drawOutgoing(moment, { dx: -moment.e });
      drawIncoming(moment, { dx: 1 - moment.e });
    },
  },
  {
    id: 'push',
    label: 'Push up',
    draw(moment) {
      drawOutgoing(moment, { dy: -moment.e });
      drawIncoming(moment, { dy: 1 - moment.e });
    },
  },
  {
    id: 'wipe',
    label: 'Wipe',
    draw(moment) {
      drawOutgoing(moment);
      drawIncoming(moment, {
        clip(surface) {
          // Clipping uses the current path, so an earlier one must be dropped first. In a frame
          // 1920 wide, e = 0.25 uncovers the left 480 pixels.
          surface.beginPath();
          surface.rect(0, 0, moment.width * moment.e, moment.height);
          surface.clip();
        },
      });
    },
  },
  {
    id: 'zoom',
    label: 'Zoom',
    draw(moment) {
      // The incoming clip is drawn first here, because the outgoing one lies on top and fades away
      // while it grows to 1.35.
      drawIncoming(moment, { ds: 1.2 - 0.2 * moment.e });
      drawOutgoing(moment, { ds: 1 + 0.35 * moment.e, alpha: 1 - moment.e });
    },
  },
  {
    id: 'blur',
    label: 'Blur',
    draw(moment) {
      // For 1920 by 1080 this is 38.4 pixels; at e = 0.5 both clips are blurred by 19.2.
      const widest = Math.max(moment.width, moment.height) * BLUR;
      drawOutgoing(moment, { blurPx: moment.e * widest });
      drawIncoming(moment, { alpha: moment.p, blurPx: (1 - moment.e) * widest });
    },
  },
  {
    id: 'circle',
    label: 'Circle',
    draw(moment) {
      drawOutgoing(moment);
      drawIncoming(moment, {
        clip(surface) {
          const { width, height, e } = moment;
          surface.beginPath();
          // The radius ends at half the diagonal, so that at e = 1 the circle reaches the corners;
          // half the width would leave them uncovered.
          surface.arc(width / 2, height / 2, (e * Math.hypot(width, height)) / 2, 0, 2 * Math.PI);
          surface.clip();
        },
      });
    },
  },
];
