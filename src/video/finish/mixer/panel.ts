/** The mixing desk, in the timeline's place. It comes at its first use, with all that only it needs. */
import './mixer.css';
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId, gainToDb, isCovered, listen, optionsHtml, query, queryAll, showToast } from '../../../shell';
import {
  closePage,
  edit,
  endGesture,
  openStep,
  togglePage,
  UNDO_ACTION,
  VX,
  vPause,
  vSeek,
  workPages,
} from '../../core';
import { AUTOMATION_REC, endRecordedMove, type MovedParam, writeAutomation } from './automation';
import { fader, KNOB_PARAMS, knob, placeOf, scaleMark, signed } from './controls';
import { forgetHeard, listenOn, peaksBehind } from './heard';
import { liveMixer, standsAt } from './live';
import { fmtLevel, measureLoudness } from './loudness';
import { MASTER_RANGE } from './measure';
import { clearHold, drawStereoMeter, METER_MARKS, METER_SIZE, meterPos } from './meter';
import {
  ensureMix,
  MIX_ROLES,
  mixOf,
  mixTrackKeys,
  muteSwitch,
  setStrip,
  trackLabel,
  trackStrip,
} from './model';
import { exportStems } from './stems';
import { MIXER_PAGE, type MixRole } from './types';

export { mixForSix, mixRoles } from './pieces';
export { exportStems, measureLoudness };

/**
 * In decibels, the bottom of the track and bus faders. The master fader takes its own lowest value
 * from MASTER_RANGE instead.
 */
const LOWEST_DB = -60;

// ---------------------------------------------------------------- Markup

const meter = (
  track: string,
  name: string,
) => html`<div class="mxscale of-meter" aria-hidden="true">${METER_MARKS.map(
  (mark) =>
    html`<i class=${mark === 0 ? 'zero' : ''} style="top:${100 * meterPos(mark)}%">${scaleMark(mark)}</i>`,
)}</div>
  <canvas class="mxmeter" width=${METER_SIZE.width} height=${METER_SIZE.height} data-track=${track} role="img"
    aria-label="${name} meter" title="Click to clear the clip light"
    @click=${({ currentTarget }: Event) => {
      clearHold(currentTarget as HTMLCanvasElement);
      moved = performance.now();
    }}></canvas>`;

/** While playing, controls show where recorded moves have them. */
const shown = (key: string, param: MovedParam) => (VX.playing ? standsAt(key, param) : trackStrip(key)[param]);

function stripButton(letter: string, title: string, on: boolean, press: () => void): TemplateResult {
  return html`<button class="btn icon ${on ? 'on' : ''}" title=${title} aria-label=${title} aria-pressed=${String(on)}
    @click=${press}>${letter}</button>`;
}

/** Strips whose bus and knobs show on a phone. */
const unfolded = new Set<string>();

/**
 * Open strips are remembered in this module and not in the project, so folding goes through no
 * `edit` and the strip must be redrawn here.
 */
function unfold(key: string): void {
  // `delete` tells whether the key was there, so one line flips it: a key that was in the set is
  // gone, one that was not is added.
  if (!unfolded.delete(key)) unfolded.add(key);
  renderMixer();
}

/**
 * Only level and pan can have recorded moves, so only these two are read through `shown`; the
 * other knobs and the bus come straight from the strip. The mute switch stands apart from the
 * strip, in `VX.tracks`.
 */
