/** Undo and redo of the mix. Steps are texts, which name the sounds of their tracks by number. */
import { type Close, showToast, snapshotHistory } from '../../shell';
import { type Channels, channelBytes } from '../dsp';
import { renderMixRows, saveMixSoon } from './operations';
import { isMixRecording, restartMix } from './playback';
import { type MixTrack, MX } from './state';

const MOST_STEPS = 200;
/** Sounds that only steps still hold take no more than this; the newest step stays whatever it holds. */
const MOST_HELD = 512 * 1024 ** 2;

const steps = { undo: [] as string[], redo: [] as string[] };

const numbers = new WeakMap<Channels, number>();
const sounds = new Map<number, Channels>();
let lastNumber = 0;

function numberOf(ch: Channels): number {
  const number = numbers.get(ch) ?? ++lastNumber;
  numbers.set(ch, number);
  sounds.set(number, ch);
  return number;
}

function take(): string {
  const { tracks, duck, duckDb, groups } = MX;
  return JSON.stringify({ duck, duckDb, groups, tracks }, (key, value) => {
    if (key === 'envShow') return undefined;
    return key === 'ch' ? numberOf(value) : value;
  });
}

/** How things stood after the newest step. */
let last = '';

/** Lets go of the sounds that neither the mix nor a step uses, and of steps that hold too much. */
function letGo(): void {
  const used = (texts: readonly string[]) =>
    new Set(texts.flatMap((text) => Array.from(text.matchAll(/"ch":(\d+)/g), ([, number]) => Number(number))));
  const open = new Set([...used([last])].flatMap((number) => sounds.get(number) ?? []));
  const held = () => {
    const kept = used([last, ...steps.undo, ...steps.redo]);
    for (const number of sounds.keys()) if (!kept.has(number)) sounds.delete(number);
    return channelBytes([...new Set([...sounds.values()].flat())].filter((samples) => !open.has(samples)));
  };
  while (held() > MOST_HELD && steps.undo.length > 1) steps.undo.shift();
}

const history = snapshotHistory({ state: steps, take, mostSteps: MOST_STEPS, added: () => {} });

export const canUndoMix = () => steps.undo.length > 0;
export const canRedoMix = () => steps.redo.length > 0;

function addStep(): void {
  const now = take();
  if (now === last) return;
  history.push(last);
  last = now;
  letGo();
}

/** After each edit, and when a slider is let go: one step to undo; the mix is shown and saved. */
export function mixEdited(): void {
  addStep();
  renderMixRows();
  saveMixSoon();
}

/** For a mix that takes the place of another one. */
export function forgetMixSteps(): void {
  steps.undo = [];
  steps.redo = [];
  last = take();
  letGo();
}

function show(text: string): void {
  const { tracks, ...mix } = JSON.parse(text, (key, value) => (key === 'ch' ? sounds.get(value) : value));
  const open = new Map(MX.tracks.map((track) => [track.id, track]));
  // Tracks stay the same objects: menus and dialogs may hold them.
  MX.tracks = tracks.map((track: MixTrack) => Object.assign(open.get(track.id) ?? { envShow: false }, track));
  Object.assign(MX, mix);
  last = take();
}

/** The step of the last offer may be the one that is taken back now. */
let endOffer: Close = () => {};

function step(way: 'undo' | 'redo'): void {
  if (isMixRecording()) {
    showToast('Stop recording first.');
    return;
  }
  // A slider may still be held.
  addStep();
  const text = history.step(way);
  if (text === undefined) return;
  endOffer();
  show(text);
  renderMixRows();
  restartMix();
  saveMixSoon();
}

export const undoMix = () => step('undo');
export const redoMix = () => step('redo');

/** Tells what the newest step did, and offers to go back to before it, whatever is done after it. */
export function toastWithUndo(message: string): void {
  const at = steps.undo.length - 1;
  const made = steps.undo[at];
  const undo = () => {
    // Older ones may have been let go.
    if (steps.undo[at] !== made || isMixRecording()) return;
    while (steps.undo.length > at) undoMix();
  };
  endOffer = showToast(message, '', { label: 'Undo', fn: undo });
}
