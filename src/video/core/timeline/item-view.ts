/** The boxes of clips, texts and sounds. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { formatTime } from '../../../shell';
import { needsGrade } from '../grade/needs-grade';
import { mediaOf, refKey } from '../items';
import { volumeLineSvg } from '../sound/volume-line';
import { itemLabels } from '../tables';
import { beatTimes } from '../time';
import type { AnyItem, ItemKind, MediaRecord, OverlayClip, SoundItem, TextItem, TimelineClip } from '../types';
import { VX } from '../vx';
import type { Box } from './boxes';
import { filmstripStyle } from './filmstrip';
import { held } from './held';
import { waveTiles } from './waveform';

/** Narrower boxes are plain: a name wouldn't fit, and there may be a thousand of them. */
const PLAIN_BELOW = 16;
/**
 * In pixels. At 2 pixels a second, a clip of one second would measure 2 and is drawn 4 wide, so
 * that it can still be seen and hit.
 */
const NARROWEST = 4;
/** From so many beats on only every fourth is shown. */
const MANY_BEATS = 600;

/** What all boxes of one redraw share. */
export interface Redraw {
  /** Pixels from the timeline's start between which things are drawn. */
  readonly from: number;
  readonly to: number;
  /**
   * Keys made by `refKey` from kind and id together; a bare id won't match.
   */
  readonly marked: ReadonlySet<string>;
  /** Clips whose sound lies on a lane of its own. */
  readonly detached: ReadonlySet<number | undefined>;
}

/** The box in pixels; `from` and `to` are the part of it that is drawn. */
interface Size {
  width: number;
  height: number;
  /**
   * Counted from the left edge of the box, unlike the fields of the same name in `Redraw`, which
   * count from the timeline's start.
   */
  from: number;
  to: number;
}

const nameOf = (media: MediaRecord | undefined) =>
  !media ? 'Missing' : media.missing ? `Missing · ${media.name}` : media.name;

/**
 * The first row with a label wins, so the order of the rows decides when several would name the
 * same item.
 */
function ownLabel(kind: ItemKind, item: AnyItem) {
  for (const row of itemLabels.rows()) {
    const label = row.label(kind, item);
    if (label) return label;
  }
  return null;
}

function clipText(kind: 'v1' | 'ovl', clip: TimelineClip, redraw: Redraw): string {
  if ('adj' in clip && clip.adj) {
    return `Adjustment${clip.mask && clip.mask.type !== 'none' ? ' · mask' : ''}`;
  }
  const name = nameOf(mediaOf(clip));
  if (kind === 'ovl') return name;
  // Each entry is a text or something falsy that is filtered out below. A ramp hides the plain
  // speed, and a detached sound hides "muted". `Number` drops trailing zeros: 1.5 reads "1.5×",
  // not "1.50×".
  const facts = [
    clip.ramp ? 'ramp' : Math.abs(clip.speed - 1) > 1e-6 && `${Number(clip.speed.toFixed(2))}×`,
    clip.rev && 'reversed',
    clip.stab?.on && 'steady',
    redraw.detached.has(clip.id) ? 'sound detached' : clip.mute && 'muted',
    needsGrade(clip) && 'graded',
  ];
  return [name, ...facts.filter(Boolean)].join(' · ');
}

function soundText(sound: SoundItem): string {
  const facts = [sound.duck && 'ducks', sound.beats && `${Math.round(sound.beats.bpm)} BPM`];
  return [nameOf(mediaOf(sound)), ...facts.filter(Boolean)].join(' · ');
}

function textText({ shape, text }: TextItem): string {
  // Only the first line is shown; if that is empty, "Text" stands in, even when later lines have
  // words.
  return `${shape ? '▢ ' : ''}${text.split('\n')[0] || 'Text'}`;
}

/** One dot for each moment at which something is set. */
function keyframeDots(item: TimelineClip | TextItem, offset: number): TemplateResult[] | typeof nothing {
  const lists = Object.values(item.kf ?? {});
  if (lists.length === 0) return nothing;
  // Rounded to milliseconds, so that keyframes of several properties at one moment share a dot:
  // 1.0001 and 1.0004 both become 1.
  const times = new Set(lists.flat().map(({ t }) => Math.round(t * 1000) / 1000));
  return [...times].map(
    (t) => html`<i class="kfd" style=${`left:${((t - offset) * VX.pps).toFixed(1)}px`}></i>`,
  );
}

function beatTicks(sound: SoundItem, size: Size): TemplateResult[] | typeof nothing {
  if (!sound.beats) return nothing;
  // Beats in the whole sound, not just the drawn part, so the density stays the same while
  // scrolling. 300 seconds at 120 BPM make 600, which is enough for every fourth.
  const all = ((sound.out - sound.in) * sound.beats.bpm) / 60;
  const at = (x: number) => sound.start + x / VX.pps;
  return beatTimes(sound, all >= MANY_BEATS ? 4 : 1, at(size.from), at(size.to)).map(
    (t) => html`<i class="vbeat" style=${`left:${((t - sound.start) * VX.pps).toFixed(1)}px`}></i>`,
  );
}

