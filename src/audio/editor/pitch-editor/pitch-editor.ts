/** The pitch editor: every sung note, to be dragged to where it belongs. */
import { html } from 'lit-html';
import {
  type DialogButton,
  type DialogHandle,
  hintText,
  isCancel,
  nextFrame,
  openDialog,
  query,
  showFailure,
  showToast,
  withBusy,
} from '../../../shell';
import {
  type Channels,
  inBackground,
  isSungToMusic,
  keyOfSinging,
  NOTE_NAMES,
  resynthesizePitch,
  type SampleRange,
  segmentNotes,
  toChannels,
} from '../../dsp';
import { inTurn, isStillOpen, replaceRange } from '../edit';
import { undoToastAction } from '../history';
import { stopPlayback } from '../playback';
import { rangeOf } from '../rack/apply';
import { playAbPreview, stopFxPreview } from '../rack/preview';
import { A } from '../state';
import { NoteCanvas } from './note-canvas';
import { NoteSheet, type PitchScale } from './sung-notes';

const LONGEST_SECONDS = 600;

/**
 * The ids become the option values, which chooseScale casts back to PitchScale unchecked, so they
 * must be of that type.
 */
const MODES: readonly (readonly [PitchScale, string])[] = [
  ['major', 'Major'],
  ['minor', 'Minor'],
  ['chromatic', 'All notes'],
];

/**
 * What findNotes measured, kept while the dialog is open. The user's changes go into the sheet
 * alone, and each render starts again from ch, so previews do not pile up.
 */
interface Singing {
  /** The clip that it is part of, and where. */
  clip: Channels;
  range: SampleRange;
  ch: Channels;
  sr: number;
  f0: Float32Array;
  hop: number;
  sheet: NoteSheet;
}

/**
 * Gives null when no notes are found. NoteSheet must not get an empty list: the Math.min and
 * Math.max behind its rows would be infinite.
 */
async function findNotes(clip: Channels, range: SampleRange, sr: number): Promise<Singing | null> {
  const ch = rangeOf(clip, range.a, range.b);
  const [mono] = toChannels(ch, 1);
  // The pitch is tracked on one channel, while ch keeps its own channels for the resynthesis.
  const { f0, hop } = await inBackground('trackPitch', [mono!, sr]);
  const sung = segmentNotes(f0);
  if (sung.notes.length === 0) return null;
  const sheet = new NoteSheet(sung);
  // The key is only a first suggestion, so a failure in either step is swallowed and the sheet
  // starts with key 0, major.
  const heard = await isSungToMusic(ch, sr)
    .then((toMusic) => keyOfSinging(ch, sr, { notes: sung.notes, toMusic }))
    .catch(() => null);
  sheet.key = heard?.tonic ?? 0;
  sheet.scale = heard?.mode ?? 'major';
  return { clip, range, ch, sr, f0, hop, sheet };
}

/**
 * Asks the sheet for its shifts at each call, so preview and apply both get the latest changes. It
 * may reject because the user cancelled, which the callers tell apart with isCancel.
 */
function render({ ch, sr, f0, hop, sheet }: Singing): Promise<Channels> {
  return withBusy(
    'Applying the pitch changes',
    (busy, signal) => resynthesizePitch(ch, sr, { f0, hop, shift: sheet.shift() }, busy.progress, signal),
    { cancellable: true },
  );
}

/**
 * The handlers name dialog, notes and resized before these are declared. That works because they
 * run only once the dialog is set up.
 */
