/** The stretch of noise that noise reduction learns from. It stays with the clip. */
import { formatTime, showFailure, showToast } from '../../../shell';
import { dsp } from '../../dsp';
import { isStillOpen } from '../edit';
import { updateUI } from '../operations';
import { A } from '../state';
import { rangeOf } from './apply';

export function noiseNote(): string {
  const sample = A.nrProfile;
  if (!sample) return 'Noise sample: automatic';
  return `Noise sample: ${formatTime(sample.a / A.sr)} – ${formatTime(sample.b / A.sr)}`;
}

/** Learns the selection, to clean all of the clip by it; answers whether there is a new sample. */
export async function learnNoise(): Promise<boolean> {
  const { ch, sel, sr } = A;
  if (!ch || !sel) return false;
  try {
    const spec = await dsp('profile', rangeOf(ch, sel.a, sel.b), sr, {});
    if (!isStillOpen(ch)) return false;
    A.nrProfile = { spec, a: sel.a, b: sel.b };
    A.sel = null;
    updateUI();
    showToast('Noise sample saved');
    return true;
  } catch (error) {
    showFailure(error, 'Could not read the noise sample.');
    return false;
  }
}
