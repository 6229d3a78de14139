/** Playing the current part's instrument from the computer's keys or a MIDI keyboard. */
import {
  belongsToControl,
  currentView,
  isCovered,
  isTyping,
  listen,
  shortcutKey,
  showToast,
} from '../../shell';
import { ksShowPlaying } from './operations';
import { ksTogglePlay, soundNote } from './playback';
import { endTake, holdNote, releaseNote } from './recording';
import { ksPushUndo, ksRedo, ksUndo } from './song';
import { currentPart, DEFAULT_VELOCITY, KS } from './state';
import { pressNoteKey } from './view/note-keys';

/** Semitones above the C of the keyboard's octave. */
const KEYBOARD_NOTES: Readonly<Record<string, number>> = Object.fromEntries(
  [...'awsedftgyhujkolp;'].map((key, semitone) => [key, semitone]),
);
const LOWEST_OCTAVE = 1;
const HIGHEST_OCTAVE = 7;

/** How long a pressed key is heard, in seconds; shorter while the song plays along. */
const SOUNDS = 0.5;
const SOUNDS_RECORDING = 0.4;

export function ksNoteOn(pitch: number, velocity = DEFAULT_VELOCITY): void {
  const part = currentPart();
  if (!part || pitch < KS.lo || pitch > KS.hi) return;
  soundNote(part, pitch, KS.rec ? SOUNDS_RECORDING : SOUNDS, velocity);
  holdNote(pitch, velocity);
}

export function ksNoteOff(pitch: number): void {
  releaseNote(pitch);
}

export async function ksToggleRecord(): Promise<void> {
  if (KS.rec) {
    endTake();
    return;
  }
  ksPushUndo();
  KS.rec = true;
  ksShowPlaying();
  if (!KS.playing) await ksTogglePlay();
  if (!KS.playing) {
    endTake();
    return;
  }
  showToast('Recording. Play notes with the keys A to L (sharps on W E T Y U O P), or a MIDI keyboard.');
}

/** The pitches of the computer's keys that are down, by where the key lies: its letter may change with Shift. */
const pressed = new Map<string, number>();

function moveOctave(by: number): void {
  KS.oct = Math.min(HIGHEST_OCTAVE, Math.max(LOWEST_OCTAVE, KS.oct + by));
  showToast(`Keyboard octave ${KS.oct}`);
}

/** Answers whether the key has a meaning here. */
function pressKey(event: KeyboardEvent): boolean {
  const key = shortcutKey(event);
  if (event.ctrlKey || event.metaKey || event.altKey) {
    if (event.altKey || (key !== 'z' && key !== 'y')) return pressNoteKey(event);
    if (key === 'y' || event.shiftKey) ksRedo();
    else ksUndo();
    return true;
  }
  if (pressNoteKey(event)) return true;
  const semitone = KEYBOARD_NOTES[key];
  if (key !== ' ' && key !== 'z' && key !== 'x' && semitone === undefined) return false;
  // A key that is held down would begin over and over.
  if (event.repeat) return true;
  if (key === ' ') void ksTogglePlay();
  else if (semitone === undefined) moveOctave(key === 'z' ? -1 : 1);
  else {
    const pitch = 12 * (KS.oct + 1) + semitone;
    pressed.set(event.code, pitch);
    ksNoteOn(pitch);
  }
  return true;
}

/** What began with the key ends with it, also when the octave has changed meanwhile. */
function releaseKey(code: string): void {
  const pitch = pressed.get(code);
  if (pitch === undefined) return;
  pressed.delete(code);
  ksNoteOff(pitch);
}

export function installKeyboard(): void {
  listen(document, 'keydown', (event) => {
    if (currentView() !== 'keys' || isCovered() || event.defaultPrevented) return;
    if (isTyping(event.target) || belongsToControl(event)) return;
    if (pressKey(event)) event.preventDefault();
  });
  listen(document, 'keyup', ({ code }) => releaseKey(code));
  listen(window, 'blur', () => {
    for (const code of [...pressed.keys()]) releaseKey(code);
  });
}

function onMidi({ data }: MIDIMessageEvent): void {
  const [status = 0, pitch, velocity = 0] = data ?? [];
  const kind = status & 0xf0;
  if (pitch === undefined || (kind !== 0x80 && kind !== 0x90)) return;
  if (kind === 0x80 || velocity === 0) ksNoteOff(pitch);
  else if (currentView() === 'keys') ksNoteOn(pitch, velocity / 127);
}

export async function ksConnectMidi(): Promise<void> {
  if (!navigator.requestMIDIAccess) {
    showToast('This browser cannot use MIDI keyboards. Try Chrome or Edge.', 'warn');
    return;
  }
  let access: MIDIAccess;
  try {
    access = await navigator.requestMIDIAccess();
  } catch {
    showToast('MIDI access was blocked.', 'warn');
    return;
  }
  const inputs = [...access.inputs.values()];
  for (const input of inputs) input.onmidimessage = onMidi;
  if (inputs.length > 0) showToast(`MIDI keyboard connected (${inputs.length})`);
  else showToast('No MIDI keyboard found. Plug one in and try again.', 'warn');
}
