/** The song as a wave, with its beats, and the part that is practised. */
import type { Channels } from '../../audio/dsp';
import { fill, fitCanvas, surfaceOf, uprightLine } from '../../audio/editor';
import { byId, capturePointer, clamp, holdKeys, THEME } from '../../shell';
import { partBetween } from './beats';
import { drawSong } from './operations';
import { playAnew, seekSong, songPosition } from './player';
import { SG, songLength } from './state';

/**
 * The number of columns is fixed and doesn't follow the canvas, so one measurement serves any
 * width.
 */
const COLUMNS = 1600;
/**
 * A pointer that strays no further than this from where it went down still counts as a press.
 */
const DRAG_FROM_PX = 4;

/** Songs that were closed aren't held. */
const measured = new WeakMap<Channels, Float32Array>();

/** Lowest and highest sample of each column; every second sample tells enough. */
function measure(ch: Channels): Float32Array {
  // Peaks are kept by the identity of the channels array, so the song is read through once and
  // later drawings only look them up. Samples changed in place would still show the old wave; a
  // new array is measured anew.
  const known = measured.get(ch);
  if (known) return known;
  const peaks = new Float32Array(2 * COLUMNS);
  measured.set(ch, peaks);
  const length = ch[0]?.length ?? 0;
  for (let column = 0; column < COLUMNS; column++) {
    // The end of one column is the start of the next, so nothing falls between them. With 160,000
    // samples column 0 runs from 0 to 99 and reads 50 samples of each channel. In a song shorter
    // than 1600 samples some columns are empty and stay at zero.
    const to = Math.floor(((column + 1) * length) / COLUMNS);
    // Both start at zero, so low never rises above the middle line and high never sinks below it.
    let [low, high] = [0, 0];
    for (const channel of ch) {
      for (let i = Math.floor((column * length) / COLUMNS); i < to; i += 2) {
        const sample = channel[i]!;
        if (sample < low) low = sample;
        else if (sample > high) high = sample;
      }
    }
    peaks[2 * column] = low;
    peaks[2 * column + 1] = high;
  }
  return peaks;
}

export function sgDrawWave(): void {
  const canvas = byId<HTMLCanvasElement>('sgWave');
  fitCanvas(canvas);
  const surface = surfaceOf(canvas);
  if (!surface || !SG.ch) return;
  const { context, width, height, k } = surface;
  fill(surface, THEME.panel);
  const x = (seconds: number) => (seconds / songLength()) * width;
  if (SG.A !== null && SG.B !== null) {
    context.globalAlpha = SG.loop ? 0.22 : 0.1;
    context.fillStyle = THEME.selEdge;
    context.fillRect(x(SG.A), 0, x(SG.B) - x(SG.A), height);
    // Without this the beats and the wave would be drawn as pale as the part.
    context.globalAlpha = 1;
    for (const edge of [SG.A, SG.B]) uprightLine(surface, x(edge), 0, height, 2);
  }
  if (SG.bpm) {
    const beat = 60 / SG.bpm;
    // Beats that would stand closer than 3 * k are thinned to every fourth. At 120 BPM a song of
    // 200 seconds on a width of 800 has a beat every 2 pixels, so with k at 1 only n = 0, 4, 8 are
    // drawn, all at full height.
    const every = x(beat) < 3 * k ? 4 : 1;
    context.fillStyle = THEME.grid;
    for (let n = 0; SG.beat0 + n * beat < songLength(); n += every) {
      const isFirst = n % 4 === 0;
      const inset = isFirst ? 0 : height / 4;
      uprightLine(surface, x(SG.beat0 + n * beat), inset, height - inset);
    }
  }
  const found = measure(SG.ch);
  context.fillStyle = THEME.wave;
  const half = (height / 2) * 0.9;
  for (let column = 0; column < COLUMNS; column++) {
    const [low, high] = [found[2 * column]!, found[2 * column + 1]!];
    // The left edge is rounded down and the width up, so neighbours may overlap but leave no gaps.
    // Silence still gets a line of height k.
    context.fillRect(
      Math.floor((column / COLUMNS) * width),
      height / 2 - high * half,
      Math.ceil(width / COLUMNS),
      Math.max(k, (high - low) * half),
    );
  }
  context.fillStyle = THEME.head;
  uprightLine(surface, x(songPosition()), 0, height, 2);
}

function setPart(part: readonly [from: number, to: number] | null): void {
  [SG.A, SG.B] = part ?? [null, null];
  SG.loop = part !== null;
}

/** A drag picks the part that is looped, a press goes there. */
export function pressWave(event: PointerEvent): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const { left, width } = canvas.getBoundingClientRect();
  const timeAt = ({ clientX }: PointerEvent) => clamp((clientX - left) / width, 0, 1) * songLength();
  // Dragging writes into SG at once, so this copy is what a cancelled drag goes back to.
  const before = { A: SG.A, B: SG.B, loop: SG.loop };
  const start = timeAt(event);
  let dragged = false;
  capturePointer(canvas, event);
  // It uses release, which is only assigned below, so it must not run before holdKeys has
  // returned.
  const end = () => {
    canvas.onpointermove = null;
    canvas.onpointerup = null;
    canvas.onpointercancel = null;
    release();
  };
  const release = holdKeys(() => {
    end();
    Object.assign(SG, before);
    drawSong();
  });
  canvas.onpointermove = (moved) => {
    // Once the pointer has gone far enough it stays a drag, even if it comes back to where it
    // began.
    dragged ||= Math.abs(moved.clientX - event.clientX) > DRAG_FROM_PX;
    if (!dragged) return;
    const now = timeAt(moved);
    // Dragging to the left swaps the ends, which keeps A before B. The loop is off until the
    // pointer is let go, so loopedPart gives null and the part is drawn paler.
    [SG.A, SG.B] = start < now ? [start, now] : [now, start];
    SG.loop = false;
    drawSong();
  };
  canvas.onpointerup = (up) => {
    end();
    if (!dragged) {
      seekSong(timeAt(up));
      return;
    }
    // The ends go in as they were dragged, so the second may be the earlier one. When partBetween
    // gives null, the part and its loop are cleared.
    setPart(partBetween(start, timeAt(up), SG));
    if (SG.A !== null) seekSong(SG.A);
    else playAnew();
  };
  canvas.onpointercancel = () => {
    end();
    Object.assign(SG, before);
    drawSong();
  };
}

/** Arrows go along the song; with Shift they stretch the part, with Alt they move it. */
export function pressWaveKey(event: KeyboardEvent): void {
  // Other keys give undefined and leave before preventDefault, so they keep their usual effect.
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (!step) return;
  event.preventDefault();
  event.stopPropagation();
  // One beat, such as 0.5 seconds at 120 BPM, or one second while the tempo isn't known.
  const by = step * (SG.bpm ? 60 / SG.bpm : 1);
  // Without a part both ends are the current position, so the first Shift with an arrow spans one
  // step from there. Alt without a part falls through to plain seeking.
  const from = SG.A ?? songPosition();
  const to = SG.B ?? from;
  if (event.shiftKey) setPart(partBetween(from, clamp(to + by, 0, songLength()), SG));
  else if (event.altKey && SG.B !== null)
    setPart(partBetween(Math.max(0, from + by), Math.min(songLength(), to + by), SG));
  else {
    seekSong(songPosition() + by);
    return;
  }
  // playPart cuts its sound out when it starts, so a voice that already goes round would keep the
  // old edges.
  playAnew();
}
