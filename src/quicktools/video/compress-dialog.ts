/** Makes a video smaller: below a size that somebody has named, or by a step of quality. */
import { html, nothing } from 'lit-html';
import { type DialogHandle, saveBlob, showToast } from '../../shell';
import { type MediaRecord, pictureRate } from '../../video/core';
import { qtChips, qtDone, qtRow, sizeText } from '../frame';
import {
  type CompressAim,
  type CompressPlan,
  type CompressQuality,
  compressPlan,
  firstSize,
  MB,
  type PictureSide,
  sizesFor,
} from './compress-plan';
import { qtFrameRate, qtSourceMbps, type Source } from './measures';
import { fileNameOf, qtRenderVideo, soundNote } from './save-video';
import { qtOut, qtVideoDialog, qtWarning, sizeOf } from './video-dialog';

/**
 * The percentages in the labels follow `SHARES` of the plan, 0.62, 0.4 and 0.24 of the source's
 * bits, so change both together.
 */
const QUALITIES = [
  ['high', 'High · about 40% smaller'],
  ['mid', 'Balanced · about 60% smaller'],
  ['small', 'Smallest · about 75% smaller'],
] as const;
/**
 * With 0, `compressPlan` goes down its ladder of sizes until the bits suffice; the others are
 * upper bounds for the shorter side, and a smaller film keeps its own.
 */
const SIDES = [
  [0, 'Best that fits'],
  [1080, '1080p'],
  [720, '720p'],
  [480, '480p'],
] as const;
const LEAST_MB = 0.1;
/** Mbit/s of videos that have little left to give. */
const SMALL_ALREADY = 1.2;
/**
 * An estimate from this part of the source's bytes on counts as no real gain.
 */
const HARDLY_SMALLER = 0.97;
const MOST_TRIES = 3;
/** What the next try aims below the size, since the last one missed it. */
const CAREFUL = 0.95;

/** Renders until the file is below the limit, or three times. None when it was cancelled or failed. */
async function renderWithin(limit: number, { W, H, fps, vmb, abr }: CompressPlan, name: string) {
  let mbps = vmb;
  for (let tries = 1; ; tries++) {
    const file = await qtRenderVideo({ name, size: [W, H], fps, mbps, abr });
    // The only way out of the loop. The third file is returned even when it is over the limit, so
    // the caller has to compare the size again. With an endless limit, as for a step of quality,
    // the first file is taken.
    if (!file || file.size <= limit || tries === MOST_TRIES) return file;
    // Scales by how far the file missed: 11 MB for a limit of 10 MB turns 4 Mbit/s into 4 × 0.909
    // × 0.95, about 3.45. Only the picture pays for it; its size, its pace and the sound's rate
    // stay as planned.
    mbps *= (limit / file.size) * CAREFUL;
    showToast(`A little over ${sizeText(limit)}, making it once more to fit…`);
  }
}

async function compress(source: Source, aim: CompressAim, side: PictureSide, again: () => void): Promise<void> {
  const limit = aim.mode === 'size' ? aim.mb * MB : Number.POSITIVE_INFINITY;
  const plan = compressPlan(source, aim, side);
  const name = `${source.media.name} compressed`;
  const file = await renderWithin(limit, plan, name);
  if (!file) return;
  const saved = fileNameOf(name, file);
  await saveBlob(saved, file);
  // Can be 0 or negative when the new file is no smaller, which is why the text below asks for
  // more than 0.
  const less = Math.round((1 - file.size / source.bytes) * 100);
  qtDone({
    title: 'Your video is smaller',
    big: `${sizeText(source.bytes)} → ${sizeText(file.size)}`,
    lines: [
      less > 0
        ? `${less}% smaller · ${sizeOf([plan.W, plan.H])}`
        : 'It could not get smaller than the original.',
      ...(file.size > limit ? ['It is still a little over your size. Try a lower picture size.'] : []),
      ...(await soundNote(file)),
    ],
    again: { label: 'Compress another', fn: again },
    blob: file,
    name: saved,
  });
}