function mixStrip(key: string): TemplateResult {
  const name = trackLabel(key);
  const strip = trackStrip(key);
  const level = shown(key, 'vol');
  const muted = Boolean(VX.tracks[muteSwitch(key)]);
  // A list that is missing and one that is empty both mean no moves, and then the A button is left
  // out.
  const hasMoves = Boolean(strip.av?.length || strip.ap?.length);
  const isOpen = unfolded.has(key);
  return html`<section class="mxs ${isOpen ? '' : 'folded'}" data-key=${key} aria-label=${name}>
    <h3 title=${name}><span>${name}</span><button title="Bus, tone and place of ${name}" aria-expanded=${isOpen}
      @click=${() => unfold(key)}>${name}</button></h3>
    <select aria-label="${name} bus" @change=${({ currentTarget }: Event) => {
      const role = (currentTarget as HTMLSelectElement).value as MixRole;
      edit(() => setStrip(key, { role }));
    }}>${optionsHtml(MIX_ROLES, strip.role)}</select>
    <div class="mxks">${KNOB_PARAMS.map((row) =>
      knob(key, name, row, row.param === 'pan' ? shown(key, 'pan') : strip[row.param]),
    )}</div>
    <div class="mxf">${meter(key, name)}${fader({ kind: 'track', of: key, param: 'vol' }, `${name} level`, LOWEST_DB, level)}</div>
    <div class="mxb">
      ${hasMoves ? stripButton('A', 'This track has recorded moves. Click to clear them.', true, () => clearMoves(key)) : nothing}
      ${stripButton('M', 'Mute', muted, () => mute(key))}
      ${stripButton('S', 'Solo', strip.solo, () => edit(() => setStrip(key, { solo: !strip.solo })))}
    </div>
    <output>${signed(level)}</output>
  </section>`;
}

/**
 * A bus has no meter, knobs or recorded moves: its level is the one in the mix, also while
 * playing.
 */
function busStrip(role: MixRole, label: string, level: number): TemplateResult {
  return html`<section class="mxs bus" aria-label=${label}>
    <h3>${label}</h3>
    <div class="mxf">${fader({ kind: 'bus', of: role, param: 'vol' }, `${label} bus level`, LOWEST_DB, level)}</div>
    <output>${signed(level)}</output>
  </section>`;
}

/**
 * The dash is a fixed part of the template, so drawing the desk again leaves alone what
 * `showLevels` has since written into the output. The ids here must match the ones it writes to.
 */
const reading = (id: string, label: string, unit: string) =>
  html`<div><dt>${label}</dt><dd><output id=${id}>–</output> ${unit}</dd></div>`;

function desk(): TemplateResult {
  const keys = mixTrackKeys();
  const { bus, master, limit } = mixOf();
  const limiter = ({ currentTarget }: Event) =>
    edit(() => {
      VX.mix = { ...ensureMix(), limit: (currentTarget as HTMLInputElement).checked };
    });
  // Strips are repeated by key, so that a track keeps its own canvas and fader elements when
  // others come or go. The limiter's box is set as a property, because the attribute no longer
  // moves a box that has been clicked.
  return html`<div class="phead">
      <h2>Mixer</h2>
      <p>Tracks → Dialogue, Music and Effects buses → master. Changes play live.</p>
      <button class="btn mxrec ${AUTOMATION_REC.on ? 'on' : ''}" id="mxRec" aria-pressed=${String(AUTOMATION_REC.on)}
        title="While this is on, moving a fader or pan during playback records the move. Playback and export follow it."
        @click=${switchRecording}>● Record moves</button>
      <button class="btn" id="mxClose" @click=${closeMixer}>Back to timeline</button>
    </div>
    <div class="mxdesk">
      ${keys.length > 0 ? repeat(keys, (key) => key, mixStrip) : html`<p class="hint">Add clips or sounds to mix them.</p>`}
      <hr>
      ${MIX_ROLES.map(([role, label]) => busStrip(role, label, bus[role]))}
      <section class="mxs master" aria-label="Master">
        <h3>Master</h3>
        <div class="mxf">${meter('master', 'Master')}${fader(
          { kind: 'master', of: 'master', param: 'vol' },
          'Master level',
          MASTER_RANGE[0],
          master,
        )}</div>
        <label class="check"><input type="checkbox" id="mxLimit" .checked=${limit} @change=${limiter}>Limiter</label>
        <output>${signed(master)}</output>
      </section>
      <section class="mxloud" aria-label="Loudness">
        <dl>${reading('mxM', 'Momentary', 'LUFS')}${reading('mxS', 'Short-term', 'LUFS')}
          ${reading('mxI', 'Integrated', 'LUFS')}${reading('mxP', 'Peak', 'dB')}</dl>
        <button class="btn" id="mxMeasure" @click=${measureLoudness}>Measure whole mix</button>
        <button class="btn" id="mxStems" @click=${exportStems}>Export stems and 5.1…</button>
      </section>
    </div>`;
}

