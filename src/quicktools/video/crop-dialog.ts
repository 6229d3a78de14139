/** Cuts a part out of a video, with a box that is drawn over it. */
import { html, type TemplateResult } from 'lit-html';
import { clamp, type DialogHandle, showToast } from '../../shell';
import { aspectName, aspectParts, evenSide } from '../../video/core';
import { type Choice, qtChips, qtRow } from '../frame';
import { CROP_HANDLES, type CropBox, type CropHandle, draggedBox, largestBox } from './crop-box';
import { mbpsFor, qtFitSize, qtSourceMbps, type Size, type Source } from './measures';
import { changeVideo, saveVideo } from './save-video';
import { qtOut, qtVideoDialog, sizeOf } from './video-dialog';

/**
 * Apart from the first two, a shape must be written as width:height, since `aspectParts` takes it
 * apart.
 */
type Shape = 'free' | 'orig' | '16:9' | '9:16' | '1:1' | '4:5' | '4:3' | '3:4';
const SHAPES: readonly Shape[] = ['free', 'orig', '16:9', '9:16', '1:1', '4:5', '4:3', '3:4'];
const NAMES: Partial<Record<Shape, string>> = { free: 'Free', orig: 'Original' };

/** Pixels of the longer side of the little drawing on a chip. */
const SIGN = 14;

/**
 * The drawing's longer side is always 14 pixels: 16:9 has a scale of 0.875 and becomes 14 × 8.
 * 'free' and 'orig' have a name and return before the cast, which would be wrong for them.
 */
function shapeLabel(shape: Shape): string | TemplateResult {
  const name = NAMES[shape];
  if (name) return name;
  const [w, h] = aspectParts(shape as `${number}:${number}`);
  const scale = SIGN / Math.max(w, h);
  return html`<i class="ar" style="width:${Math.round(w * scale)}px;height:${Math.round(h * scale)}px"></i>${shape}`;
}

const SIDES: readonly Choice<0 | 1080 | 720>[] = [
  [0, 'Same as the crop'],
  [1080, '1080p'],
  [720, '720p'],
];

/** Pixels that are enough to see something. */
const LEAST_PIXELS = 16;
/** What an arrow key moves, in parts of the picture. */
const STEP = 0.005;
/**
 * Directions across and down. Down is positive, as on the screen.
 */
const ARROWS: Readonly<Record<string, Size>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

