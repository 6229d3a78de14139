/** Puts a name or a logo on many photos. */
import './pictures.css';
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import * as v from 'valibot';
import { loadDesignFont } from '../../image/core';
import {
  type DialogHandle,
  enhanceSliders,
  isCancel,
  openDialog,
  pickFiles,
  queryAll,
  readSetting,
  saveBlob,
  showToast,
  withBusy,
  writeSetting,
  yieldToEventLoop,
  zipMany,
} from '../../shell';
import { type Choice, fileBaseName, onlyPictures, QT_IMAGE_ACCEPT, qtChips, qtDropZone, qtRow } from '../frame';
import { DecodedPictures } from './batch';
import { distinctNames } from './plan';
import { defaultPictureFormat, loadPicture, renderPicture } from './render';
import { drawWatermark, WATERMARK_POSITIONS, type Watermark, type WatermarkPosition } from './watermark';

const SETTING = 'velmoran.wm';
/**
 * The first of each pair is the value that is kept and drawn with, the second is the label on the
 * chip. The settings below accept these values alone, so a kept font that leaves this list turns
 * into Montserrat at the next opening.
 */
const FONTS: readonly Choice<string>[] = [
  ['Montserrat', 'Montserrat'],
  ['Inter', 'Inter'],
  ['Playfair Display', 'Playfair'],
  ['Bebas Neue', 'Bebas'],
  ['Great Vibes', 'Script'],
];
const COLOURS: readonly Choice<string>[] = [
  ['#ffffff', 'White'],
  ['#000000', 'Black'],
];
const LONGEST_TEXT = 80;
const PREVIEW_SIDE = 1200;
/**
 * Each change starts this wait afresh, so a slider being dragged redraws the photo once it has
 * rested for 40 ms, not at every event.
 */
const QUIET_MS = 40;

/**
 * A value out of range becomes the usual one, not the nearest bound: within(2, 30, 5) turns 31
 * into 5, as it does a string.
 */
const within = (least: number, most: number, usual: number) =>
  v.fallback(v.pipe(v.number(), v.minValue(least), v.maxValue(most)), usual);

/**
 * Each field falls back on its own, so one bad value costs that field and leaves the others. It
 * also means that parsing an empty object gives a complete set of defaults, which the dialog
 * relies on when it opens.
 */
const settings = v.object({
  kind: v.fallback(v.picklist(['text', 'logo']), 'text'),
  text: v.fallback(v.pipe(v.string(), v.maxLength(LONGEST_TEXT)), '© Your name'),
  font: v.fallback(v.picklist(FONTS.map(([font]) => font)), 'Montserrat'),
  color: v.fallback(v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i)), '#ffffff'),
  size: within(2, 30, 5),
  op: within(0, 100, 70),
  pos: v.fallback(v.picklist(WATERMARK_POSITIONS.map(([pos]) => pos)), 'br'),
  tile: v.fallback(v.boolean(), false),
  shadow: v.fallback(v.boolean(), true),
});

