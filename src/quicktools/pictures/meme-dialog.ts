/** The meme generator. */
import './pictures.css';
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { editDesign, encodePicture, IM, imAddText, imLayoutText, newCanvas, openPhoto } from '../../image/core';
import { type DialogHandle, enhanceSliders, openDialog, queryAll, saveBlob, showToast } from '../../shell';
import {
  type Choice,
  fileBaseName,
  onPastedPicture,
  QT_IMAGE_ACCEPT,
  qtChips,
  qtDropZone,
  qtRow,
} from '../frame';
import { drawMeme, lettersReady, MEME_EDGE, MEME_WIDTH, type Meme, memeSide, memeWeight } from './meme';
import { loadPicture, PICTURE_MIME } from './render';

/**
 * The first of each pair goes into `meme.font`. `memeWeight` asks for 800 only for Inter and 400
 * for any other name, so a new font needs a 400 weight or a case of its own there.
 */
const FONTS: readonly Choice<string>[] = [
  ['Anton', 'Bold'],
  ['Archivo Black', 'Heavy'],
  ['Inter', 'Clean'],
  ['Comic Neue', 'Comic'],
];
/**
 * Black must stay spelled `#000000`: `drawClassic` and `intoEditor` compare with exactly that text
 * to choose a white outline instead of a black one.
 */
const COLOURS: readonly Choice<string>[] = [
  ['#ffffff', 'White'],
  ['#ffe600', 'Yellow'],
  ['#000000', 'Black'],
];
const STYLES = [
  ['classic', 'Classic (text on the picture)'],
  ['caption', 'Caption bar on top'],
] as const;
const PREVIEW_SIDE = 1000;
/**
 * A limit, not a target, since `drawMeme` never enlarges: 4000 by 3000 is saved as 2400 by 1800,
 * while 800 by 600 stays as it is.
 */
const SAVED_SIDE = 2400;
const QUIET_MS = 30;
const LONGEST_TEXT = 160;

/** The picture as a design of its own, with the words as texts that can be changed. */
async function intoEditor(file: File, meme: Meme): Promise<void> {
  // First, so that nothing else can be opened between the photo and its words.
  await lettersReady(meme);
  // Without an opened photo the words must not be added, and the design read below might not
  // exist.
  if (!(await openPhoto(file))) return;
  const { w, h } = IM.doc!;
  // Same measure as in `drawClassic`: a 3000 by 1000 photo counts as 1400 wide, so size 10 gives
  // letters of 140 pixels, not 300.
  const size = Math.round((memeSide(w, h) * meme.size) / 100);
  // Sample words appear only when both fields are empty. If one is filled, the other stays empty
  // and is skipped in the loop.
  const isBlank = !meme.top && !meme.bottom;
  const words = [
    ['Top text', meme.top || (isBlank ? 'TOP TEXT' : '')],
    ['Bottom text', meme.bottom || (isBlank ? 'BOTTOM TEXT' : '')],
  ] as const;
  for (const [name, text] of words) {
    if (!text) continue;
    const layer = imAddText({
      text,
      name,
      font: meme.font,
      weight: memeWeight(meme.font),
      size,
      color: meme.color,
      upper: meme.upper,
      w: Math.round(MEME_WIDTH * w),
      stroke: {
        w: Math.max(2, Math.round(0.08 * size)),
        c: meme.color === '#000000' ? '#ffffff' : '#000000',
      },
    });
    if (!layer) continue;
    // The layout has to come first, because the position is worked out from the layer's width and
    // height. In a design 3000 high, the top text starts at 90 and the bottom text ends 90 above
    // the edge.
    editDesign(() => {
      imLayoutText(layer);
      layer.x = (w - layer.w) / 2;
      layer.y = name === 'Top text' ? MEME_EDGE * h : h - MEME_EDGE * h - layer.h;
    });
  }
  showToast('Double-click a text to change it. Export when you are done.');
}

/**
 * Everything the dialog knows lives in the variables below. `take` fills `chosen`, each control
 * goes through `set`, and `set` renders the dialog again and then has the canvas redrawn.
 */