/**
 * Draws the whole desk from the current state; lit-html touches only what differs. Without the
 * root on the page there is nothing to draw into, so it can be called at any time.
 */
export function renderMixer(): void {
  const panel = query('#mxRoot');
  if (panel) render(desk(), panel);
  // Wakes the meters for another five seconds even while paused; otherwise the canvas of a strip
  // that has just appeared could stay blank.
  moved = performance.now();
}

// ---------------------------------------------------------------- Buttons

function mute(key: string): void {
  vPause();
  // The switch may go by another name than the strip, so it is flipped under the same name from
  // which `mixStrip` reads it.
  const lane = muteSwitch(key);
  edit(() => {
    VX.tracks = { ...VX.tracks, [lane]: !VX.tracks[lane] };
  });
}

function clearMoves(key: string): void {
  edit(() => setStrip(key, { av: [], ap: [] }));
  showToast('Recorded moves cleared for this track.', '', UNDO_ACTION);
}

/**
 * The switch is not part of the project, so it is changed without `edit`, and the desk has to be
 * drawn here for the button to show it.
 */
function switchRecording(): void {
  AUTOMATION_REC.on = !AUTOMATION_REC.on;
  renderMixer();
  showToast(
    AUTOMATION_REC.on
      ? 'Press play and move faders or pan: the moves are recorded. Turn this off to stop recording.'
      : 'Recording moves is off. Playback still follows what you recorded.',
  );
}

export function openMixer(): void {
  togglePage(MIXER_PAGE);
}

function closeMixer(): void {
  closePage(MIXER_PAGE);
}

// ---------------------------------------------------------------- Knobs and faders

let held = false;
let wheeled: ReturnType<typeof setTimeout> | undefined;
/**
 * A wheel gives no release, so a pause ends its move. Ticks at 0, 200 and 400 ms each restart the
 * wait, and the move ends at 700 ms as one step.
 */
const WHEEL_ENDS_MS = 300;

/** One move of a control is one step to undo. */
const moving = openStep((before) => {
  // The end can also come from a release or a press elsewhere while the wait still runs, and the
  // timer must not fire into a later move.
  clearTimeout(wheeled);
  // The recorded move is closed while the gesture is still open, and only then is the gesture
  // itself ended.
  endRecordedMove();
  endGesture(before);
  renderMixer();
});

/**
 * Hears every input event in the document; those for which `placeOf` finds no control of the desk
 * are ignored. The state is changed without `edit`, since `moving` brackets all events of one move
 * into a single step.
 */
function move(event: Event): void {
  const place = placeOf(event.target);
  if (!place) return;
  moving.begin();
  const value = Number((event.target as HTMLInputElement).value);
  const { kind, of, param } = place;
  if (kind === 'track') {
    const isMoved = param === 'vol' || param === 'pan';
    if (isMoved) AUTOMATION_REC.drag = { key: of, param, value };
    // A move is recorded only for level or pan, with recording on and during playback. Anything
    // else, such as a tone knob or a pan moved while paused, changes the strip's fixed value.
    if (isMoved && AUTOMATION_REC.on && VX.playing) writeAutomation(of, param, value);
    else setStrip(of, { [param]: value });
  } else {
    const mix = ensureMix();
    // Spreading copies one level only, so `bus` is copied too. Writing into it would also change
    // any earlier mix that shares the object.
    VX.mix = kind === 'bus' ? { ...mix, bus: { ...mix.bus, [of]: value } } : { ...mix, master: value };
  }
  renderMixer();
  // While a pointer or key is down, its release ends the move, however long the hand rests. Only
  // moves without one need the timer.
  if (held) return;
  clearTimeout(wheeled);
  wheeled = setTimeout(moving.end, WHEEL_ENDS_MS);
}

