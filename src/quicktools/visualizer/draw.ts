/** One picture of a visualizer video. */
import { clamp } from '../../shell';
import type { VisualizerSettings } from './settings';
import type { SpectrumFrame } from './spectrum';

export type Surface = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Of the width, what stays free at each side. */
export const EDGE = 0.08;
export const WIDE = 1 - 2 * EDGE;

/**
 * A square counts as wide, and so does anything up to a tenth higher than wide: 1080 × 1350 is
 * tall, as 1350 is more than 1188.
 */
export const isTall = (W: number, H: number) => H > 1.1 * W;

/** What stays the same in a whole video. Threads get it, too. */
export interface Scene extends Pick<VisualizerSettings, 'style' | 'color' | 'bar'> {
  background: ImageBitmap;
  /** Square, and as large as it is shown at most. */
  cover: ImageBitmap | null;
  /** Length of the song in seconds. */
  length: number;
}

interface Picture extends Scene {
  surface: Surface;
  W: number;
  H: number;
  /** The shorter side, which all sizes go by. */
  r: number;
  tall: boolean;
  frame: SpectrumFrame;
  t: number;
  /** The cover grows with the bass. */
  pulse: number;
}

const hue = (degrees: number) => `hsl(${Math.round(degrees) % 360},90%,62%)`;

/**
 * Only the blur is taken back. The shadow colour stays, but without blur or offset no shadow is
 * drawn.
 */
function withGlow({ surface, color, r }: Picture, draw: () => void): void {
  surface.shadowColor = color === 'rainbow' ? 'rgba(255,255,255,.35)' : color;
  surface.shadowBlur = 0.02 * r;
  draw();
  surface.shadowBlur = 0;
}

interface Bars {
  count: number;
  /** Adds one to the path. */
  outline(i: number): void;
  /** Which of the spectrum's bars it shows, for its colour. */
  barAt?(i: number): number;
  paint: 'fill' | 'stroke';
  glows: boolean;
}

/** The shadow costs the most, so all have one together. One by one the bars are drawn sooner than as one path. */
function drawAll(picture: Picture, { barAt = (i) => i, count, glows, outline, paint }: Bars): void {
  const { W, color, frame, surface, t } = picture;
  if (glows) {
    // The bars lie beside the frame here: only their shadow is seen.
    surface.save();
    // Shadow offsets ignore the translation. In a frame 1920 wide, a bar meant for x = 100 is
    // painted at −1820, out of sight, and its shadow falls at 100.
    surface.translate(-W, 0);
    surface.shadowOffsetX = W;
    surface.fillStyle = surface.strokeStyle = '#fff';
    surface.beginPath();
    for (let i = 0; i < count; i++) outline(i);
    withGlow(picture, () => surface[paint]());
    surface.restore();
  }
  for (let i = 0; i < count; i++) {
    // The bars span 300 degrees, so the last doesn't come back to the first one's red. The colours
    // drift by 20 degrees a second, once round in 18 seconds.
    const own = color === 'rainbow' ? hue((barAt(i) / frame.bars.length) * 300 + 20 * t) : color;
    surface.fillStyle = surface.strokeStyle = own;
    surface.beginPath();
    outline(i);
    surface[paint]();
  }
}

/**
 * x and y are the centre, and radius is half the side where the cover is square.
 */
function drawCover(picture: Picture, x: number, y: number, radius: number, round: boolean): void {
  const { cover, r, surface } = picture;
  if (!cover) return;
  surface.save();
  surface.beginPath();
  if (round) surface.arc(x, y, radius, 0, 2 * Math.PI);
  else surface.roundRect(x - radius, y - radius, 2 * radius, 2 * radius, 0.08 * radius);
  // The black shape is there to cast the shadow. It has to be filled before the clip, which would
  // cut off everything outside the cover, and the blur is off again before the picture is drawn.
  surface.fillStyle = '#000';
  surface.shadowColor = 'rgba(0,0,0,.6)';
  surface.shadowBlur = 0.04 * r;
  surface.fill();
  surface.shadowBlur = 0;
  surface.clip();
  surface.drawImage(cover, x - radius, y - radius, 2 * radius, 2 * radius);
  surface.restore();
}

function drawCircle(picture: Picture): void {
  const { H, W, cover, frame, pulse, r, surface, t, tall } = picture;
  const { bars } = frame;
  const [x, y] = [W / 2, (tall ? 0.42 : 0.46) * H];
  const radius = 0.2 * r * pulse;
  if (cover) drawCover(picture, x, y, 0.92 * radius, true);
  else {
    surface.fillStyle = 'rgba(255,255,255,.05)';
    surface.beginPath();
    surface.arc(x, y, 0.9 * radius, 0, 2 * Math.PI);
    surface.fill();
  }
  const count = 2 * bars.length;
  // Up one side and down the other.
  const barAt = (spoke: number) => (spoke < bars.length ? spoke : count - 1 - spoke);
  // A quarter turn back puts spoke 0 at the top; from there the ring turns slowly clockwise.
  const turned = 0.05 * t - Math.PI / 2;
  const outline = (spoke: number) => {
    const angle = (spoke / count) * 2 * Math.PI + turned;
    // The extra 0.08 of the radius keeps a short spoke where a bar is silent.
    const end = radius + 0.08 * radius + bars[barAt(spoke)]! * 0.2 * r;
    surface.moveTo(x + radius * Math.cos(angle), y + radius * Math.sin(angle));
    surface.lineTo(x + end * Math.cos(angle), y + end * Math.sin(angle));
  };
  surface.lineCap = 'round';
  surface.lineWidth = Math.max(2, 0.006 * r);
  drawAll(picture, { count, outline, barAt, paint: 'stroke', glows: true });
}

