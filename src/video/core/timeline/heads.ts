/** The lanes' names and switches, at the left of the timeline. */
import { html, type TemplateResult } from 'lit-html';
import { type ContextMenuItem, icon, showContextMenu, showToast } from '../../../shell';
import { renderTimeline, vPause } from '../operations';
import { edit } from '../project/undo';
import { trackSwitch, VX } from '../vx';
import type { Lane } from './lanes';

/**
 * Unlike `flip`, this makes no undo step. The redraw is what brings the magnet button up to date.
 */
export function switchSnapping(): void {
  VX.snap = !VX.snap;
  renderTimeline();
  showToast(VX.snap ? 'Snapping on' : 'Snapping off');
}

/**
 * A name without an entry counts as on, so its first press stores `true`, which means hidden or
 * muted. The tracks are replaced by a copy, and the previous object stays as it was.
 */
function flip(name: string): void {
  vPause();
  edit(() => {
    VX.tracks = { ...VX.tracks, [name]: !VX.tracks[name] };
  });
}

/**
 * `on` and `off` are the icons for the two states. `title` names the press that hides or mutes,
 * `undo` the one that takes it back.
 */
const LOOKS = {
  hide: { on: 'eye', off: 'eyeoff', title: 'Hide track', undo: 'Show track' },
  mute: { on: 'vol', off: 'mute', title: 'Mute track', undo: 'Unmute track' },
} as const;

interface Switch {
  readonly name: string;
  readonly off: boolean;
  readonly icon: string;
  /** What a press does now. */
  readonly title: string;
  /** What is on while the switch is pressed. */
  readonly label: string;
}

/** Sounds can't be hidden, texts not muted. */
function switchesOf({ kind, lane, label }: Lane): Switch[] {
  // An audio lane is left with mute, a text lane with hide, and lanes of other kinds get both.
  const offered = (['hide', 'mute'] as const).filter((what) => kind !== (what === 'hide' ? 'audio' : 'text'));
  return offered.map((what) => {
    const name = trackSwitch(what, kind, lane);
    const off = Boolean(VX.tracks[name]);
    const look = LOOKS[what];
    return {
      name,
      off,
      icon: off ? look.off : look.on,
      title: off ? look.undo : look.title,
      label: `${look.title} ${label}`,
    };
  });
}

function switchButton({ name, off, icon: drawing, title, label }: Switch): TemplateResult {
  // The accessible name stays the same in both states and `aria-pressed` tells them apart; only
  // the tooltip and the icon change.
  return html`<button class="btn icon ${off ? 'off' : ''}" data-tk=${name} title=${title} aria-label=${label}
    aria-pressed=${off} @click=${() => flip(name)}>${icon(drawing)}</button>`;
}

/** Where the heads are too narrow for the buttons, the lane's name opens them. */
function openSwitches(event: Event, lane: Lane): void {
  const { left, bottom } = (event.currentTarget as HTMLElement).getBoundingClientRect();
  // The rows are built at the press, so they show the switches as they are then, and each goes
  // through the same `flip` as the buttons.
  const rows = switchesOf(lane).map(
    ({ name, icon: drawing, title }): ContextMenuItem => [drawing, title, '', () => flip(name), true],
  );
  showContextMenu(rows, left, bottom);
}

/**
 * Each head takes its lane's height, to stay level with it. A spare lane has only its label. The
 * name button is marked off as soon as one of the switches is, which tells that something is
 * hidden or muted even where the switches don't fit.
 */
function laneHead(lane: Lane): TemplateResult {
  if (lane.spare)
    return html`<div class="vhd spare" style=${`height:${lane.h}px`}><span>${lane.label}</span></div>`;
  const switches = switchesOf(lane);
  return html`<div class="vhd" style=${`height:${lane.h}px`}><span>${lane.label}</span>
    <button class="vhn ${switches.some(({ off }) => off) ? 'off' : ''}" aria-label="Track ${lane.label}"
      aria-haspopup="menu" @click=${(event: Event) => openSwitches(event, lane)}>${lane.label}</button>
    ${switches.map(switchButton)}</div>`;
}

/**
 * The first row, beside the ruler, holds the snapping button; the lanes' heads follow in the order
 * given.
 */
export function laneHeads(lanes: readonly Lane[]): TemplateResult {
  return html`<div class="vhd ruler"><span></span><button class="btn icon ${VX.snap ? 'on' : ''}" id="vSnapB"
      title="Snapping (N)" aria-label="Snapping" aria-pressed=${VX.snap} @click=${switchSnapping}>${icon('magnet')}</button></div>
    ${lanes.map(laneHead)}`;
}
