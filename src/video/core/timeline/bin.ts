/** The imported files, and what can be done with them. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId, formatTime, icon } from '../../../shell';
import { needsProxy } from '../items';
import { vAddMedia } from '../media/import/place-media';
import { libSaveMedia, vMakeProxy } from '../operations';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import { type MediaAction, mediaActions, mediaNotes } from '../tables';
import type { MediaRecord } from '../types';
import { VX } from '../vx';

/** Videos from this width on are called 4K. */
const WIDTH_4K = 3800;

/**
 * Placing the file and selecting what came of it happen inside one `edit`, so they belong to the
 * same undo step. Without a `target`, `vAddMedia` chooses the place itself.
 */
function add(media: MediaRecord, target?: 'ovl'): void {
  edit(() => vSelect(vAddMedia(media, target)));
}

const isPicture = (media: MediaRecord) => media.kind !== 'audio';

export const MEDIA_ACTIONS: readonly MediaAction[] = [
  {
    id: 'audio',
    order: 100,
    label: '+ Audio',
    title: 'Add to a sound track',
    // Sounds get this button, pictures the next two. A missing file gets none of the three.
    shown: (media) => !media.missing && !isPicture(media),
    run: (media) => add(media),
  },
  {
    id: 'v1',
    order: 200,
    label: '+ Main',
    title: 'Add at the end of the main track',
    shown: (media) => !media.missing && isPicture(media),
    run: (media) => add(media),
  },
  {
    id: 'ovl',
    order: 300,
    label: '+ Overlay',
    title: 'Add over the main track, at the playhead',
    shown: (media) => !media.missing && isPicture(media),
    run: (media) => add(media, 'ovl'),
  },
  {
    id: 'lib',
    order: 400,
    icon: 'star',
    label: 'Save to My library',
    // Asked anew at each drawing, so the button shows only while something has been provided for
    // `libSaveMedia`.
    shown: () => libSaveMedia.provided,
    run: (media) => void libSaveMedia(media),
  },
  {
    id: 'proxy',
    order: 500,
    label: 'Smooth copy',
    title: 'Make a smaller copy that plays smoothly while you edit',
    // The button goes away once the file has its `proxyFile`; from then on the tick in the size
    // badge stands for it.
    shown: (media) => vMakeProxy.provided && needsProxy(media) && !media.proxyFile,
    run: (media) => void vMakeProxy(media),
  },
];

/**
 * `needsProxy` decides whether there is a badge at all; the width only chooses its words. Of the
 * files that need a proxy, one 3840 wide reads "4K" and one 2560 wide "HD+".
 */
function sizeBadge(media: MediaRecord): TemplateResult | typeof nothing {
  if (!needsProxy(media)) return nothing;
  const smooth = media.proxyFile !== undefined;
  const title = smooth ? 'Plays from a smooth copy while editing' : 'Large video';
  return html`<span class="badge l" title=${title}>${media.width >= WIDTH_4K ? '4K' : 'HD+'}${smooth ? ' ✓' : ''}</span>`;
}

/**
 * Missing is tested first, so a lost photo reads "Missing" and not "Photo".
 */
function lengthText(media: MediaRecord): string {
  if (media.missing) return 'Missing';
  return media.kind === 'image' ? 'Photo' : formatTime(media.duration, 0);
}

function actionButton(media: MediaRecord, action: MediaAction): TemplateResult {
  const { icon: drawing, label, title } = action;
  // The accessible name carries the file's name too, because the same labels recur for every file.
  // The pressed button is handed to `run` as well, though the actions in this table don't use it.
  return html`<button class="btn ${drawing ? 'icon' : ''}" data-to=${action.id} title=${title ?? label}
    aria-label=${`${label}: ${media.name}`}
    @click=${(event: Event) => action.run(media, event.currentTarget as HTMLElement)}>${drawing ? icon(drawing) : label}</button>`;
}

const BARS = 40;

/** The outline of a sound, in a box of 40 by 25. */
function outline(peaks: Float32Array): TemplateResult {
  const part = peaks.length / BARS;
  const sizes = Array.from({ length: BARS }, (_, i) => {
    // `part` may be a fraction: with 100 peaks it is 2.5, so bar 0 takes peaks 0 and 1, bar 1
    // takes 2 to 4. With fewer peaks than bars the second limit leaves each bar at least one: of
    // 20 peaks, bars 0 and 1 both show peak 0.
    const stretch = peaks.subarray(Math.floor(i * part), Math.max(Math.floor((i + 1) * part), i * part + 1));
    return stretch.reduce((most, peak) => Math.max(most, peak), 0);
  });
  // Bars are scaled to the loudest one. The floor of 0.02 avoids dividing by zero in silence and
  // keeps very faint sounds from filling the whole height.
  const loudest = Math.max(...sizes, 0.02);
  const path = sizes.map((size, i) => {
    // Half a bar's height, from 0.3, which leaves a thin line in silence, up to 8. Around the
    // middle at 12.5, a bar half as loud as the loudest runs from 8.5 to 16.5.
    const half = Math.max(0.3, (size / loudest) * 8);
    return `M${i + 0.2},${(12.5 - half).toFixed(1)}h.6v${(2 * half).toFixed(1)}h-.6z`;
  });
  return html`<svg class="wave" viewBox="0 0 40 25" preserveAspectRatio="none" aria-hidden="true"><path d=${path.join('')}></path></svg>`;
}

/**
 * A thumbnail wins for any kind of file. Without one, sounds show their outline once there are
 * peaks, and everything else an icon.
 */
function picture(media: MediaRecord): unknown {
  if (media.thumb)
    return html`<img class=${media.height > media.width ? 'whole' : ''} src=${media.thumb} alt="" draggable="false">`;
  if (media.kind !== 'audio') return icon(media.kind === 'image' ? 'image' : 'film');
  const { peaks } = media;
  // `guard` compares the array by identity: the outline is computed again only when `peaks` is
  // another array, not when its values change in place.
  return peaks ? guard([peaks], () => outline(peaks)) : icon('music');
}

function file(media: MediaRecord): TemplateResult {
  // An action without a `shown` test is offered for every file.
  const actions = mediaActions.rows().filter((action) => action.shown?.(media) ?? true);
  return html`<div class="vmedia" data-mid=${media.id} title="Drag onto the timeline, or use the buttons">
    <div class="thumb ${media.kind === 'audio' ? 'snd' : ''}">${picture(media)}${sizeBadge(media)}<span class="badge">${lengthText(media)}</span></div>
    <div class="vmadd">${actions.map((action) => actionButton(media, action))}</div>
    <span class="nm" title=${media.name}>${media.name}</span>${mediaNotes.rows().map((note) => note.markup(media) ?? nothing)}
  </div>`;
}

export function drawBin(): void {
  // Hidden files stay in `VX.media`; if all are hidden, the hint appears as if there were none.
  const files = [...VX.media.values()].filter((media) => !media.hiddenInBin);
  render(
    files.length > 0
      ? repeat(files, ({ id }) => id, file)
      : html`<p class="hint">Imported files appear here.</p>`,
    byId('vBin'),
  );
}
