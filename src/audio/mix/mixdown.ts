/** The whole mix as one sound, for the editor and for files. */
import { gainToDb, isCancel, operation, showFailure, showToast, withBusy } from '../../shell';
import { allCredits, keepBelow, openAudioExportDialog } from '../dsp';
import { openInEditor } from '../editor';
import { stopMix } from './playback';
import { mxMixdown } from './rendering';
import { clipLength, type MixTrack, MX, mixRate } from './state';

/** What the file is called at first. */
export const mixTitle = operation('mixTitle', () => 'Mix');

export async function exportMix(): Promise<void> {
  if (MX.tracks.length === 0) return;
  await stopMix();
  try {
    const mixed = await withBusy(
      'Mixing',
      async ({ progress: onProgress }, signal) => {
        const ch = await mxMixdown({ onProgress, signal });
        // Files would cut off what is too loud.
        return ch && { ch, gain: await keepBelow(ch, { signal }) };
      },
      { cancellable: true },
    );
    if (!mixed) return;
    const { ch, gain } = mixed;
    const quieter = `Saved ${gainToDb(1 / gain).toFixed(1)} dB quieter: the tracks together were too loud for a file.`;
    void openAudioExportDialog(null, {
      ...{ ch, sr: mixRate(), name: mixTitle(), credits: allCredits(MX.tracks) },
      onSaved() {
        if (gain < 1) showToast(quieter);
      },
    });
  } catch (error) {
    if (!isCancel(error)) showFailure(error, 'Mixing failed.');
  }
}

/** Opens what a track uses of its sound in the editor; tells whether it did. Sending between editors extends it. */
export const openTrackInEditor = operation('openTrackInEditor', (track: MixTrack): Promise<boolean> => {
  const used = async () => {
    await stopMix();
    const whole = clipLength(track) === track.len;
    const ch = whole ? track.ch : track.ch.map((channel) => channel.slice(track.in, track.out));
    return { ch, sr: mixRate(), credits: track.credits };
  };
  return openInEditor(used, track.name, 'This track opens in the editor.');
});