export function compressDialog(source: Source, again: () => void): void {
  const { bytes } = source;
  const sizes = sizesFor(bytes);
  // Holds the size and the quality side by side, so that going from one mode to the other and back
  // loses neither. It also serves as the `CompressAim` for the plan.
  const choice = {
    mode: 'size' as CompressAim['mode'],
    mb: firstSize(bytes),
    quality: 'mid' as CompressQuality,
    side: 0 as PictureSide,
  };
  // Stays null until `qtVideoDialog` has returned, hence the `?.` wherever it is used.
  let dialog: DialogHandle | null = null;
  const set = (change: Partial<typeof choice>) => {
    Object.assign(choice, change);
    dialog?.update();
  };
  // The template sets only the `value` attribute, which no longer shows once somebody has typed
  // into the field. So a chip, or leaving the field, writes the number into it directly.
  const showSize = () => {
    const field = dialog?.ov.querySelector<HTMLInputElement>('#qtMB');
    if (field) field.value = String(choice.mb);
  };

  // No chips when no usual limit lies below 97% of the file's size. While somebody types, the
  // field is left alone and only the choice follows: an empty field or 0 counts as 1 MB, and 0.04
  // is raised to 0.1. The field shows the corrected number on `change`.
  const sizeRows = () => html`
    ${
      sizes.length > 0
        ? qtRow(
            'Size',
            qtChips('Size', sizes, choice.mb, (mb) => {
              set({ mb });
              showSize();
            }),
          )
        : nothing
    }
    ${qtRow(
      'Exact size',
      html`<div class="qtnum"><input type="number" id="qtMB" min=${LEAST_MB} step="0.1" value=${choice.mb}
        @input=${(event: Event) => set({ mb: Math.max(LEAST_MB, Number((event.target as HTMLInputElement).value) || 1) })}
        @change=${showSize}>MB</div>`,
      'qtMB',
    )}`;

  // That there is little to gain is told first; a soft picture is mentioned only when the file
  // would really shrink.
  const warning = (plan: CompressPlan) => {
    const isSmallAlready = choice.mode === 'quality' && qtSourceMbps(source) < SMALL_ALREADY;
    if (isSmallAlready || plan.est >= HARDLY_SMALLER * bytes)
      return qtWarning('This video is already well compressed, so it will not get much smaller.');
    if (!plan.tooLow) return nothing;
    return qtWarning(
      'That size is very small for this length of video, so the picture will look soft. A bigger size or a shorter video looks better.',
    );
  };

  // The plan is worked out anew whenever the rows are drawn, so the warning and the expected size
  // fit the current choice.
  const rows = () => {
    const plan = compressPlan(source, choice, choice.side);
    return html`
      ${qtRow(
        'Aim for',
        qtChips(
          'Aim for',
          [
            ['size', 'A file size'],
            ['quality', 'A quality'],
          ] as const,
          choice.mode,
          (mode) => set({ mode }),
        ),
      )}
      ${
        choice.mode === 'size'
          ? sizeRows()
          : qtRow(
              'Quality',
              qtChips('Quality', QUALITIES, choice.quality, (quality) => set({ quality })),
            )
      }
      ${qtRow(
        'Picture size',
        qtChips('Picture size', SIDES, choice.side, (side) => set({ side })),
      )}
      ${warning(plan)}
      ${qtOut(`${sizeText(bytes)} → about`, sizeText(plan.est), `${sizeOf([plan.W, plan.H])} · ${plan.fps} fps`)}`;
  };

  dialog = qtVideoDialog({
    title: 'Compress a video',
    source,
    rows,
    go(close) {
      close();
      // Gets a copy, so the aim stays as it was at this moment while the renders go on.
      void compress(source, { ...choice }, choice.side, again);
    },
  });
}

/** The plan for a file, for scripts: `value` is a size in megabytes in mode "size", else a step of quality. */
export async function qtCompressPlan(
  media: MediaRecord,
  mode: string,
  value: number | string,
  picture: number | string = 'auto',
): Promise<CompressPlan> {
  const source = { media, bytes: media.file.size, fps: qtFrameRate(await pictureRate(media)) };
  // A value that is no known step falls back to the middle one, and any mode but "size" is taken
  // as quality.
  const quality = QUALITIES.find(([key]) => key === value)?.[0] ?? 'mid';
  const aim: CompressAim = mode === 'size' ? { mode, mb: Number(value) } : { mode: 'quality', quality };
  // 'auto' is not a number, so it becomes 0, the size that suits the bits; '720' becomes 720.
  return compressPlan(source, aim, (Number(picture) || 0) as PictureSide);
}
