/** The thumbnail maker: a frame of the video with a title, seen while it is set. */
import { html, type TemplateResult } from 'lit-html';
import { personSegmenter } from '../../../../models';
import {
  type Choice,
  clamp,
  fieldRow,
  formatTime,
  openDialog,
  saveBlob,
  selectRow,
  showToast,
  tickRow,
  upperCase,
  withBusy,
} from '../../../../shell';
import { TEXT_FONTS, VX, vDuration, vOutSize, vPause } from '../../../core';
import { frameCanvasAt } from '../frames';
import { drawThumbnail, titleFont } from './draw';
import { thMask } from './mask';
import { keepThumbnail } from './saved';
import { isCutOut, THUMB, THUMB_SIZES, type Thumb } from './thumb';

/** A frame, and where people are in it once that is known. */
interface Still {
  /**
   * The time it was asked for, in seconds; `load` compares it with `THUMB.T` to see whether the
   * still is out of date.
   */
  t: number;
  /**
   * Null when the frame couldn't be made.
   */
  picture: OffscreenCanvas | null;
  /**
   * Undefined until people were looked for, null when nobody was found. `load` searches only while
   * it is undefined, so a frame without people isn't searched again and again.
   */
  mask?: OffscreenCanvas | null;
}

const NO_MODEL = "Couldn't load the cut-out model. Check your connection and try again.";
const NOBODY = "Couldn't find a person in this frame. Try another frame.";

/** The model may be missing for now: then the next change asks for it again. */
async function findPeople(still: Still): Promise<void> {
  try {
    // Loaded first on its own, so that a missing model gets its own message and leaves the mask
    // undefined.
    await personSegmenter();
  } catch {
    showToast(NO_MODEL, 'warn');
    return;
  }
  still.mask = await thMask(still.picture);
  if (!still.mask) showToast(NOBODY);
}

async function stillAt(t: number, res: '1080' | '2160'): Promise<Still> {
  // A frame that fails becomes a still without a picture. It keeps its time, so `load` doesn't ask
  // for it forever.
  return { t, picture: await frameCanvasAt(t, ...vOutSize(res)).catch(() => null) };
}

type Key = keyof Thumb;

const CHOICES = {
  size: Object.entries(THUMB_SIZES).map(([id, [, , label]]): Choice => [id, label]),
  style: [
    ['outline', 'Outline'],
    ['box', 'Box behind'],
    ['shadow', 'Shadow'],
  ],
  pos: [
    ['left', 'Left'],
    ['center', 'Centre'],
    ['right', 'Right'],
  ],
  person: [
    ['normal', 'Leave as it is'],
    ['pop', 'Cut out and pop out'],
    ['pop2', 'Cut out, bigger'],
  ],
  bg: [
    ['photo', 'Photo'],
    ['blur', 'Blurred photo'],
    ['dark', 'Darker photo'],
    ['color', 'Solid colour'],
  ],
} as const satisfies Partial<Record<Key, readonly Choice[]>>;