function showNotes(singing: Singing): void {
  const { ch, clip, range, sheet } = singing;
  let previewing = false;
  // The one place that clears previewing: the stop branch below relies on playAbPreview's callback
  // to turn the button back.
  const ended = () => {
    previewing = false;
    dialog.update();
  };

  const preview = async () => {
    if (previewing) {
      stopFxPreview();
      return;
    }
    try {
      const changed = await render(singing);
      // The dialog may have been closed during the render; without this the preview would start
      // with nothing left to stop it from.
      if (!dialog.ov.isConnected) return;
      playAbPreview(ch, changed, ended, false);
      previewing = true;
      dialog.update();
    } catch (error) {
      if (!isCancel(error)) showFailure(error, "Couldn't preview the pitch changes.");
    }
  };

  const apply = async (close: () => void) => {
    stopFxPreview();
    let changed: Channels;
    try {
      changed = await render(singing);
    } catch (error) {
      if (!isCancel(error)) showFailure(error, "Couldn't apply the pitch changes.");
      return;
    }
    // Closes only after the render succeeded. A failure or a cancel returns above, so the dialog
    // stays with its changes.
    close();
    // The range belongs to this clip, so the result is dropped if another one was opened
    // meanwhile.
    if (!isStillOpen(clip)) return;
    const { cursor, sel } = A;
    const done = await inTurn(() => replaceRange(clip, range, changed, 'Pitch edit', { cursor, sel }));
    if (done) showToast('Pitch changes applied', '', undoToastAction);
  };

  const redraw = () => notes.draw();
  const choose = (set: (value: string) => void) => (event: Event) => {
    set((event.target as HTMLInputElement | HTMLSelectElement).value);
    redraw();
  };
  const snap = () => {
    sheet.snapToKey();
    redraw();
  };
  // Key and scale only recolour and rename the rows; no note moves until it is snapped.
  const chooseKey = choose((value) => {
    sheet.key = Number(value);
  });
  const chooseScale = choose((value) => {
    sheet.scale = value as PitchScale;
  });
  // The slider's starting value of 0.3 stands in the markup below and must agree with the sheet's
  // first steadiness.
  const steady = choose((value) => {
    sheet.steadiness = Number(value);
  });

  // Already rendered when openDialog returns, as the query for the canvas needs, so it must not
  // read notes or resized directly.
  const body = () => html`
    <div class="tuneed"><canvas id="tnCv" tabindex="0" role="application" aria-label="The notes as they were sung. The arrow keys choose and move them."></canvas></div>
    <div class="tunebar">
      <label>Key <select id="tnKey" @change=${chooseKey}>${NOTE_NAMES.map(
        (name, i) => html`<option value=${i} ?selected=${i === sheet.key}>${name}</option>`,
      )}</select></label>
      <select id="tnMode" aria-label="Scale" @change=${chooseScale}>${MODES.map(
        ([id, name]) => html`<option value=${id} ?selected=${id === sheet.scale}>${name}</option>`,
      )}</select>
      <button class="btn" id="tnSnap" @click=${snap}>Snap every note to the key</button>
      <label>Steady the wobble <input type="range" id="tnFlat" min="0" max="1" step="0.05" value="0.3" @input=${steady}></label>
    </div>
    <p class="note">${hintText('Drag a note up or down to change it. Double-click a note to put it back.')} The thin line is how it was sung, the bright line is how it will sound.</p>`;
  // A function, so that dialog.update() can pick up the label that fits previewing.
  const buttons = (): DialogButton[] => [
    { label: 'Cancel', onClick: (close) => close() },
    { label: previewing ? 'Stop preview' : 'Preview', onClick: preview },
    { label: 'Apply', cls: 'primary', onClick: apply },
  ];
  const dialog: DialogHandle = openDialog({
    title: 'Pitch editor',
    width: 980,
    body,
    buttons,
    onClose: () => {
      stopFxPreview(true);
      resized.disconnect();
    },
  });
  const canvas = query<HTMLCanvasElement>('#tnCv', dialog.ov)!;
  const notes = new NoteCanvas(canvas, sheet);
  const resized = new ResizeObserver(redraw);
  resized.observe(canvas);
  // The first drawing waits a frame, since draw() depends on the size that the canvas has been
  // laid out to.
  void nextFrame().then(redraw);
}

/**
 * Works on the selection, or on the whole clip without one. It ends in a message or in showNotes,
 * and the clip stays as it is until Apply.
 */
export async function editPitch(): Promise<void> {
  const { ch: clip, sr } = A;
  if (!clip || A.len === 0) {
    showToast('Open a file first.');
    return;
  }
  stopPlayback();
  const range = A.sel ?? { a: 0, b: A.len };
  // At 48,000 samples a second the limit is 28,800,000 samples; exactly that many still pass.
  if (range.b - range.a > LONGEST_SECONDS * sr) {
    showToast('Select up to 10 minutes of singing first.');
    return;
  }
  let singing: Singing | null;
  try {
    singing = await withBusy('Finding the notes', () => findNotes(clip, range, sr));
  } catch (error) {
    showFailure(error, "Couldn't find the notes in this part.");
    return;
  }
  if (singing) showNotes(singing);
  else showToast('No clear singing was found in this part.', 'warn');
}
