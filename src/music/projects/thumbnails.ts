/** The small pictures on the cards of projects. Each is empty when there is nothing to draw. */
import type { Channels } from '../../audio/dsp';

const WIDTH = 240;
const HEIGHT = 90;
const QUALITY = 0.7;
const GROUND = '#151a20';
const BRASS = '#e3c58c';
const PALETTE = [BRASS, '#5ec8ff', '#9b8cff', '#46c26f', '#f08a3c'] as const;
/** Of the samples under one column, so many are looked at. */
const LOOKS = 200;

/**
 * Wraps around after the last colour: index 5 gets the brass of index 0 again.
 */
const colour = (index: number) => PALETTE[index % PALETTE.length]!;

/** A JPEG picture as a text. */
function pjThumbCanvas(paint: (surface: CanvasRenderingContext2D) => void): string {
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const surface = canvas.getContext('2d');
  if (!surface) return '';
  // JPEG has no transparency, so the ground is painted first; the translucent colours of the mix
  // and beat pictures blend with it too.
  surface.fillStyle = GROUND;
  surface.fillRect(0, 0, WIDTH, HEIGHT);
  paint(surface);
  try {
    return canvas.toDataURL('image/jpeg', QUALITY);
  } catch {
    return '';
  }
}

/**
 * Draws the first channel only; one bar per pixel column shows the loudest sample found there.
 */
export function pjThumbClip([samples]: Channels): string {
  if (!samples?.length) return '';
  return pjThumbCanvas((surface) => {
    surface.fillStyle = BRASS;
    for (let x = 0; x < WIDTH; x++) {
      const from = Math.floor((x * samples.length) / WIDTH);
      // A column ends where the next begins, so none of the samples falls between two. With 480000
      // samples a column spans 2000, and a step of 10 looks at 200 of them.
      const to = Math.floor(((x + 1) * samples.length) / WIDTH);
      const step = Math.max(1, Math.floor((to - from) / LOOKS));
      let peak = 0;
      for (let i = from; i < to; i += step) peak = Math.max(peak, Math.abs(samples[i]!));
      const half = Math.max(1, Math.min(1, peak) * HEIGHT * 0.44);
      surface.fillRect(x, HEIGHT / 2 - half, 1, 2 * half);
    }
  });
}

/** A track as it lies on the timeline, in samples. */
interface Bar {
  offset: number;
  in: number;
  out: number;
  mute: boolean;
  color?: string;
}

export function pjThumbMix(tracks: readonly Bar[]): string {
  if (tracks.length === 0) return '';
  return pjThumbCanvas((surface) => {
    const length = Math.max(1, ...tracks.map((track) => track.offset + track.out - track.in));
    // Up to four tracks get 18 px each; more share 80 px, so five get 16 and the last ends above
    // the lower edge.
    const row = Math.min(18, 80 / tracks.length);
    for (const [i, track] of tracks.entries()) {
      surface.globalAlpha = track.mute ? 0.3 : 0.85;
      surface.fillStyle = track.color ?? colour(i);
      // Very short tracks stay visible at 3 px. The height below has a floor as well: with 40
      // tracks a row is 2 px, and 2 - 3 would be negative.
      const width = Math.max(3, ((track.out - track.in) / length) * WIDTH);
      surface.fillRect((track.offset / length) * WIDTH, 5 + i * row, width, Math.max(1, row - 3));
    }
  });
}

/** For each sound, what its steps do: 0 for nothing, 2 for an accent. */
export function pjThumbBeat(grid: Readonly<Record<string, readonly number[]>>): string {
  const rows = Object.values(grid);
  if (rows.length === 0) return '';
  return pjThumbCanvas((surface) => {
    const [width, height] = [WIDTH / 16, HEIGHT / rows.length];
    for (const [y, row] of rows.entries()) {
      for (let x = 0; x < 16; x++) {
        // Rows shorter than 16 steps count as silent from their end on.
        const hit = row[x] ?? 0;
        // The first step of each group of four is a little brighter.
        const rest = `rgba(255,255,255,${x % 4 === 0 ? 0.08 : 0.04})`;
        surface.fillStyle = hit === 2 ? BRASS : hit ? 'rgba(227,197,140,.55)' : rest;
        surface.fillRect(x * width + 1, y * height + 1, width - 2, height - 2);
      }
    }
  });
}

interface Note {
  /** Pitch, first step and length. */
  p: number;
  s: number;
  l: number;
}

export function pjThumbSong(parts: readonly { notes: readonly Note[] }[], bars: number): string {
  const pitches = parts.flatMap(({ notes }) => notes.map(({ p }) => p));
  if (pitches.length === 0) return '';
  return pjThumbCanvas((surface) => {
    // Reduced pairwise, since spreading a very long list of notes into Math.min can exceed the
    // limit on arguments. The margin of 2 on both sides also keeps the range above zero when there
    // is just one pitch.
    const low = pitches.reduce((a, b) => Math.min(a, b)) - 2;
    const high = pitches.reduce((a, b) => Math.max(a, b)) + 2;
    // A bar has 16 steps: four bars make 64, each 3.75 px wide.
    const [step, row] = [WIDTH / (bars * 16), HEIGHT / (high - low)];
    for (const [i, { notes }] of parts.entries()) {
      surface.fillStyle = colour(i);
      for (const { p, s, l } of notes) {
        // Canvas rows count downwards, so pitch is taken from the top: a lone pitch 60 gives high
        // 62 and rows of 22.5 px, and lies at 45.
        surface.fillRect(s * step, (high - p) * row, Math.max(2, l * step - 1), Math.max(2, row - 1));
      }
    }
  });
}