export function cropDialog(source: Source): void {
  const { width, height, name } = source.media;
  const picture = width / height;
  // In parts of the picture, not pixels. The box is replaced by a new object and not altered, so a
  // drag can hold on to the one it began with.
  let box: CropBox = { x: 0.1, y: 0.1, w: 0.8, h: 0.8 };
  let shape: Shape = 'free';
  let side: 0 | 1080 | 720 = 0;
  let dialog: DialogHandle | null = null;

  const ratio = (): number | null => {
    if (shape === 'free') return null;
    // Counted in parts, the film's own shape has equal width and height, whatever its pixels are.
    if (shape === 'orig') return 1;
    const [w, h] = aspectParts(shape);
    // From a shape in pixels to one in parts: 1:1 in a film of 16:9 gives 1 / 1.778 = 0.5625.
    return w / h / picture;
  };
  const cropSize = (): Size => [Math.round(box.w * width), Math.round(box.h * height)];
  const savedSize = (): Size => {
    const [w, h] = cropSize();
    if (side === 0) return qtFitSize(w, h);
    // The chosen side is the shorter one and nothing is enlarged: a crop of 1536 × 864 at 720 is
    // saved as 1280 × 720, one of 600 × 400 keeps its size.
    const factor = Math.min(1, side / Math.min(w, h));
    return [evenSide(w * factor), evenSide(h * factor)];
  };
  // `dx` and `dy` count from where `from` was taken, not from the last move. So a pointer that
  // went past the edge and comes back finds the box where it should be.
  const drag = (from: CropBox, handle: CropHandle, dx: number, dy: number) => {
    box = draggedBox({ box: from, handle, dx, dy, ratio: ratio(), picture });
    dialog?.update();
  };

  const press = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const frame = event.currentTarget as HTMLElement;
    frame.focus({ preventScroll: true });
    // Only the little handles carry `data-h`; a press on the box itself moves it.
    const handle = ((event.target as HTMLElement).dataset['h'] ?? 'move') as CropHandle;
    // The parent is as large as the picture, so its measures turn pixels into parts: 40 pixels on
    // a width of 400 are 0.1.
    const { width: across, height: down } = frame.parentElement!.getBoundingClientRect();
    const from = box;
    // With the capture, moves keep arriving here when the pointer leaves the box. Losing it, by
    // release or by cancelling, ends the drag. Handlers set as properties replace the former ones
    // instead of piling up.
    frame.setPointerCapture(event.pointerId);
    frame.onpointermove = ({ clientX, clientY }) =>
      drag(from, handle, (clientX - event.clientX) / across, (clientY - event.clientY) / down);
    frame.onlostpointercapture = () => {
      frame.onpointermove = null;
    };
  };
  const key = (event: KeyboardEvent) => {
    const way = ARROWS[event.key];
    if (!way) return;
    event.preventDefault();
    const [across, down] = way;
    // With Shift the right or the lower edge moves, so left and up make the box smaller. This
    // `side` hides the outer one, which is the saved size.
    const side = across === 0 ? 's' : 'e';
    drag(box, event.shiftKey ? side : 'move', across * STEP, down * STEP);
  };

  const percent = (part: number) => `${100 * part}%`;
  const frame = () =>
    html`<div class="qtcrop" tabindex="0" role="group" aria-label="Crop box: arrow keys move it, with Shift they change its size"
      style="left:${percent(box.x)};top:${percent(box.y)};width:${percent(box.w)};height:${percent(box.h)}"
      @pointerdown=${press} @keydown=${key}>${CROP_HANDLES.map((handle) => html`<i data-h=${handle}></i>`)}</div>`;

  dialog = qtVideoDialog({
    title: 'Crop a video',
    source,
    // The width is the largest at which the whole picture fits the stage. That keeps film and
    // parent equal in size, on which the percentages of the box and the measuring in `press` rely.
    stage: (film) => html`<div class="qtstage" id="qtStage">
      <div class="qtpic" style="width:min(100cqw, ${100 * picture}cqh);aspect-ratio:${width} / ${height}">${film}${frame()}</div></div>`,
    rows: () => html`
      ${qtRow(
        'Shape',
        qtChips(
          'Shape',
          SHAPES.map((one) => [one, shapeLabel(one)] as const),
          shape,
          (chosen) => {
            shape = chosen;
            const fixed = ratio();
            if (fixed !== null) box = largestBox(fixed);
            dialog?.update();
          },
        ),
      )}
      ${qtRow(
        'Saved size',
        qtChips('Saved size', SIDES, side, (chosen) => {
          side = chosen;
          dialog?.update();
        }),
      )}
      ${qtOut('Crop', sizeOf(cropSize()), `saved as ${sizeOf(savedSize())}`)}`,
    go(close) {
      // Checked before closing, so the dialog stays open and the box can be corrected.
      if (Math.min(...cropSize()) < LEAST_PIXELS) {
        showToast('Make the crop box a bit bigger.', 'warn');
        return;
      }
      close();
      const { x, y, w, h } = box;
      // The crop is given as what goes off at the edges: x 0.1 and w 0.8 leave 0.1 on the right.
      // Rounding can bring the sum slightly above 1, hence the 0.
      const rest = (end: number) => Math.max(0, 1 - end);
      // The clips have to be cropped before `saveVideo` is called. Scale and position are set
      // back, so that the crop alone decides what is seen.
      changeVideo({
        clips(clip) {
          clip.fit = 'fill';
          Object.assign(clip.xf, {
            scale: 1,
            x: 0,
            y: 0,
            crop: { l: x, r: rest(x + w), t: y, b: rest(y + h) },
          });
        },
        aspect: aspectName(...cropSize()),
      });
      const size = savedSize();
      // Part of the source's pixels that is saved: 1536 × 864 of 1920 × 1080 is 0.64. From 8
      // Mbit/s that makes 1.2 × 0.64 × 8, about 6.1, before the two bounds for this size apply.
      const share = (size[0] * size[1]) / (width * height);
      void saveVideo({
        name: `${name} cropped`,
        size,
        fps: source.fps,
        mbps: clamp(
          1.2 * share * qtSourceMbps(source),
          mbpsFor(size, source.fps, 0.05),
          mbpsFor(size, source.fps, 0.12),
        ),
      });
    },
  });
}
