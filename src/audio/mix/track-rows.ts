/** A row per track: its controls, and the lane with its clip. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { formatTime, icon } from '../../shell';
import { renameTrack, setGain, setPan, toggleMute, toggleSolo } from './commands';
import { mixEdited } from './history';
import {
  onLaneDoubleClick,
  onLaneKey,
  onLaneMenu,
  onLanePointerCancel,
  onLanePointerDown,
  onLanePointerMove,
  onLanePointerUp,
} from './lane-pointer';
import { clipEnd, type MixTrack, MX, mixRate } from './state';
import { openTrackMenu } from './track-menu';
import { formatDb, formatPan } from './track-text';

/**
 * `key` is both the field of the track that is shown and the data-k mark on the input. `set` gets
 * the track as an argument, so one table serves every row.
 */
interface TrackSlider {
  key: 'gain' | 'pan';
  label: string;
  name: string;
  min: number;
  max: number;
  step: number;
  show(value: number): string;
  set(track: MixTrack, value: number): void;
}

/**
 * The upper volume limit and both pan limits are the ones snapshot.ts clamps to when it reads a
 * project. Going past them here would give values that don't survive being read back.
 */
const SLIDERS: readonly TrackSlider[] = [
  { key: 'gain', label: 'Vol', name: 'Volume', min: -40, max: 12, step: 0.5, show: formatDb, set: setGain },
  { key: 'pan', label: 'Pan', name: 'Pan', min: -1, max: 1, step: 0.05, show: formatPan, set: setPan },
];

/**
 * While the slider moves, each input event goes to `set`; mixEdited waits for the change event, so
 * a whole drag doesn't report an edit at every step.
 */
function slider(track: MixTrack, { key, label, name, min, max, step, show, set }: TrackSlider) {
  // The track's id keeps label and input paired within their own row: track 3 gets m-gain-3, and
  // its output m-gain-3-o.
  const id = `m-${key}-${track.id}`;
  return html`<div class="field">
    <div class="frow"><label for=${id}>${label}</label><output id="${id}-o">${show(track[key])}</output></div>
    <input type="range" id=${id} data-k=${key} aria-label=${name} min=${min} max=${max} step=${step}
      .value=${String(track[key])}
      @input=${(event: Event) => set(track, (event.target as HTMLInputElement).valueAsNumber)}
      @change=${mixEdited}>
  </div>`;
}

function nameField(track: MixTrack) {
  // Writes back the name the track has after renameTrack, which need not be what was typed.
  // Rendering alone wouldn't do it: lit-html skips a binding whose value equals the last one it
  // rendered, so the typed text would stay.
  const rename = (event: Event) => {
    const field = event.target as HTMLInputElement;
    renameTrack(track, field.value);
    field.value = track.name;
  };
  // Enter leaves the field, and the browser's change event then renames the track. Escape puts the
  // old name back before the blur; in the other order the typed text would be taken as the new
  // name.
  const leave = (event: KeyboardEvent) => {
    const field = event.target as HTMLInputElement;
    if (event.key === 'Escape') field.value = track.name;
    if (event.key === 'Escape' || event.key === 'Enter') field.blur();
  };
  return html`<input type="text" data-k="name" aria-label="Track name" spellcheck="false" autocomplete="off"
    .value=${track.name} @change=${rename} @keydown=${leave}>`;
}

/**
 * The first letter of the key makes the class, on-m or on-s, and that of the title is all the
 * button shows. Hence the full word in title and aria-label.
 */
function switchButton(key: 'mute' | 'solo', track: MixTrack, press: (track: MixTrack) => void) {
  const title = key === 'mute' ? 'Mute' : 'Solo';
  return html`<button class="ms ${track[key] ? `on-${key[0]}` : ''}" data-k=${key} title=${title}
    aria-label=${title} aria-pressed=${String(track[key])} @click=${() => press(track)}>${title[0]}</button>`;
}

/**
 * Takes samples at the mix rate: 66,150 at 44,100 per second are 1.5 seconds. mixRate() has a
 * fallback, so an empty mix with rate 0 doesn't divide by zero.
 */
const time = (samples: number) => formatTime(samples / mixRate(), 1);

/**
 * The canvas acts as a slider for assistive technology: its value is the clip's start in seconds,
 * and its text gives start and end. The handlers close over the track object, so a row must be
 * rendered again when another object takes its place.
 */
function row(track: MixTrack): TemplateResult {
  return html`<div class="mrow" data-id=${track.id}>
    <div class="mhead rows">
      <div>
        <i class="dot" style="background:${track.color}"></i>${nameField(track)}
        ${MX.duck && track.voice ? html`<span class="mbadge">Voice</span>` : nothing}
        ${switchButton('mute', track, toggleMute)}${switchButton('solo', track, toggleSolo)}
        <button class="ms more" data-k="more" title="Track options" aria-label="Track options"
          @click=${(event: Event) => openTrackMenu(track, event.currentTarget as HTMLElement)}>${icon('dots')}</button>
      </div>
      ${SLIDERS.map((about) => slider(track, about))}
    </div>
    <canvas class="mlane ${track.envShow ? 'env' : ''}" tabindex="0" role="slider" aria-label="${track.name} clip" title="Drag to move, drag the edges to trim (← and →)"
      aria-valuemin="0" aria-valuenow=${track.offset / mixRate()} aria-valuetext="${time(track.offset)} to ${time(clipEnd(track))}"
      @pointerdown=${(event: PointerEvent) => onLanePointerDown(event, track)}
      @pointermove=${(event: PointerEvent) => onLanePointerMove(event, track)}
      @pointerup=${onLanePointerUp} @pointercancel=${onLanePointerCancel}
      @dblclick=${(event: MouseEvent) => onLaneDoubleClick(event, track)}
      @contextmenu=${(event: MouseEvent) => onLaneMenu(event, track)}
      @keydown=${(event: KeyboardEvent) => onLaneKey(event, track)}></canvas>
  </div>`;
}

/**
 * Keyed by id, so that a reordered track takes its elements along, with the focus and what is
 * drawn on its canvas. This relies on no two tracks sharing an id.
 */
export function trackRows() {
  return repeat(MX.tracks, (track) => track.id, row);
}