export function qtMeme(): void {
  const meme: Meme = {
    top: '',
    bottom: '',
    style: 'classic',
    size: 10,
    upper: true,
    color: '#ffffff',
    font: 'Anton',
  };
  let chosen: { file: File; picture: HTMLCanvasElement } | null = null;
  let soon = 0;
  let dialog: DialogHandle | null = null;

  // The canvas is looked up only after the fonts have come, since the dialog may have been closed
  // meanwhile. `meme` is one object changed in place, so the drawing shows its newest values.
  const preview = async () => {
    await lettersReady(meme);
    const canvas = dialog && queryAll<HTMLCanvasElement>('#qtPreview', dialog.ov)[0];
    if (canvas && chosen) drawMeme(canvas, chosen.picture, PREVIEW_SIDE, meme);
  };
  // The sliders are enhanced after the update, as the size slider exists only once a picture is
  // chosen. Each change restarts the timer, so quick typing leads to one drawing after the last
  // key.
  const set = (change: Partial<Meme>) => {
    Object.assign(meme, change);
    dialog?.update();
    if (dialog) enhanceSliders(dialog.ov);
    clearTimeout(soon);
    soon = window.setTimeout(() => void preview(), QUIET_MS);
  };
  const take = async (file: File) => {
    try {
      // Assigned only once decoding has succeeded, so a file that fails leaves the earlier picture
      // in place.
      chosen = { file, picture: await loadPicture(file) };
    } catch {
      showToast('That picture could not be opened.', 'warn');
      return;
    }
    // Changes no setting, but renders the editor in place of the drop zone; the text field focused
    // next doesn't exist before that.
    set({});
    if (dialog) queryAll<HTMLInputElement>('#qtTop', dialog.ov)[0]?.focus();
  };
  const save = async (fmt: 'png' | 'jpg') => {
    if (!chosen) return;
    // The size is a placeholder, as `drawMeme` sets its own. Drawing anew from the decoded picture
    // gives the saved file more pixels than the preview has.
    const canvas = newCanvas(1, 1);
    await lettersReady(meme);
    drawMeme(canvas, chosen.picture, SAVED_SIDE, meme);
    const file = await encodePicture(canvas, PICTURE_MIME[fmt], 0.92, new AbortController().signal);
    await saveBlob(`${fileBaseName(chosen.file)} meme.${fmt}`, file);
  };

  // `live` compares with what the field really holds, not with what was rendered last, so
  // rendering at each key leaves the typed text alone.
  const words = (id: string, key: 'top' | 'bottom', label: string, hint: string) =>
    html`<div class="field"><label for=${id}>${label}</label><input type="text" id=${id} maxlength=${LONGEST_TEXT} placeholder=${hint}
      .value=${live(meme[key])} @input=${(event: Event) => set({ [key]: (event.target as HTMLInputElement).value })}></div>`;

  // Colour and capitals are offered for the classic style only, because `drawCaption` uses
  // neither. Their values stay in `meme` and return with that style. The size is shown relative to
  // 10, so 5 to 18 reads as 50% to 180%.
  const editor = () => html`
    <div class="qtstage"><canvas id="qtPreview"></canvas></div>
    <div class="qtgrid2">${words('qtTop', 'top', 'Top text', 'When you finally…')}${words('qtBottom', 'bottom', 'Bottom text', '…and it actually works')}</div>
    ${qtRow(
      'Style',
      qtChips('Style', STYLES, meme.style, (style) => set({ style })),
    )}
    ${qtRow(
      'Font',
      qtChips('Font', FONTS, meme.font, (font) => set({ font })),
    )}
    ${
      meme.style === 'classic'
        ? qtRow(
            'Colour',
            html`<div class="qtchips">${qtChips('Colour', COLOURS, meme.color, (color) => set({ color }))}
              <label class="check"><input type="checkbox" .checked=${live(meme.upper)}
                @change=${(event: Event) => set({ upper: (event.target as HTMLInputElement).checked })}> CAPITALS</label></div>`,
          )
        : ''
    }
    ${qtRow(
      'Text size',
      html`<div class="qtrange"><input type="range" id="qtSize" min="5" max="18" step="0.5" .value=${live(String(meme.size))}
        @input=${(event: Event) => set({ size: Number((event.target as HTMLInputElement).value) })}><output>${Math.round(meme.size * 10)}%</output></div>`,
      'qtSize',
    )}`;

  const stopPasting = onPastedPicture((file) => void take(file));

  dialog = openDialog({
    title: 'Meme generator',
    workshop: true,
    sub: 'Add top and bottom text to any picture, in the classic meme style or with a caption bar.',
    width: 600,
    takeFiles: ([file]) => void take(file!),
    body: () =>
      html`<div class="qt">${
        chosen
          ? editor()
          : qtDropZone({
              label: 'Choose a picture',
              sub: 'or drop it here, or paste a screenshot (Ctrl+V).',
              accept: QT_IMAGE_ACCEPT,
              take: ([file]) => void take(file!),
            })
      }</div>`,
    buttons: () => [
      {
        label: 'Edit in the photo editor',
        cls: 'left',
        disabled: !chosen,
        // The file is taken out before closing, and `meme` is handed on as it stands; `intoEditor`
        // needs nothing from the dialog.
        onClick: (close) => {
          const { file } = chosen!;
          close();
          void intoEditor(file, meme);
        },
      },
      { label: 'Close', onClick: (close) => close() },
      { label: 'Save PNG', disabled: !chosen, onClick: () => void save('png') },
      { label: 'Save JPG', cls: 'primary', disabled: !chosen, onClick: () => void save('jpg') },
    ],
    // With `dialog` set to null, a preview still waiting for fonts, or a picture still being
    // decoded, finds nothing to draw on or update.
    onClose: () => {
      dialog = null;
      stopPasting();
      clearTimeout(soon);
    },
  });
}