export function vThumbnail(): void {
  const duration = vDuration();
  if (duration === 0) {
    showToast('Add a video first.');
    return;
  }
  vPause();
  // `THUMB` outlives the dialog, so the frame chosen last time is kept unless the video is now
  // shorter than that.
  if (THUMB.T === null || THUMB.T > duration) THUMB.T = clamp(VX.time, 0, duration);
  let still: Still | null = null;
  let isLoading = false;
  let isOpen = true;

  // Uses `dialog`, which is declared further down, so it may run only after `openDialog` has
  // returned.
  const draw = () => {
    const canvas = dialog.ov.querySelector<HTMLCanvasElement>('#thCv')!;
    const [width, height] = THUMB_SIZES[THUMB.size];
    // Setting the size clears a canvas even when the value is the same, so it is done only on a
    // change.
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    // `THUMB.mask` is shared with `save`, so the preview puts its own mask there just before each
    // drawing.
    THUMB.mask = still?.mask ?? null;
    drawThumbnail(canvas.getContext('2d')!, width, height, still?.picture ?? null);
  };
  /** Settings may change while a frame is on its way, so it looks again until everything fits. */
  const load = async () => {
    // One run at a time. If the slider goes from 2 to 3 while frame 2 is being made, the call for
    // 3 returns here, and the running loop then sees that 2 isn't 3 and fetches again.
    if (isLoading) return;
    isLoading = true;
    while (isOpen && still?.t !== THUMB.T) {
      still = await stillAt(THUMB.T!, '1080');
      if (isOpen) draw();
    }
    // The search for people takes time, so it holds on to the still it began with.
    const shown = still;
    if (isOpen && shown?.picture && isCutOut() && shown.mask === undefined) await findPeople(shown);
    isLoading = false;
    if (!isOpen) return;
    draw();
    // The frame may have been changed during that search, when `change` couldn't start a run of
    // its own.
    if (still?.t !== THUMB.T) void load();
  };
  const loadFont = async () => {
    const { font, title, sub } = THUMB;
    await TEXT_FONTS.find(font)?.load?.();
    // Rarer letters have files of their own.
    await document.fonts.load(titleFont(40), upperCase(title) + upperCase(sub)).catch(() => {});
    // A font that arrives after another was chosen draws nothing.
    if (isOpen && THUMB.font === font) draw();
  };
  // The one way in which the fields change `THUMB`. It draws at once with what is there; a new
  // frame, mask or font follows with a drawing of its own.
  const change = <K extends Key>(key: K, value: Thumb[K]) => {
    THUMB[key] = value;
    if (key === 'font' || key === 'title' || key === 'sub') void loadFont();
    dialog.update();
    draw();
    void load();
  };

  const field = (key: Key) => `th-${key}`;
  const valueIn = (event: Event) => (event.target as HTMLInputElement).value;
  const select = (key: Key, label: string, choices: readonly Choice[]) =>
    selectRow(field(key), label, choices, THUMB[key], (value) => change(key, value as never));
  const input = (type: 'text' | 'color', key: Key, label: string) =>
    fieldRow(
      label,
      html`<input type=${type} id=${field(key)} .value=${String(THUMB[key])}
        @input=${(event: Event) => change(key, valueIn(event) as never)}>`,
      field(key),
    );
  const check = (key: 'pop' | 'shade', label: string) =>
    tickRow(field(key), label, THUMB[key], (isOn) => change(key, isOn));
  const frame = (): TemplateResult => html`<div class="field">
    <div class="frow"><label for="th-T">Frame</label><output id="th-T-o">${formatTime(THUMB.T!, 2)}</output></div>
    <input type="range" id="th-T" min="0" max=${duration} step="0.04" .value=${String(THUMB.T)}
      @input=${(event: Event) => change('T', Number(valueIn(event)))}></div>`;
  const fonts = TEXT_FONTS.rows().map(({ id, label }): Choice => [id, label]);
  const body = () => html`<div id="thMaker">
    <div id="thView"><canvas id="thCv" role="img" aria-label="Thumbnail"></canvas>${frame()}</div>
    <div class="fields">
      ${input('text', 'title', 'Title')}
      ${input('text', 'sub', 'Second line (optional)')}
      ${select('size', 'Size', CHOICES.size)}
      <div class="cols">
        ${select('font', 'Font', fonts)}
        ${select('style', 'Text', CHOICES.style)}
        ${select('pos', 'Place', CHOICES.pos)}
        ${input('color', 'color', 'Colour')}
        ${input('color', 'accent', 'Second line colour')}
        ${select('person', 'Person', CHOICES.person)}
        ${select('bg', 'Background', CHOICES.bg)}
        ${input('color', 'bgColor', 'Background colour')}
      </div>
      <div>${check('pop', 'Make the picture pop')}${check('shade', 'Darken behind the text')}</div>
    </div></div>`;

  // Makes a finer still than the preview has, draws it on a canvas of its own, and saves that.
  const save = async (type: 'jpeg' | 'png') => {
    try {
      const { file, jpeg } = await withBusy(
        'Making the thumbnail',
        async () => {
          const [width, height] = THUMB_SIZES[THUMB.size];
          const fine = await stillAt(THUMB.T!, THUMB.size === 'yt' ? '2160' : '1080');
          if (fine.picture && isCutOut()) await findPeople(fine);
          const canvas = new OffscreenCanvas(width, height);
          const pen = canvas.getContext('2d')!;
          // If the fine frame fails, the preview's still is used, together with its mask.
          const used = fine.picture ? fine : still;
          // Must come before the mask is set: it waits, and it may redraw the preview, which would
          // put the preview's mask into `THUMB`.
          await loadFont();
          // From here on nothing may come between: the preview has a mask of its own.
          THUMB.mask = used?.mask ?? null;
          drawThumbnail(pen, width, height, used?.picture ?? null);
          // Made for a PNG too, since the JPEG is what `keepThumbnail` gets.
          const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
          return { jpeg, file: type === 'jpeg' ? jpeg : await canvas.convertToBlob() };
        },
        { after: 300 },
      );
      // Kept only if the saving went through.
      if (await saveBlob(`Thumbnail.${type === 'jpeg' ? 'jpg' : 'png'}`, file)) keepThumbnail(jpeg);
    } catch {
      showToast("Couldn't save the thumbnail.", 'warn');
    }
  };
  const dialog = openDialog({
    title: 'Thumbnail',
    workshop: true,
    width: 900,
    body,
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      { label: 'Save JPG', id: 'thJpg', onClick: () => void save('jpeg') },
      { label: 'Save PNG', id: 'thPng', cls: 'primary', onClick: () => void save('png') },
    ],
    onClose() {
      // Work still under way looks at this after each wait and then no longer touches the closed
      // dialog.
      isOpen = false;
    },
  });
  // Shows the title on an empty picture until the first frame is there.
  draw();
  void loadFont();
  void load();
}
