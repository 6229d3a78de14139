/** Takes the sound in the spectrogram's box out of the clip, turns it down, or keeps nothing else. */
import { isCancel, showFailure, showToast, withBusy } from '../../../shell';
import { changeSpectralBox, type SpectralBox } from '../../dsp';
import { fselOn } from '../clip';
import { inTurn, replaceRange } from '../edit';
import { undoToastAction } from '../history';
import { render } from '../operations';
import { stopPlayback } from '../playback';
import { A } from '../state';

/** From this length on, in seconds, the work shows. */
const LONG = 60;

const WORDS: Readonly<Record<SpectralBox['mode'], { label: string; done: string }>> = {
  keep: { label: 'Keep only this sound', done: 'Kept only the selected sound' },
  down: { label: 'Turn down this sound', done: 'Turned down by 12 dB' },
  remove: { label: 'Remove this sound', done: 'Sound removed' },
};

/** Changes only the sound inside the spectrogram's box. */
export function spectralEdit(mode: SpectralBox['mode']): Promise<void> {
  return inTurn(async () => {
    const { ch, sr, sel, fsel, cursor } = A;
    if (!fselOn() || !ch || !sel || !fsel) return;
    stopPlayback(true);
    const box = { mode, time: sel, band: fsel };
    try {
      const { range, ch: changed } =
        sel.b - sel.a > LONG * sr
          ? await withBusy(
              'Editing the sound',
              ({ progress }, signal) => changeSpectralBox(ch, sr, box, { progress, signal }),
              { cancellable: true },
            )
          : await changeSpectralBox(ch, sr, box);
      const { label, done } = WORDS[mode];
      // The same selection, so that the box stays and another button can follow.
      if (!(await replaceRange(ch, range, changed, label, { sel, cursor }))) return;
      render();
      showToast(done, '', undoToastAction);
    } catch (error) {
      if (isCancel(error)) showToast('Cancelled.');
      else showFailure(error, 'The sound could not be changed.');
    }
  });
}
