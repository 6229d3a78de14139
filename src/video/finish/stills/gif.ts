/** The project as an animated GIF: what it is to be, and its making. */
import { html, nothing } from 'lit-html';
import {
  type Choice,
  cleanFileName,
  type DialogHandle,
  fieldRow,
  formatTime,
  isCancel,
  openDialog,
  openGif,
  saveBlob,
  selectRow,
  showFailure,
  showToast,
  tickRow,
  withProgress,
} from '../../../shell';
import { aspectParts, evenSide, exportedPart, VX, vDuration, vPause } from '../../core';
import { renderFrames } from './frames';

/**
 * What the dialog collects and `vExportGif` needs.
 */
export interface GifExportOptions {
  /** Without its ending. */
  name: string;
  /** Width in pixels. */
  w: number;
  fps: number;
  dither?: boolean;
  /** Only from the in point to the out point. */
  range?: boolean;
}

const WIDTHS = [320, 480, 640, 800].map((width): Choice => [width, `${width} px`]);
const RATES: readonly Choice[] = [10, 12, 15, 20].map((rate) => [rate, `${rate}`]);
/** Bytes of a pixel in a usual file. */
const BYTES = 0.35;
/**
 * Seconds; beyond them the estimate adds a hint.
 */
const LONG = 15;

/** How long the frame shows, in hundredths of a second: whole ones, which together keep the film's pace. */
export function gifDelay(frame: number, fps: number): number {
  // Rounds the frame's start and end instead of its length, so errors don't add up. At 12 frames a
  // second the first three show for 8, 8 and 9 hundredths, together exactly the 25 of a quarter
  // second.
  return Math.floor((100 * (frame + 1)) / fps) - Math.floor((100 * frame) / fps);
}

/**
 * Pulls frames one by one from `renderFrames` into the writer, so they needn't all be in memory as
 * pictures. Failures and cancelling end here in a message and don't reach the caller.
 */
export async function vExportGif({ name, w, fps, dither = true, range }: GifExportOptions): Promise<void> {
  const [across, down] = aspectParts(VX.aspect);
  const width = evenSide(w);
  // Follows from the width asked for: 480 at 9:16 gives 853.3, which `evenSide` then settles.
  const height = evenSide((width * down) / across);
  const [from, to] = exportedPart(range);
  const file = `${name}.gif`;
  try {
    const gif = await withProgress(`Making ${file}`, async (dialog, signal) => {
      const writer = openGif(width, height);
      try {
        // The generator asks for the signal before each frame and throws a cancel, which leaves
        // the loop and ends in the catch below.
        const frames = renderFrames(from, to, fps, width, height, () => signal.aborted);
        for await (const { k, N, g } of frames) {
          // The pixels are copied out before the next frame is asked for, because all frames are
          // drawn on one canvas.
          await writer.add(g.getImageData(0, 0, width, height).data, gifDelay(k, fps), dither);
          dialog.set((k + 1) / N, `${Math.round((100 * (k + 1)) / N)}%`);
        }
        // Without `await` the writer would be closed in `finally` before its file is finished.
        return await writer.end();
      } finally {
        writer.close();
      }
    });
    await saveBlob(file, gif);
  } catch (error) {
    if (isCancel(error)) showToast('GIF cancelled.');
    else showFailure(error, "Couldn't make the GIF.");
  }
}

/** "0:10.0 · about 5.2 MB" */
export function describeGif({ w, fps, range }: Pick<GifExportOptions, 'w' | 'fps' | 'range'>): string {
  const [from, to] = exportedPart(range);
  const [across, down] = aspectParts(VX.aspect);
  const length = to - from;
  // At 16:9, 480 wide, 12 frames a second for 10 seconds: 480 × 270 × 120 pixels × 0.35 bytes come
  // to about 5.2 MB.
  const megabytes = (((w * w * down) / across) * fps * length * BYTES) / 1_048_576;
  const size = megabytes < 10 ? megabytes.toFixed(1) : String(Math.round(megabytes));
  const hint = length > LONG ? ' · GIFs over 15 s get large; a short range works best' : '';
  return `${formatTime(length, 1)} · about ${size} MB${hint}`;
}

export function vGifDialog(): void {
  if (vDuration() === 0) {
    showToast('Add a video first.');
    return;
  }
  vPause();
  // One of the two points is enough. Without either, the tick for the range isn't offered.
  const hasRange = VX.inPt !== null || VX.outPt !== null;
  // The rows change this object in place, and `body` reads it again at each update, so the
  // estimate follows.
  const options = { name: VX.pname || 'My video', w: 480, fps: 12, dither: true, range: hasRange };
  // The handlers are made before the dialog exists, hence the `?.` in them.
  let dialog: DialogHandle | null = null;

  const select = (id: string, label: string, key: 'w' | 'fps', choices: readonly Choice[]) =>
    selectRow(id, label, choices, options[key], (value) => {
      options[key] = Number(value);
      dialog?.update();
    });
  const check = (id: string, label: string, key: 'dither' | 'range') =>
    tickRow(id, label, options[key], (isOn) => {
      options[key] = isOn;
      dialog?.update();
    });
  // Needs no update, as the name plays no part in the estimate.
  const rename = (event: Event) => {
    options.name = (event.target as HTMLInputElement).value;
  };
  const body = () => html`
    ${fieldRow('File name', html`<input type="text" id="gfName" .value=${options.name} @input=${rename}>`, 'gfName')}
    <div class="cols">
      ${select('gfW', 'Width', 'w', WIDTHS)}
      ${select('gfFps', 'Frames per second', 'fps', RATES)}
    </div>
    <div>
      ${check('gfDither', 'Smooth colours (dithering)', 'dither')}
      ${hasRange ? check('gfRange', 'Only from the in point to the out point', 'range') : nothing}
    </div>
    <p id="gfInfo" class="hint" role="status">${describeGif(options)}</p>`;
  dialog = openDialog({
    title: 'Export GIF',
    width: 440,
    body,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Make GIF',
        cls: 'primary',
        id: 'gfGo',
        onClick(close) {
          close();
          // A name with nothing left after cleaning falls back to the usual one.
          void vExportGif({ ...options, name: cleanFileName(options.name) || 'My video' });
        },
      },
    ],
  });
}
