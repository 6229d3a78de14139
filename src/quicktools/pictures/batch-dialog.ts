/** Converts, resizes or compresses many pictures at once. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { writesWebp } from '../../image/core';
import {
  type BusyJob,
  clamp,
  type DialogHandle,
  enhanceSliders,
  icon,
  isCancel,
  openDialog,
  orCancelled,
  pickFiles,
  saveBlob,
  withBusy,
  zipMany,
} from '../../shell';
import { type Choice, onlyPictures, QT_IMAGE_ACCEPT, qtChips, qtDropZone, qtRow, sizeText } from '../frame';
import { type BatchFile, PictureBatch } from './batch';
import { type BatchMode, type BatchSettings, coloursAt, distinctNames, gainText } from './plan';
import type { PictureFit, PictureFormat } from './render';

interface ModeTexts {
  title: string;
  lead: string;
  /** Before the choice of a format. */
  format: string;
  /**
   * Where the quality slider stands at first; it runs from 30 to 100.
   */
  quality: number;
  /**
   * Used when more than one picture is saved; a single one keeps its own name.
   */
  archive: string;
}

const MODES: Readonly<Record<BatchMode, ModeTexts>> = {
  convert: {
    title: 'Convert images',
    lead: 'Turn HEIC, WebP, PNG, JPG, AVIF, GIF, BMP and SVG pictures into JPG, PNG or WebP. Many at once.',
    format: 'Convert to',
    quality: 92,
    archive: 'Converted images.zip',
  },
  resize: {
    title: 'Resize images',
    lead: 'Make pictures bigger or smaller, by percentage or to an exact size in pixels. Many at once.',
    format: 'Save as',
    quality: 90,
    archive: 'Resized images.zip',
  },
  compress: {
    title: 'Compress images',
    lead: 'Make photos and pictures smaller for websites, email and uploads, with almost no visible difference.',
    format: 'Save as',
    quality: 75,
    archive: 'Compressed images.zip',
  },
};

const SIDES = [3840, 2560, 1920, 1280, 800] as const;
/**
 * Quick choices; the field beside them takes anything from 1 to 1000.
 */
const PERCENTS = [25, 50, 75, 150, 200] as const;
const FITS: readonly Choice<PictureFit>[] = [
  ['crop', 'Crop to fill'],
  ['fit', 'Fit inside'],
  ['stretch', 'Stretch'],
];

/**
 * WebP is offered only where the browser can write it. Converting has no "Keep the format", since
 * a new format is its whole point.
 */
function formatsFor(mode: BatchMode): Choice<BatchSettings['fmt']>[] {
  const webp = writesWebp();
  if (mode === 'convert') return [['jpg', 'JPG'], ['png', 'PNG'], ...(webp ? [['webp', 'WebP'] as const] : [])];
  const small: Choice<BatchSettings['fmt']>[] = webp ? [['webp', 'WebP (smallest)']] : [];
  return [['keep', 'Keep the format'], ['jpg', 'JPG'], ...small, ['png', 'PNG']];
}

export interface ImageBatchOptions {
  /** The format that is chosen at first. */
  to?: PictureFormat;
  /**
   * Title and lead replace those of the mode, so a link can name its own conversion.
   */
  title?: string;
  lead?: string;
  files?: readonly File[];
}

/**
 * Opens the dialog and returns its overlay element. `settings` is one object that the controls
 * change in place and the batch is given too; the batch calls `draw` when there is something new
 * to show. Zero means "not set" here: `max` 0 keeps the size, and `W` or `H` 0 shows as "auto".
 */