export function qtWatermark(): void {
  // One object for the whole dialog, changed in place: the controls, the preview and the saving
  // read their settings from it.
  const mark: Watermark = readSetting(SETTING, settings, v.parse(settings, {}));
  const files: File[] = [];
  /** Those that nobody can open. */
  const broken = new Set<File>();
  const pictures = new DecodedPictures();
  // Kept beside the mark, not in it, so it is not written with the settings. When the kept kind is
  // "logo", the dialog therefore opens without a picture and the download waits until one is
  // chosen.
  let logo: { picture: HTMLCanvasElement; name: string } | null = null;
  // Index into the photos. These are only ever added to, so it stays valid once there is one.
  let current = 0;
  let soon = 0;
  let dialog: DialogHandle | null = null;

  // Paints the photo in view at reduced size. The canvas is looked up each time, because it exists
  // only while there are photos and the dialog is open.
  const preview = async () => {
    const file = files[current];
    const canvas = dialog && queryAll<HTMLCanvasElement>('#qtPreview', dialog.ov)[0];
    if (!file || !canvas) return;
    try {
      // A canvas does not wait for fonts, so the font must be there before the text is measured.
      // If it cannot be loaded, the text is still drawn, in a font that the browser has.
      await loadDesignFont(mark.font).catch(() => {});
      const picture = await pictures.get(file);
      // Another one may have been chosen meanwhile.
      if (files[current] !== file || !dialog) return;
      // Shrinks but never enlarges: 4000 × 3000 gives 0.3 and a canvas of 1200 × 900, while 800 ×
      // 600 stays as it is. The lower bound of 1 is for very narrow pictures: 10000 × 3 would
      // otherwise round to a height of 0.
      const scale = Math.min(1, PREVIEW_SIDE / Math.max(picture.width, picture.height));
      canvas.width = Math.max(1, Math.round(picture.width * scale));
      canvas.height = Math.max(1, Math.round(picture.height * scale));
      const context = canvas.getContext('2d')!;
      context.drawImage(picture, 0, 0, canvas.width, canvas.height);
      drawWatermark(context, canvas.width, canvas.height, mark, logo?.picture ?? null);
    } catch {
      if (broken.has(file)) return;
      // Noted before the dialog is updated, because the download button compares the number of
      // these with the number of photos. It also keeps the warning from coming back at each later
      // preview of the same file.
      broken.add(file);
      canvas.width = canvas.height = 1;
      showToast(`${file.name} could not be opened.`, 'warn');
      dialog?.update();
    }
  };
  // Controls follow at once, the photo after the pause. Sliders are enhanced after the update,
  // since they are part of the editor, which comes with the first photos. Called after closing, as
  // by a logo that loads late, it only sets a timer whose preview finds no canvas.
  const draw = () => {
    dialog?.update();
    if (dialog) enhanceSliders(dialog.ov);
    clearTimeout(soon);
    soon = window.setTimeout(() => void preview(), QUIET_MS);
  };
  // The way for every control to change the mark: change, keep, redraw. The settings are thus
  // written at each input event, without waiting for the pause.
  const set = (change: Partial<Watermark>) => {
    Object.assign(mark, change);
    writeSetting(SETTING, mark);
    draw();
  };
  // Adds to the photos already there and leaves the one in view where it is.
  const take = (given: readonly File[]) => {
    files.push(...onlyPictures(given, 'Choose photos (JPG, PNG, WebP, HEIC…).'));
    draw();
  };
  const step = (by: number) => {
    // Adding the length keeps the remainder from going negative: back from the first of 5 is (0 −
    // 1 + 5) % 5 = 4, the last one.
    current = (current + by + files.length) % files.length;
    draw();
  };
  const chooseLogo = async () => {
    const [file] = await pickFiles({ accept: QT_IMAGE_ACCEPT, multiple: false });
    if (!file) return;
    try {
      // Assigned only after loading has succeeded, so a file that fails leaves the earlier logo in
      // place.
      logo = { picture: await loadPicture(file), name: file.name };
    } catch {
      showToast('That logo could not be opened.', 'warn');
    }
    draw();
  };

  // Draws the mark on each photo at full size, one after another, and hands over one file or a
  // zip. Only photos that were previewed can be known as broken beforehand; the others that fail
  // are found in the loop and named at the end.
  const save = async () => {
    const photos = files.filter((file) => !broken.has(file));
    const title = photos.length > 1 ? `Watermarking ${photos.length} photos` : 'Watermarking';
    const made: { name: string; data: Blob }[] = [];
    const left: string[] = [];
    try {
      await withBusy(
        title,
        async (job, signal) => {
          await loadDesignFont(mark.font).catch(() => {});
          for (const [i, file] of photos.entries()) {
            try {
              const fmt = defaultPictureFormat(file);
              const { blob } = await renderPicture(await loadPicture(file), {
                fmt,
                q: 0.92,
                draw: (context, W, H) => drawWatermark(context, W, H, mark, logo?.picture ?? null),
                signal,
              });
              // The results are gathered and saved after the loop, so cancelling halfway saves
              // nothing, not even the photos already done.
              made.push({ name: `${fileBaseName(file)} watermarked.${fmt}`, data: blob });
            } catch (error) {
              // Cancelling has to leave the loop, whereas another failure costs only this photo.
              if (isCancel(error)) throw error;
              left.push(file.name);
            }
            job.progress((i + 1) / photos.length);
            // Gives the page a turn between photos, so that it can show the progress and take a
            // click on cancel.
            await yieldToEventLoop();
          }
        },
        { cancellable: true },
      );
    } catch (error) {
      if (!isCancel(error)) throw error;
      showToast('Cancelled.');
      return;
    }
    if (made.length === 0) {
      showToast('Something went wrong while saving. Try fewer photos at once.', 'warn');
      return;
    }
    // Counts what was made, not what was chosen: if one of three photos succeeds, it is saved as
    // it is, without a zip.
    if (made.length === 1) {
      await saveBlob(made[0]!.name, made[0]!.data);
    } else {
      // Photos from different folders can share a name, and so would their entries in the zip.
      // Names and results are matched by index, so both lists must keep their order.
      const names = distinctNames(made.map(({ name }) => name));
      await saveBlob(
        'Watermarked photos.zip',
        await zipMany(made.map(({ data }, i) => ({ name: names[i]!, data }))),
      );
    }
    if (left.length > 0) showToast(`${left.join(', ')} could not be opened.`, 'warn');
  };

  // The key is both the field that is shown and the one that is set. The input gives a string,
  // which must become a number, or the settings would reject it at the next opening and use the
  // default.
  const slider = (id: string, label: string, least: number, most: number, steps: number, key: 'size' | 'op') =>
    qtRow(
      label,
      html`<div class="qtrange"><input type="range" id=${id} min=${least} max=${most} step=${steps} .value=${live(String(mark[key]))}
        @input=${(event: Event) => set({ [key]: Number((event.target as HTMLInputElement).value) })}><output>${mark[key]}%</output></div>`,
      id,
    );

  // Needs at least one photo, as it reads the name of the first or the current one; the body sees
  // to that. Repeating and a single place exclude each other: choosing a place ends the repeating,
  // and while it repeats no place shows as pressed, though the last one is remembered.
  const editor = () => html`
    <div class="qtstage"><canvas id="qtPreview"></canvas></div>
    <p class="qtnav">${
      files.length > 1
        ? html`<button class="btn icon" aria-label="Previous photo" @click=${() => step(-1)}>‹</button>
          <span>${current + 1} of ${files.length} · ${files[current]!.name}</span>
          <button class="btn icon" aria-label="Next photo" @click=${() => step(1)}>›</button>`
        : html`<span>${files[0]!.name}</span>`
    }</p>
    ${qtRow(
      'Watermark',
      qtChips(
        'Watermark',
        [
          ['text', 'Text'],
          ['logo', 'Logo picture'],
        ] as const,
        mark.kind,
        (kind) => set({ kind }),
      ),
    )}
    ${
      mark.kind === 'text'
        ? html`${qtRow(
            'Text',
            html`<input type="text" id="qtWm" maxlength=${LONGEST_TEXT} .value=${live(mark.text)}
              @input=${(event: Event) => set({ text: (event.target as HTMLInputElement).value })}>`,
            'qtWm',
          )}
          ${qtRow(
            'Font',
            qtChips('Font', FONTS, mark.font, (font) => set({ font })),
          )}
          ${qtRow(
            'Colour',
            html`<div class="qtchips">${qtChips('Colour', COLOURS, mark.color, (color) => set({ color }))}
              <input type="color" aria-label="Pick a colour" .value=${live(mark.color)}
                @input=${(event: Event) => set({ color: (event.target as HTMLInputElement).value })}></div>`,
          )}`
        : qtRow(
            'Logo',
            html`<button class="btn" @click=${() => void chooseLogo()}>${
              logo
                ? `Logo: ${logo.name} (choose another)`
                : 'Choose a logo (PNG with a see-through background works best)'
            }</button>`,
          )
    }
    ${qtRow(
      'Position',
      html`<div class="qtchips qtplaces" role="group" aria-label="Position">${WATERMARK_POSITIONS.map(
        ([pos, sign, name]) =>
          html`<button class="chip ${!mark.tile && mark.pos === pos ? 'on' : ''}" data-v=${pos} aria-label=${name}
            aria-pressed=${!mark.tile && mark.pos === pos} @click=${() => set({ pos: pos as WatermarkPosition, tile: false })}>${sign}</button>`,
      )}<button class="chip ${mark.tile ? 'on' : ''}" aria-pressed=${mark.tile} @click=${() => set({ tile: true })}>Repeat across</button></div>`,
    )}
    ${slider('qtSize', 'Size', 2, 30, 0.5, 'size')}
    ${slider('qtOp', 'Opacity', 10, 100, 1, 'op')}
    <label class="check"><input type="checkbox" .checked=${live(mark.shadow)}
      @change=${(event: Event) => set({ shadow: (event.target as HTMLInputElement).checked })}> Soft shadow (readable on any background)</label>`;

  dialog = openDialog({
    title: 'Watermark photos',
    workshop: true,
    sub: "Put your name, website or logo on your photos so they can't be passed off as someone else's. Many photos at once.",
    width: 600,
    takeFiles: take,
    body: () =>
      html`<div class="qt">${
        files.length > 0
          ? editor()
          : qtDropZone({
              label: 'Choose photos',
              sub: 'Pick as many as you like, or drop them here.',
              accept: QT_IMAGE_ACCEPT,
              multiple: true,
              take,
            })
      }</div>`,
    // The download needs a photo not known to be broken and something to draw: a logo, or text
    // that is not blank. With no photos at all, 0 equals 0 and the button is off as well.
    buttons: () => [
      ...(files.length > 0
        ? [
            {
              label: 'Add more',
              cls: 'left',
              onClick: async () => take(await pickFiles({ accept: QT_IMAGE_ACCEPT })),
            },
          ]
        : []),
      { label: 'Close', onClick: (close: () => void) => close() },
      {
        label: files.length > 1 ? `Download all (${files.length})` : 'Download',
        cls: 'primary',
        disabled: files.length === broken.size || (mark.kind === 'logo' ? !logo : !mark.text.trim()),
        onClick: () => void save(),
      },
    ],
    // Clearing the handle first makes a preview that is still waiting for its picture stop at its
    // next check.
    onClose: () => {
      dialog = null;
      clearTimeout(soon);
      pictures.clear();
    },
  });
}
