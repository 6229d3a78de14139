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
  sr: number;
  viewStart: number;
  spp: number;
  columns: number;
  /** Per channel. */
  rows: number;
}

interface Tile extends View {
  picture: ImageBitmap;
  /** The sound it was made from, held loosely: a clip that has been closed must leave memory. */
  from: WeakRef<Channels>;
  channels: number;
  length: number;
}

let tile: Tile | null = null;
let isWorking = false;
let timer: ReturnType<typeof setTimeout> | undefined;
/** What the samples of the last picture were sent in, to be filled again. */
let spare: Float32Array[] = [];
/** When the shown picture stopped fitting the view. */
let staleSince = 0;

function isSame(one: View, other: View): boolean {
  return (
    one.sr === other.sr &&
    one.columns === other.columns &&
    one.rows === other.rows &&
    Math.abs(one.viewStart - other.viewStart) < 0.01 &&
    Math.abs(one.spp - other.spp) < 0.00001
  );
}

/** Whether the picture may stand in for this sound: of the same length, it differs by an edit at most. */
function isAlike(shown: Tile, ch: Channels, sr: number): boolean {
  return shown.sr === sr && shown.channels === ch.length && shown.length === ch[0]?.length;
}

export function drawSpectrogram({ context, width, height, k }: Surface, ch: Channels): void {
  const { sr, viewStart, spp } = A;
  const rows = Math.max(16, Math.round(height / k / ch.length));
  const view: View = { sr, viewStart, spp, columns: waveWidth(), rows };
  context.fillStyle = THEME.deep;
  context.fillRect(0, 0, width, height);
  if (tile && isAlike(tile, ch, sr)) {
    const left = (tile.viewStart - viewStart) / spp;
    const shown = (tile.columns * tile.spp) / spp;
    context.imageSmoothingEnabled = true;
    context.drawImage(tile.picture, left * k, 0, shown * k, height);
  }
  clearTimeout(timer);
  if (tile?.from.deref() === ch && isSame(tile, view)) {
    staleSince = 0;
    return;
  }
  staleSince ||= performance.now();
  const waited = performance.now() - staleSince;
  const delay = isPlaying() ? 0 : Math.max(0, Math.min(REST_MS, LONGEST_MS - waited));
  timer = setTimeout(renew, delay, ch, view);
}

async function renew(ch: Channels, view: View): Promise<void> {
  // The end of the running job draws again, and so comes back here for the view of that time.
  if (isWorking || A.view !== 'spec' || A.ch !== ch) return;
  isWorking = true;
  try {
    const picture = await makePicture(ch, view);
    tile?.picture.close();
    tile = { ...view, picture, from: new WeakRef(ch), channels: ch.length, length: ch[0]?.length ?? 0 };
    staleSince = 0;
  } finally {
    isWorking = false;
  }
  render();
}

async function makePicture(ch: Channels, view: View): Promise<ImageBitmap> {
  const request = await requestFor(ch, view);
  try {
    const { picture, samples } = await drawing.run('tile', request, { transfer: buffersOf(request.samples) });
    spare = samples;
    return picture;
  } catch {
    // Without a worker it costs the page a moment.
    return tilePicture(await requestFor(ch, view));
  }
}

/**
 * Copies only the samples that the columns need: the whole stretch when they overlap, else a window for each. These
 * lie far apart in a long clip, which takes the machine long to reach, so it gives way in between.
 */
async function requestFor(ch: Channels, { sr, viewStart, spp, columns, rows }: View): Promise<TileRequest> {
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
