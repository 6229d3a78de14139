/** The project's sound without its pictures, as any of the files that sound is saved as. */
import { openAudioExportDialog } from '../../../audio/dsp';
import { isCancel, showFailure, withBusy, yieldToEventLoop } from '../../../shell';
import { exportedDocument } from '../operations';
import { vDuration } from '../time';
import { VX } from '../vx';
import { mixWhole } from './soundtrack';
import { SOUND_RATE } from './writer';

export async function openSoundInAudioEditor(name = VX.pname): Promise<void> {
  const project = exportedDocument();
  try {
    const mix = async (job: { progress(fraction: number): void }, signal: AbortSignal) => {
      await yieldToEventLoop();
      // `mixWhole` takes no signal, so a cancel is noticed when it next reports progress: the
      // throw in this callback is what breaks off the mix.
      return mixWhole(project, 0, vDuration(), (fraction) => {
        signal.throwIfAborted();
        job.progress(fraction);
      });
    };
    const ch = await withBusy('Mixing audio', mix, { cancellable: true });
    // The mixed channels go in as they are, so the rate has to be the one they were mixed at.
    await openAudioExportDialog(null, { ch, sr: SOUND_RATE, name: name || 'My video' });
  } catch (error) {
    // Cancelling ends here silently; other errors are shown.
    if (!isCancel(error)) showFailure(error, 'Could not mix the audio.');
  }
}
