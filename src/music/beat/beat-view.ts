/** The beat maker: nine drums, sixteen steps. */
import { html, render, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { DRUM_SOUNDS, type DrumKey, type NamedAudio, openAudioExportDialog } from '../../audio/dsp';
import { button } from '../../audio/editor';
import {
  byId,
  enhanceSliders,
  fieldRow,
  fmtPercent,
  isTouchScreen,
  optionsHtml,
  queryAll,
  showFailure,
  showToast,
  VIEW_NAMES,
} from '../../shell';
import { musicBar } from '../bar';
import { givenName } from '../projects/kinds';
import { bmLoadPreset, bmNewBeat } from './operations';
import { hearDrum, hitsOfBeat, renderBeat, startBeat, stopBeat } from './playback';
import { BEAT_PRESETS } from './presets';
import {
  BEAT_BARS,
  BM,
  bmSave,
  type Cell,
  cleanTempo,
  isBeatEmpty,
  MAX_BPM,
  MAX_SWING,
  MIN_BPM,
  STEPS,
} from './state';

/**
 * Pairs of value and label for the length menu: 1 gives [1, '1 bar'] and 4 gives [4, '4 bars'].
 */
const BARS = BEAT_BARS.map((count) => [count, count === 1 ? '1 bar' : `${count} bars`] as const);
/** A finger that rests so long means what a right click means. */
const HOLD_MS = 500;
/**
 * Indexed by the cell's value. The leading space matters, as the word is joined straight to the
 * step number: "step 5 accent".
 */
const CELL_NAMES = ['', ' on', ' accent'] as const;

/**
 * Handlers write to BM first and call this last. The view is drawn anew from BM, so what is set
 * after this call is neither stored nor shown.
 */
function changed(): void {
  bmSave();
  bmRenderGrid();
}

/**
 * A new hit is heard at once only while the beat stands still. During play the sequence reads the
 * grid at each step and sounds it in its turn. Clearing a cell is silent.
 */
function setCell(key: DrumKey, step: number, cell: Cell): void {
  BM.grid[key][step] = cell;
  if (cell && !BM.playing) hearDrum(key, cell);
  changed();
}

/**
 * A plain click turns 0 into 1, and both 1 and 2 into 0. With Shift, 0 and 1 become 2, and 2
 * becomes 0.
 */
function pressCell(event: MouseEvent, key: DrumKey, step: number): void {
  const cell = BM.grid[key][step] ?? 0;
  setCell(key, step, event.shiftKey ? (cell === 2 ? 0 : 2) : cell ? 0 : 1);
}

/**
 * Does the same as a Shift-click. For a right click, preventDefault keeps the browser's menu
 * closed.
 */
function accentCell(event: Event, key: DrumKey, step: number): void {
  event.preventDefault();
  setCell(key, step, BM.grid[key][step] === 2 ? 0 : 2);
}

/**
 * A drum without an entry is audible, so its first toggle stores true. Playback looks at BM.mute
 * at each step, so this also works while the beat runs.
 */
function muteDrum(event: Event, key: DrumKey): void {
  event.preventDefault();
  BM.mute[key] = !BM.mute[key];
  changed();
}

/** Where a long press opens no menu by itself, it still does what one would. */
function holdable(hold: (event: Event) => void, press: (event: MouseEvent) => void) {
  // These three live as long as the button's handlers do, and link the pointer, menu and click
  // events of one press.
  let timer: ReturnType<typeof setTimeout> | undefined;
  let byFinger = false;
  let held = false;
  const end = () => clearTimeout(timer);
  return {
    // Each press forgets the hold before it. Only touch starts the timer; a mouse reaches the same
    // action through the contextmenu event.
    down(event: PointerEvent) {
      held = false;
      byFinger = event.pointerType === 'touch';
      if (!byFinger) return;
      // held is set before the action so that the click which follows when the finger lifts does
      // nothing more. Otherwise an accent just set would be cleared again by that click.
      timer = setTimeout(() => {
        held = true;
        hold(event);
      }, HOLD_MS);
    },
    end,
    // A click from the keyboard comes without a pointerdown, so this relies on held being false
    // from before.
    press(event: MouseEvent) {
      end();
      if (!held) press(event);
    },
    // The menu event may come before or after the timer. Before, it cancels the timer and acts
    // itself; after, it must not act again, or a cell would go from 0 to 2 and straight back to 0.
    menu(event: Event) {
      end();
      event.preventDefault();
      // The same finger may have been noticed already.
      if (!held) hold(event);
      // Only a finger's press still comes. After a right click, the next one may be the keyboard's.
      held = byFinger;
    },
  };
}

/**
 * Kept across drawings, since a hold redraws the grid while the finger is still down. With new
 * handlers, held would be false again and the click at the end would undo the hold.
 */
const handlers = new Map<string, ReturnType<typeof holdable>>();

/**
 * make runs only the first time an id is asked for. Its closures may therefore hold the drum and
 * step, but must read the cell's value from BM when they are called.
 */
function handlersOf(id: string, make: () => ReturnType<typeof holdable>): ReturnType<typeof holdable> {
  const known = handlers.get(id) ?? make();
  handlers.set(id, known);
  return known;
}

/** Arrows go from cell to cell. */
function moveFocus(event: KeyboardEvent, row: number, step: number): void {
  // Other keys give [0, 0] and are left to the browser, so Tab, Enter and Space keep their usual
  // effect.
  const [down, right] = { ArrowUp: [-1, 0], ArrowDown: [1, 0], ArrowLeft: [0, -1], ArrowRight: [0, 1] }[
    event.key
  ] ?? [0, 0];
  if (!down && !right) return;
  event.preventDefault();
  // The length is added because % keeps the sign: up from row 0 of nine is (0 - 1 + 9) % 9 = 8,
  // the last row. Steps wrap likewise: right from 15 is (15 + 1 + 16) % 16 = 0.
  const key = DRUM_SOUNDS[(row + down + DRUM_SOUNDS.length) % DRUM_SOUNDS.length]!.key;
  byId('bmGrid')
    .querySelector<HTMLElement>(`.bmcell[data-k="${key}"][data-s="${(step + right + STEPS) % STEPS}"]`)
    ?.focus();
}

/**
 * The name's handlers are stored under the drum's key alone, those of a cell under key and step,
 * such as "kick0", so the two don't meet in the map.
 */
function drumRow({ key, name }: (typeof DRUM_SOUNDS)[number], row: number): TemplateResult {
  const named = handlersOf(key, () =>
    holdable(
      (event) => muteDrum(event, key),
      (event) => (event.shiftKey ? muteDrum(event, key) : hearDrum(key)),
    ),
  );
  const cells = Array.from({ length: STEPS }, (_, step) => {
    const cell = BM.grid[key][step] ?? 0;
    const on = handlersOf(`${key}${step}`, () =>
      holdable(
        (event) => accentCell(event, key, step),
        (event) => pressCell(event, key, step),
      ),
    );
    // Among the cells, only the first can be reached with Tab; the others have -1 and get the
    // focus from moveFocus, which finds them by data-k and data-s.
    return html`<button class="bmcell ${['', 'on', 'acc'][cell]} ${step % 4 === 0 ? 'downbeat' : ''}" data-k=${key} data-s=${step}
      aria-label="${name} step ${step + 1}${CELL_NAMES[cell]}" aria-pressed=${cell > 0} tabindex=${row + step === 0 ? 0 : -1}
      @click=${on.press} @contextmenu=${on.menu} @pointerdown=${on.down} @pointerup=${on.end} @pointercancel=${on.end}
      @keydown=${(event: KeyboardEvent) => moveFocus(event, row, step)}></button>`;
  });
  return html`<div class="bmrow">
    <button class="bmname ${BM.mute[key] ? 'muted' : ''}" data-k=${key} title="Play the sound. Shift-click, right-click or long-press to mute."
      aria-label="${name}${BM.mute[key] ? ', muted' : ''}" @click=${named.press} @contextmenu=${named.menu}
      @pointerdown=${named.down} @pointerup=${named.end} @pointercancel=${named.end}>${name}</button>${cells}</div>`;
}

/**
 * Changes classes directly instead of drawing the view again for each step. A negative step only
 * removes the marks.
 */
function markStep(step: number): void {
  for (const cell of queryAll('.bmcell.now')) cell.classList.remove('now');
  if (step < 0) return;
  for (const cell of queryAll(`.bmcell[data-s="${step}"]`)) cell.classList.add('now');
}

/**
 * stopBeat comes first: it drops the sequence, so timers still waiting no longer mark a step after
 * the marks are cleared. The drawing then brings back the play icon.
 */
export function bmStop(): void {
  if (!BM.playing) return;
  stopBeat();
  markStep(-1);
  bmRenderGrid();
}

export function bmTogglePlay(): void {
  if (BM.playing) {
    bmStop();
    return;
  }
  // startBeat sets BM.playing before it returns, so the drawing after it shows the stop icon.
  startBeat(markStep);
  bmRenderGrid();
}

/** So many bars as are chosen; `null` when nothing would be heard or it failed, which the user knows then. */
export async function beatSound(): Promise<NamedAudio | null> {
  // hitsOfBeat leaves out muted drums, so no hits can mean an empty grid or a muted one; the
  // message tells which.
  if (hitsOfBeat().length === 0) {
    showToast(
      isBeatEmpty()
        ? 'Add some steps to your beat first.'
        : 'All sounds of this beat are muted. Unmute one first.',
    );
    return null;
  }
  try {
    return { ...(await renderBeat(BM.bars)), name: givenName('beat') || `Beat ${BM.bpm} BPM` };
  } catch (error) {
    showFailure(error, 'Could not render the beat.');
    return null;
  }
}

/**
 * On null, beatSound has already told the user why, so nothing is said here.
 */
async function exportBeat(): Promise<void> {
  const beat = await beatSound();
  if (beat) await openAudioExportDialog('wav-24', beat);
}

/**
 * Inputs give text, but the stored pattern must hold numbers: bars kept as "8" would match no
 * allowed length and be read back as 4.
 */
const numberIn = (event: Event) => Number((event.target as HTMLInputElement).value);

function setTempo(event: Event): void {
  BM.bpm = cleanTempo(numberIn(event));
  changed();
}

/**
 * The list goes back to its heading, so that choosing the same preset again is a change once more.
 * The name is read before that.
 */
function choosePreset(event: Event): void {
  const list = event.target as HTMLSelectElement;
  void bmLoadPreset(list.value);
  list.value = '';
}

function settings(): TemplateResult {
  // live compares with the value in the page, which dragging changes without lit-html knowing.
  // This way the slider follows BM even when the last drawn value was the same.
  const slider = (
    id: string,
    label: string,
    shown: string,
    min: number,
    max: number,
    value: number,
    set: (event: Event) => void,
  ) =>
    html`<div class="field"><div class="frow"><label for=${id}>${label}</label><output id="${id}-o">${shown}</output></div>
      <input type="range" id=${id} min=${min} max=${max} .value=${live(String(value))} @input=${set}></div>`;
  return html`<div class="pbody">
    <section class="rows" aria-label="Beat">
      <h3>Beat</h3>
      <select id="bmPreset" aria-label="Presets" @change=${choosePreset}>${optionsHtml([['', 'Presets…'], ...Object.keys(BEAT_PRESETS).map((name) => [name, name] as const)], '')}</select>
      ${slider('bmBpm', 'Tempo', String(BM.bpm), MIN_BPM, MAX_BPM, BM.bpm, setTempo)}
      ${slider('bmSwing', 'Swing', fmtPercent(BM.swing / 100), 0, MAX_SWING, BM.swing, (event) => {
        BM.swing = numberIn(event);
        changed();
      })}
    </section>
    <section class="rows" aria-label="As sound">
      <h3>As sound</h3>
      ${fieldRow(
        'Length',
        html`<select id="bmBars" @change=${(event: Event) => {
          BM.bars = numberIn(event);
          changed();
        }}>${optionsHtml(BARS, BM.bars)}</select>`,
        'bmBars',
      )}
    </section>
    <p class="hint">${
      isTouchScreen()
        ? "Tap a step to add a hit. Hold a step for a louder hit. Hold a sound's name to mute it."
        : "Click a step to add a hit. Shift-click or right-click a step for a louder hit. Right-click a sound's name to mute it."
    }</p>
  </div>`;
}

export function beatView(): TemplateResult {
  return html`
  ${musicBar('beats', {
    title: VIEW_NAMES.beats,
    actions: html`${button('bmClear', 'plus', 'Start a new, empty beat. This one stays saved in Projects.', () => bmNewBeat(), { cls: 'ghost', label: 'New beat' })}`,
    primary: html`${button('bmExport', 'export', 'Export (Ctrl+S)', () => void exportBeat(), { cls: 'primary', label: 'Export' })}`,
  })}
  <div class="mwork bmed">
    <div class="pane" id="bmBox">
      <div id="bmGrid" role="group" aria-label="Pattern">${DRUM_SOUNDS.map(drumRow)}</div>
      <div class="transport">
        <output class="tc" aria-live="off">${BM.bpm} <small>BPM</small></output>
        <div class="keys3">${button('bmPlay', BM.playing ? 'stop' : 'play', 'Play or stop (Space)', bmTogglePlay, { cls: 'play' })}</div>
      </div>
    </div>
    <div class="pane" id="bmSet">${settings()}</div>
  </div>`;
}

/** Also for others that have changed the pattern. */
export function bmRenderGrid(): void {
  const section = byId('view-beats');
  render(beatView(), section);
  enhanceSliders(section);
}
