/** Cut, copy, paste and the like, on the selection. */
import { formatTime, showToast } from '../../shell';
import { type Channels, type PlanarAudio, resample, type SampleRange, toChannels } from '../dsp';
import { fselOn, sliceAudio } from './clip';
import { inTurn, keepRange, replaceRange, showNew } from './edit';
import { undoToastAction } from './history';
import { updateUI } from './operations';
import { spectralEdit } from './pointer/spectral-edit';
import { A, chosenPart } from './state';
import { fitAudioView } from './zoom';

/** Runs a command on the clip, in its turn. */
function command(work: (ch: Channels) => Promise<void>): Promise<void> {
  return inTurn(async () => {
    try {
      if (A.ch) await work(A.ch);
    } catch (error) {
      // What the browser says when it can't make arrays of that length.
      if (!(error instanceof RangeError)) throw error;
      showToast('This clip is too long for the memory that is left. Nothing was changed.', 'warn');
    }
  });
}

/** Runs a command on the selection; without one, says what is missing. */
function withSelection(work: (ch: Channels, sel: SampleRange) => Promise<void>): Promise<void> {
  return command(async (ch) => {
    if (A.sel) await work(ch, A.sel);
    else showToast('Select a part first.');
  });
}

async function copy({ a, b }: SampleRange): Promise<void> {
  const { sr } = A;
  A.clip = { ch: await sliceAudio(a, b), sr };
}

export function copySelection(quiet = false): Promise<void> {
  return withSelection(async (_, sel) => {
    await copy(sel);
    updateUI();
    if (!quiet) showToast(`Copied ${formatTime((sel.b - sel.a) / A.sr)}`);
  });
}

export function cutSelection(): Promise<void> {
  return withSelection(async (ch, sel) => {
    await copy(sel);
    if (await replaceRange(ch, sel, null, 'Cut')) showToast('Cut', '', undoToastAction);
  });
}

export function deleteSelection(): Promise<void> {
  if (fselOn()) return spectralEdit('remove');
  return withSelection(async (ch, sel) => {
    if (await replaceRange(ch, sel, null, 'Delete')) showToast('Deleted', '', undoToastAction);
  });
}

/** The same sound with the clip's rate and number of channels. */
export async function fitToClip({ ch, sr }: PlanarAudio): Promise<Channels> {
  const rate = A.sr;
  return resample(toChannels(ch, A.ch?.length ?? ch.length), sr, rate);
}

/** What new sound takes the place of: what somebody has selected, or nothing at the cursor. */
export function insertionRange(): SampleRange {
  return chosenPart() ?? { a: A.cursor, b: A.cursor };
}

export function pasteClip(): Promise<void> {
  return command(async (ch) => {
    const { clip } = A;
    if (!clip) return;
    const target = insertionRange();
    const pasted = await fitToClip(clip);
    await replaceRange(ch, target, pasted, 'Paste', showNew(target, pasted));
  });
}

export function trimToSelection(): Promise<void> {
  return withSelection(async (ch, { a, b }) => {
    if (!(await keepRange(ch, a, b, 'Trim'))) return;
    fitAudioView();
    updateUI();
    showToast('Trimmed', '', undoToastAction);
  });
}

export function silenceSelection(): Promise<void> {
  return withSelection(async (ch, sel) => {
    const silence = new Float32Array(sel.b - sel.a);
    await replaceRange(
      ch,
      sel,
      ch.map(() => silence),
      'Silence',
      { sel },
    );
  });
}
