/** Inserting silence at the cursor. */
import { html } from 'lit-html';
import { type DialogHandle, formatTime, openDialog } from '../../../shell';
import { range, readParamValues, renderParamField } from '../../dsp';
import { insertionRange } from '../commands';
import { inTurn, replaceRange, showNew } from '../edit';
import { A } from '../state';

const LENGTH = range('secs', 'Length', 1, [0.1, 10, 0.1], 's');

/** Asks for a length and inserts that much silence. */
export function openAddSilence(): void {
  const { ch, sr } = A;
  if (!ch) return;
  const { a: at } = insertionRange();
  // An empty range: nothing is replaced, the silence only pushes apart what stands there.
  const place = { a: at, b: at };
  let seconds = Number(A.fxMem['ins']?.['secs'] ?? LENGTH.value);
  // Runs only on input, when `dialog` below has long been assigned.
  const readLength = () => {
    seconds = Number(readParamValues(dialog.ov, [LENGTH])['secs']);
    dialog.update();
  };
  const insert = () => {
    // New typed arrays are filled with zeros, which is the silence; one is made for each channel.
    // The length is rounded to whole samples: 0.1 s at 44100 Hz gives 4410.
    const silence = ch.map(() => new Float32Array(Math.round(seconds * sr)));
    return replaceRange(ch, place, silence, 'Add silence', showNew(place, silence));
  };
  const dialog: DialogHandle = openDialog({
    title: 'Add silence',
    sub: html`Inserts silence at <span class="mono">${formatTime(at / sr)}</span>.`,
    width: 400,
    body: () => html`<div @input=${readLength}>${renderParamField(LENGTH, seconds)}</div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Add silence',
        cls: 'primary',
        onClick(close) {
          // Remembered only here, so a length that was cancelled doesn't come back next time.
          A.fxMem['ins'] = { secs: seconds };
          close();
          // `ch` and `place` date from the opening of the dialog; `replaceRange` is handed that
          // clip along with the range.
          void inTurn(insert);
        },
      },
    ],
  });
}
