/**
 * The spectrogram of the part in view. A worker draws it once the view has come to rest; until then the last
 * picture shows, moved and stretched to where it lies now.
 */
import { buffersOf, THEME, yieldToEventLoop } from '../../../shell';
import type { Channels } from '../../dsp';
import { render } from '../operations';
import { isPlaying } from '../playback';
import { A } from '../state';
import { waveWidth } from '../zoom';
import { drawing } from './drawing-jobs';
import { FFT_SIZE, type TileRequest, tilePicture } from './spectrogram-tile';
import type { Surface } from './surface';

const REST_MS = 60;
/** While the view moves on and on, a new picture comes at least this often. */
const LONGEST_MS = 250;
/** The longest that copying samples holds up the page. */
const SLICE_MS = 8;

interface View {
  ch: Channels;
  sr: number;
  viewStart: number;
  spp: number;
  columns: number;
  rows: number;
}

interface Tile extends View {
  picture: ImageBitmap;
}

let tile: Tile | null = null;
/** The picture that is being made. */
let underway: View | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
/** What the samples of the last picture were sent in, to be filled again. */
let spare: Float32Array[] = [];
/** When the shown picture stopped fitting the view. */
let staleSince = 0;

function isSame(one: View, other: View): boolean {
  return (
    one.ch === other.ch &&
    one.sr === other.sr &&
    one.columns === other.columns &&
    one.rows === other.rows &&
    Math.abs(one.viewStart - other.viewStart) < 0.01 &&
    Math.abs(one.spp - other.spp) < 0.00001
  );
}

export function drawSpectrogram({ context, width, height, k }: Surface, ch: Channels): void {
  const { sr, viewStart, spp } = A;
  const rows = Math.max(16, Math.round(height / k / ch.length));
  const view: View = { ch, sr, viewStart, spp, columns: waveWidth(), rows };
  context.fillStyle = THEME.deep;
  context.fillRect(0, 0, width, height);
  if (tile?.ch === ch && tile.sr === sr) {
    const left = (tile.viewStart - viewStart) / spp;
    const shown = (tile.columns * tile.spp) / spp;
    context.imageSmoothingEnabled = true;
    context.drawImage(tile.picture, left * k, 0, shown * k, height);
  }
  if (tile && isSame(tile, view)) {
    staleSince = 0;
    clearTimeout(timer);
    return;
  }
  staleSince ||= performance.now();
  const waited = performance.now() - staleSince;
  clearTimeout(timer);
  timer = setTimeout(renew, isPlaying() ? 0 : Math.max(0, Math.min(REST_MS, LONGEST_MS - waited)), view);
}

async function renew(view: View): Promise<void> {
  // The end of the running job draws again, and so comes back here for the view of that time.
  if (underway || A.view !== 'spec' || A.ch !== view.ch) return;
  underway = view;
  try {
    const picture = await makePicture(view);
    tile?.picture.close();
    tile = { ...view, picture };
    staleSince = 0;
  } finally {
    underway = null;
  }
  render();
}

async function makePicture(view: View): Promise<ImageBitmap> {
  const request = await requestFor(view);
  try {
    const { picture, samples } = await drawing.run('tile', request, { transfer: buffersOf(request.samples) });
    spare = samples;
    return picture;
  } catch {
    // Without a worker it costs the page a moment.
    return tilePicture(await requestFor(view));
  }
}

/**
 * Copies only the samples that the columns need: the whole stretch when they overlap, else a window for each. These
 * lie far apart in a long clip, which takes the machine long to reach, so it gives way in between.
 */
async function requestFor({ ch, sr, viewStart, spp, columns, rows }: View): Promise<TileRequest> {
  const length = ch[0]?.length ?? 0;
  const centres = Array.from({ length: columns }, (_, column) => Math.round(viewStart + (column + 0.5) * spp));
  const inside = centres.filter((centre) => centre < length);
  const overlap = spp < FFT_SIZE;
  const origin = (centres[0] ?? 0) - FFT_SIZE / 2;
  const starts = Int32Array.from(inside, (centre, column) =>
    overlap ? centre - FFT_SIZE / 2 - origin : column * FFT_SIZE,
  );
  const size = (starts.at(-1) ?? 0) + FFT_SIZE;
  const windows = overlap
    ? [{ from: origin, count: size }]
    : inside.map((centre) => ({ from: centre - FFT_SIZE / 2, count: FFT_SIZE }));
  const samples: Float32Array[] = [];
  let began = performance.now();
  for (const channel of ch) {
    const used = spare.pop();
    const copy = used && used.length >= size ? used : new Float32Array(size);
    for (const [i, { from, count }] of windows.entries()) {
      copyPart(channel, from, count, copy, i * FFT_SIZE);
      if (performance.now() - began < SLICE_MS) continue;
      await yieldToEventLoop();
      began = performance.now();
    }
    samples.push(copy);
  }
  return { samples, starts, sr, columns, rows };
}

/** Copies [from, from + count), with zeros where the source has nothing. */
function copyPart(source: Float32Array, from: number, count: number, to: Float32Array, at: number): void {
  const start = Math.max(0, from);
  const end = Math.min(source.length, from + count);
  if (end - start < count) to.fill(0, at, at + count);
  if (end > start) to.set(source.subarray(start, end), at + start - from);
}