function drawWave(picture: Picture): void {
  const { H, W, color, cover, frame, pulse, r, surface, t, tall } = picture;
  const { bass, wave } = frame;
  drawCover(picture, W / 2, (tall ? 0.26 : 0.3) * H, 0.14 * r * pulse, false);
  const middle = (cover ? 0.62 : 0.5) * H;
  // Even without bass the wave has 0.6 of its height.
  const height = (tall ? 0.18 : 0.28) * H * (0.6 + bass);
  const line = (scale: number) => {
    surface.beginPath();
    for (const [i, sample] of wave.entries()) {
      // Samples run from 0.08 to 0.92 of the width. On an empty path the first lineTo only sets
      // the starting point. The division needs at least two samples.
      surface.lineTo((EDGE + (WIDE * i) / (wave.length - 1)) * W, middle + sample * scale);
    }
    surface.stroke();
  };
  surface.lineWidth = Math.max(2, 0.006 * r);
  surface.lineJoin = 'round';
  if (color === 'rainbow') {
    const gradient = surface.createLinearGradient(EDGE * W, 0, (1 - EDGE) * W, 0);
    // Seven stops, 50 degrees apart, make the same 300 degrees and the same drift as the bars
    // have.
    for (let stop = 0; stop < 7; stop++) gradient.addColorStop(stop / 6, hue(50 * stop + 20 * t));
    surface.strokeStyle = gradient;
  } else surface.strokeStyle = color;
  // The second line is the same wave upside down, at about a third of the height and in faint
  // white. Its colour is set between the two strokes, so the order counts.
  withGlow(picture, () => {
    line(height);
    surface.strokeStyle = 'rgba(255,255,255,.25)';
    line(-0.35 * height);
  });
}

function drawBars(picture: Picture, mirrored: boolean): void {
  const { H, W, frame, pulse, r, surface, tall } = picture;
  const { bars } = frame;
  drawCover(picture, W / 2, (tall ? 0.32 : 0.3) * H, (tall ? 0.18 : 0.16) * r * pulse, false);
  const [low, high] = mirrored ? [0.6, 0.62] : [0.66, 0.72];
  const baseline = (tall ? low : high) * H;
  // Mirrored bars reach this far both up and down from the baseline, hence the smaller share.
  const full = (mirrored ? 0.17 : tall ? 0.22 : 0.36) * H;
  // Bars fill 0.64 of their slot, with 0.18 free on either side. 64 bars in a width of 1920 have
  // slots of 25.2 and are about 16 wide.
  const slot = (WIDE * W) / bars.length;
  const width = 0.64 * slot;
  const all = (glows: boolean, place: (height: number) => readonly [top: number, height: number]) => {
    const outline = (i: number) => {
      // A silent bar stays visible as a thin mark.
      const [top, height] = place(Math.max(0.004 * r, bars[i]! * full));
      const corner = Math.min(width, height) / 2;
      surface.roundRect(EDGE * W + (i + 0.18) * slot, top, width, height, corner);
    };
    drawAll(picture, { count: bars.length, outline, paint: 'fill', glows });
  };
  all(true, (height) => [baseline - height, mirrored ? 2 * height : height]);
  if (mirrored) return;
  // The reflection: half as high, just below the baseline, and without the costly glow. The alpha
  // must go back to 1, or the words and the progress line would be faint as well.
  surface.globalAlpha = 0.18;
  all(false, (height) => [baseline + 0.006 * r, height / 2]);
  surface.globalAlpha = 1;
}

function drawProgress({ H, W, length, r, color, surface, t }: Picture): void {
  const [left, right, y] = [EDGE * W, (1 - EDGE) * W, H - 0.05 * r];
  const thick = Math.max(2, 0.004 * r);
  surface.fillStyle = 'rgba(255,255,255,.18)';
  surface.fillRect(left, y, right - left, thick);
  surface.fillStyle = color === 'rainbow' ? '#fff' : color;
  // Clamped, so that a time beyond the song's end doesn't push the line past its track.
  surface.fillRect(left, y, (right - left) * clamp(t / length, 0, 1), thick);
}

export interface Moment {
  frame: SpectrumFrame;
  /** Seconds. */
  t: number;
  /** The title and the times: threads don't have the page's fonts. They reach down to the frame's end. */
  words: ImageBitmap;
}

/**
 * Paints back to front. The background fills the frame and so wipes the one before; words and
 * progress line come last, over bars and cover. Sizes are taken from the canvas, so it must be as
 * large as the one the scene and words were made for.
 */
export function drawVisualizerFrame(surface: Surface, scene: Scene, { frame, t, words }: Moment): void {
  const { width: W, height: H } = surface.canvas;
  const r = Math.min(W, H);
  // At a bass of 1 the cover is 6 percent larger.
  const pulse = 1 + 0.06 * frame.bass;
  const picture: Picture = { ...scene, surface, W, H, r, tall: isTall(W, H), frame, t, pulse };
  surface.drawImage(scene.background, 0, 0, W, H);
  if (scene.style === 'circle') drawCircle(picture);
  else if (scene.style === 'wave') drawWave(picture);
  else drawBars(picture, scene.style === 'mirror');
  // Drawn at its own size and set on the lower edge: words 300 high start at 780 in a frame of
  // 1080.
  surface.drawImage(words, 0, H - words.height);
  if (scene.bar) drawProgress(picture);
}