export function qtImageBatch(mode: BatchMode, options: ImageBatchOptions = {}): HTMLElement {
  const texts = MODES[mode];
  const settings: BatchSettings = {
    fmt: options.to ?? (mode === 'convert' ? 'jpg' : 'keep'),
    quality: texts.quality,
    max: 0,
    by: 'percent',
    percent: 50,
    W: 0,
    H: 0,
    keepShape: true,
    fit: 'crop',
    typed: 'W',
  };
  // null until the dialog has opened and again once it has closed, so `draw` can be called at
  // either time.
  let dialog: DialogHandle | null = null;
  let saving: BusyJob | null = null;
  const draw = () => {
    // While a download waits for unfinished pictures, each redraw also moves the bar of the busy
    // dialog.
    saving?.progress(batch.share);
    dialog?.update();
    // After the update, because a redraw can bring in a new slider: the quality row is missing for
    // PNG and returns with JPG.
    if (dialog) enhanceSliders(dialog.ov);
  };
  // Made before the dialog, whose body and buttons read its files when they are first drawn.
  const batch = new PictureBatch(mode, settings, draw);

  const take = (given: readonly File[]) => {
    const pictures = onlyPictures(given, 'Choose picture files (JPG, PNG, WebP, HEIC…).');
    if (pictures.length > 0) batch.add(pictures);
  };
  // Controls change settings through here, so no change is left without a new start of the batch.
  // Typing and dragging pass `soon`, as they send many changes in a row; a chip sends one.
  const set = (change: Partial<BatchSettings>, when?: { soon: boolean }) => {
    Object.assign(settings, change);
    batch.start(when);
  };

  const setSide = (side: 'W' | 'H', event: Event) => {
    const typed = Number((event.target as HTMLInputElement).value);
    // An empty, negative or unreadable field gives 0, which stands for "auto". Rounding comes
    // before the limits, so 0.4 becomes 1 and not 0.
    const pixels = typed > 0 ? clamp(Math.round(typed), 1, 20_000) : 0;
    const change: Partial<BatchSettings> = { [side]: pixels, typed: side };
    const { first } = batch;
    // The first picture sets the proportions for the fields. If it is 4000 × 3000, a typed width
    // of 800 puts 800 × 0.75 = 600 into the height. Clearing one side clears the other as well.
    if (settings.keepShape && first) {
      const [other, ratio] =
        side === 'W'
          ? (['H', first.height / first.width] as const)
          : (['W', first.width / first.height] as const);
      change[other] = Math.round(pixels * ratio);
    }
    set(change, { soon: true });
  };
  const exactly = () => {
    const { first } = batch;
    // Fills in the size of the first picture only when both sides are unset, so sizes typed
    // earlier survive a switch to percentage and back.
    const sizes = !settings.W && !settings.H && first ? { W: first.width, H: first.height } : {};
    set({ by: 'exact', ...sizes });
  };

  const sideField = (side: 'W' | 'H', label: string) =>
    html`<label class="qtnum">${label}<input type="number" id="qt${side}" min="1" max="20000" placeholder="auto"
      .value=${live(settings[side] ? String(settings[side]) : '')} @input=${(event: Event) => setSide(side, event)}></label>`;

  // How to fill another shape is asked only when both sides are set and the proportions are not
  // kept; otherwise the shape can't differ.
  const resizing = () => html`
    ${qtRow(
      'Resize by',
      qtChips(
        'Resize by',
        [
          ['percent', 'Percentage'],
          ['exact', 'Exact size'],
        ] as const,
        settings.by,
        (by) => (by === 'exact' ? exactly() : set({ by })),
      ),
    )}
    ${
      settings.by === 'percent'
        ? qtRow(
            'Size',
            html`<div class="qtchips">${qtChips(
              'Size',
              PERCENTS.map((percent) => [percent, `${percent}%`] as const),
              settings.percent,
              (percent) => set({ percent }),
            )}<span class="qtnum"><input type="number" id="qtPercent" aria-label="Percentage" min="1" max="1000"
              .value=${live(String(settings.percent))} @input=${(event: Event) => {
                const percent = Number((event.target as HTMLInputElement).value);
                if (percent > 0) set({ percent: clamp(percent, 1, 1000) }, { soon: true });
              }}>%</span></div>`,
          )
        : html`${qtRow('Size', html`<div class="qtchips">${sideField('W', 'Width')}${sideField('H', 'Height')}</div>`)}
          ${qtRow(
            '',
            html`<label class="check"><input type="checkbox" id="qtShape" .checked=${live(settings.keepShape)}
              @change=${(event: Event) => set({ keepShape: (event.target as HTMLInputElement).checked })}> Keep the proportions</label>`,
          )}
          ${
            !settings.keepShape && settings.W && settings.H
              ? qtRow(
                  'Other shape',
                  qtChips('Other shape', FITS, settings.fit, (fit) => set({ fit })),
                )
              : nothing
          }`
    }`;

  const largestSide = () =>
    qtRow(
      'Largest side',
      html`<select id="qtMax" @change=${(event: Event) => set({ max: Number((event.target as HTMLSelectElement).value) })}>
        <option value="0">Keep the size</option>${SIDES.map((side) => html`<option value=${side}>${side} px</option>`)}</select>`,
      'qtMax',
    );

  const quality = () => {
    const isPng = settings.fmt === 'png';
    // PNG has no quality setting. When compressing, the same slider lowers the number of colours
    // instead, and a count of 0 reads "All".
    if (isPng && mode !== 'compress') return nothing;
    const colours = coloursAt(settings.quality) || 'All';
    return qtRow(
      isPng ? 'Colours' : 'Quality',
      html`<div class="qtrange"><input type="range" id="qtQuality" min="30" max="100" .value=${live(String(settings.quality))}
        @input=${(event: Event) => set({ quality: Number((event.target as HTMLInputElement).value) }, { soon: true })}>
        <output id="qtQuality-v">${isPng ? colours : settings.quality}</output></div>`,
      'qtQuality',
    );
  };

  // Called for pictures without an error. No result yet means work is going on; a kept original
  // has no new size to show.
  const outcome = ({ file, moves, result }: BatchFile) => {
    if (!result) return 'Working…';
    if (result.kept) return moves ? 'Kept original, since it moves' : 'Kept original';
    const { blob, W, H } = result;
    return `${sizeText(file.size)} → ${sizeText(blob.size)} · ${W} × ${H}${moves ? ' · its first picture' : ''}`;
  };
  // An error takes the place of the outcome, and its warning sign shows only where there is no
  // thumbnail. A picture that grew is marked "grown" instead of "gain".
  const row = (entry: BatchFile): TemplateResult => {
    const { file, thumb, error, result } = entry;
    return html`<li class="qtfile">
    ${thumb ? html`<img src=${thumb} alt="">` : html`<span class="no">${error ? icon('warn') : nothing}</span>`}
    <div><b title=${file.name}>${file.name}</b><small class=${error ? 'bad' : ''}>${
      error ?? outcome(entry)
    }</small></div>
    ${
      result && !result.kept
        ? html`<span class=${result.blob.size < file.size ? 'gain' : 'grown'}>${gainText(file.size, result.blob.size)}</span>`
        : nothing
    }</li>`;
  };

  // Both sums cover the finished pictures alone, so they compare like with like while others are
  // still being made. From 4 MB to 1 MB reads "75% smaller"; if the total didn't shrink, the
  // percentage is left out, which also avoids dividing by zero.
  const summary = () => {
    const { ready, files } = batch;
    const sum = (sizes: number[]) => sizes.reduce((all, size) => all + size, 0);
    const before = sum(ready.map(({ file }) => file.size));
    const after = sum(ready.map(({ result }) => result!.blob.size));
    const less = after < before ? ` (${Math.round(100 - (100 * after) / before)}% smaller)` : '';
    const failed = files.filter(({ error }) => error).length;
    return html`<p class="qtsum" role="status"><b>${ready.length} of ${files.length} ready</b>${
      ready.length > 0 ? ` · ${sizeText(before)} → ${sizeText(after)}${less}` : ''
    }${failed > 0 ? html` · <span class="bad">${failed} couldn't be made</span>` : nothing}</p>`;
  };

  // The drop zone goes once there are files; more can still be dropped on the dialog or picked
  // with "Add more".
  const body = () => html`<div class="qt">
    ${
      batch.files.length === 0
        ? qtDropZone({
            label: 'Choose pictures',
            sub: 'Pick as many as you like, or drop them here. They stay on your device.',
            accept: QT_IMAGE_ACCEPT,
            multiple: true,
            take,
          })
        : nothing
    }
    ${qtRow(
      texts.format,
      qtChips(texts.format, formatsFor(mode), settings.fmt, (fmt) => set({ fmt })),
    )}
    ${mode === 'resize' ? resizing() : largestSide()}
    ${quality()}
    ${batch.files.length > 0 ? html`<ul class="qtfiles">${batch.files.map(row)}</ul>${summary()}` : nothing}
  </div>`;

  /** False: the user doesn't want to wait for what is still being made. */
  const finished = async () => {
    if (!batch.waiting) return true;
    try {
      await withBusy(
        'Finishing your pictures',
        (job, signal) => {
          // Hands the job to `draw`, which reports the progress from here on.
          saving = job;
          return orCancelled(batch.finish(), signal);
        },
        { cancellable: true, after: 300 },
      );
      return true;
    } catch (error) {
      // Cancelling is an answer and gives false; other errors go on to the caller.
      if (!isCancel(error)) throw error;
      return false;
    } finally {
      saving = null;
    }
  };
  let isAsked = false;
  const download = async () => {
    // Whoever presses again while the pictures are being finished wants them once.
    if (isAsked) return;
    isAsked = true;
    // Reset when the waiting ends, even by an error or a cancel; otherwise the button would stay
    // dead.
    const isFinished = await finished().finally(() => (isAsked = false));
    // Checked after the wait, since the last pictures may all have failed.
    if (!isFinished || batch.ready.length === 0) return;
    const results = batch.ready.map(({ result }) => result!);
    // Pictures from different folders can share a name, and two entries of one name in an archive
    // would overwrite each other when unpacked.
    const names = distinctNames(results.map(({ name }) => name));
    if (results.length === 1) await saveBlob(names[0]!, results[0]!.blob);
    else
      await saveBlob(
        texts.archive,
        await zipMany(results.map(({ blob }, i) => ({ name: names[i]!, data: blob }))),
      );
  };

  dialog = openDialog({
    title: options.title ?? texts.title,
    sub: options.lead ?? texts.lead,
    width: 580,
    body,
    takeFiles: take,
    // A function, since the count and the disabled state depend on the files of the moment.
    buttons: () => {
      // Counts what hasn't failed, including pictures still being made, because the download waits
      // for those. With five files and one failure the button reads "Download all (4)".
      const { length } = batch.files.filter(({ error }) => !error);
      return [
        ...(batch.files.length > 0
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
          label: length > 1 ? `Download all (${length})` : 'Download',
          cls: 'primary',
          disabled: length === 0,
          onClick: () => void download(),
        },
      ];
    },
    onClose: () => {
      // Cleared before the batch ends, so that a late call of `draw` doesn't update a closed
      // dialog.
      dialog = null;
      batch.end();
    },
  });
  // The first drawing didn't go through `draw`, so its sliders are prepared here.
  enhanceSliders(dialog.ov);
  // Given files are taken last, when `dialog` is set and `draw` can show them.
  if (options.files?.length) take(options.files);
  return dialog.ov;
}