function listenToDesk(): void {
  const hold = ({ target }: Event) => {
    const isOurs = target instanceof Element && target.closest('#mxRoot') !== null;
    // A press outside the desk closes an open wheel move at once, so that what the press does is
    // not drawn into the same step.
    if (!isOurs) moving.end();
    held = isOurs;
  };
  // Runs at every release in the window, often with no move open. Losing the window's focus counts
  // as well, since the release may then never arrive and `held` would stay true.
  const release = () => {
    held = false;
    moving.end();
  };
  // Capturing on the window comes before the control's own handlers, so `held` is already right
  // when the first input event arrives.
  for (const type of ['pointerdown', 'keydown']) listen(window, type, hold, { capture: true });
  // After the control itself has told its last value.
  for (const type of ['pointerup', 'pointercancel', 'keyup', 'blur']) listen(window, type, release);
  listen(document, 'input', move);
}

// ---------------------------------------------------------------- Meters

let frame = 0;
/** When there was last something to show, in milliseconds. */
let moved = 0;
/** The held peaks have fallen by then. */
const FALLEN_MS = 5000;

function showLevels(): void {
  // The next frame is asked for first, so the early returns below skip only the work of this one.
  // The loop ends when the page is left.
  frame = requestAnimationFrame(showLevels);
  const now = performance.now();
  if (VX.playing) moved = now;
  // Each frame that is drawn is taken from whatever works meanwhile, a measurement say.
  if (isCovered() || now - moved > FALLEN_MS) return;
  // While paused there is no mixer and so no node to read, but the meters are still drawn until
  // the held peaks have fallen.
  const mixer = VX.playing ? liveMixer() : null;
  for (const canvas of queryAll<HTMLCanvasElement>('#mxRoot .mxmeter')) {
    const key = canvas.dataset['track'] ?? '';
    const node = key === 'master' ? mixer?.output : mixer?.outputOf(key);
    drawStereoMeter(canvas, ...peaksBehind(node));
  }
  // From here on all is for playback only, so the readings keep their last values when it pauses.
  if (!mixer) return;
  // Faders and pans with recorded moves must follow the playhead, which takes a new drawing each
  // frame. Without any moves that work is spared.
  if (Object.values(VX.mix?.t ?? {}).some(({ av, ap }) => av?.length || ap?.length)) renderMixer();
  const readings = listenOn();
  if (!readings) return;
  const show = (id: string, value: number) => {
    byId(id).textContent = fmtLevel(value);
  };
  show('mxM', readings.momentary);
  show('mxS', readings.shortTerm);
  show('mxI', readings.integrated);
  const peak = Math.max(...peaksBehind(mixer.output));
  // The louder channel counts. A peak of 0.5 shows about -6 dB; at 0.0003, about -70 dB, and
  // below, it is shown as silence.
  show('mxP', peak > 3e-4 ? gainToDb(peak) : Number.NEGATIVE_INFINITY);
}

/**
 * To be called once: a second call would wrap `vSeek` again and add another set of press and
 * release listeners.
 */
export function installPanel(): void {
  workPages.add({
    id: MIXER_PAGE,
    label: 'Mixer',
    covers: ['tl'],
    // Its own root, since it is drawn far more often than the view.
    markup: () => html`<div id="mxRoot" ${ref((root) => root && render(desk(), root as HTMLElement))}></div>`,
    enter: showLevels,
    // The number is read on leaving, not on installing, because every frame stores a new one.
    leave: () => cancelAnimationFrame(frame),
  });
  // Compares before passing the seek on, while `VX.time` is still the old place. Paused at 12.5, a
  // seek to 12.5 keeps what was heard; one to 3 forgets it.
  vSeek.extend('loudness', (next) => (t, scroll) => {
    // Pausing seeks to where the playhead is.
    if (t !== VX.time) forgetHeard();
    next(t, scroll);
  });
  listenToDesk();
}