function filmstrip(clip: TimelineClip, offset: number, { width, height, from }: Size) {
  const strip = mediaOf(clip)?.strip;
  if (!strip) return nothing;
  const style = () => filmstripStyle(clip, width, height, offset, from);
  // `guard` calls `style` again only when one of these values differs from the last redraw. Items
  // are changed in place, so the clip itself would look unchanged; whatever else `filmstripStyle`
  // comes to read has to be added here, or the strip goes stale.
  const seen = [strip, VX.pps, clip.in, clip.out, clip.speed, clip.ramp, clip.rev, offset, width, height, from];
  return html`<i class="vstrip" style=${guard(seen, style)}></i>`;
}

function waveform(sound: SoundItem, { height, from, to }: Size) {
  const media = mediaOf(sound);
  if (!media) return nothing;
  // Width of what is trimmed off at the start. With `in` at 3, speed 2 and 100 pixels a second it
  // is 150: the wave moves left by that much, and the drawn range moves right by as much to match.
  const shift = (sound.in * VX.pps) / (sound.speed ?? 1);
  return html`<div class="vwave" style=${`left:${(-shift).toFixed(1)}px`}>${waveTiles(
    sound,
    media,
    height,
    from + shift,
    to + shift,
  )}</div>`;
}

/** What a box shows under its name. */
function content(kind: ItemKind, item: AnyItem, offset: number, size: Size, redraw: Redraw) {
  if (kind === 'text') return keyframeDots(item as TextItem, offset);
  // A function, so that the line is worked out only where it is shown: for sounds, and for clips
  // while they are selected.
  const volume = () =>
    volumeLineSvg(kind, item as SoundItem | TimelineClip, size.width, size.height, offset) || nothing;
  if (kind === 'audio') {
    return [waveform(item as SoundItem, size), beatTicks(item as SoundItem, size), volume()];
  }
  const clip = item as TimelineClip;
  // Adjustment layers have no strip and no volume line, just their dots.
  if ((clip as OverlayClip).adj) return keyframeDots(clip, offset);
  const selected = redraw.marked.has(refKey({ kind, id: clip.id }));
  return [filmstrip(clip, offset, size), selected ? volume() : nothing, keyframeDots(clip, offset)];
}

function textOf(kind: ItemKind, item: AnyItem, redraw: Redraw): string {
  if (kind === 'text') return textText(item as TextItem);
  return kind === 'audio' ? soundText(item as SoundItem) : clipText(kind, item as TimelineClip, redraw);
}

export function itemBox(kind: ItemKind, box: Box, height: number, redraw: Redraw): TemplateResult {
  const { item, offset } = box;
  const left = box.from * VX.pps;
  const width = Math.max(NARROWEST, (box.to - box.from) * VX.pps);
  // `held.lifted` carries an id without a kind, and is set by dragging on the main track, hence
  // the check for `v1`.
  const lifted = held.lifted?.id === item.id && kind === 'v1' ? held.lifted : null;
  const own = ownLabel(kind, item);
  const marked = redraw.marked.has(refKey({ kind, id: item.id }));
  const cls = `vitem${marked ? ' cur' : ''}${lifted ? ' drag' : ''}${'adj' in item && item.adj ? ' adj' : ''}${
    'cap' in item && item.cap ? ' cap' : ''
  }${own?.cls ? ` ${own.cls}` : ''}`;
  const style = `left:${(left + (lifted?.by ?? 0)).toFixed(1)}px;width:${width.toFixed(1)}px`;
  // Plain boxes keep `data-kind` and `data-id`, by which `itemUnder` finds their item, but can't
  // take the focus with Tab.
  if (width < PLAIN_BELOW) {
    return html`<div class=${cls} data-kind=${kind} data-id=${item.id} style=${style}></div>`;
  }
  // A row may give just a class; the usual text is used then.
  const text = own?.text ?? textOf(kind, item, redraw);
  // The drawn range, cut to the box and counted from its left edge. A box at 1000 that is 500
  // wide, with 1200 to 2000 being drawn, gets 200 to 500.
  const size = {
    width,
    height,
    from: Math.max(0, redraw.from - left),
    to: Math.min(width, redraw.to - left),
  };
  const linked = 'link' in item && item.link !== undefined;
  // The shortcuts named here are handled in `onItemKey`; the two have to be changed together.
  return html`<div class=${cls} data-kind=${kind} data-id=${item.id} style=${style} tabindex="0" role="button"
    title=${linked ? 'Linked to its picture' : nothing} aria-label=${`${text}, ${formatTime(box.from, 1)} to ${formatTime(box.to, 1)}`} aria-pressed=${marked}
    aria-keyshortcuts="Enter Alt+ArrowLeft Alt+ArrowRight Alt+ArrowUp Alt+ArrowDown">${content(kind, item, offset, size, redraw)}<span class="nm">${linked ? '⛓ ' : ''}${text}</span><i class="vh l"></i><i class="vh r"></i></div>`;
}
