/** The whole mix as one sound, for the editor and for files. */
import { isCancel, operation, showFailure, showToast, withBusy } from '../../shell';
import { allCredits, keepBelow, openAudioExportDialog, quieterBy } from '../dsp';
import { openInEditor } from '../editor';
import { stopMix } from './playback';
import { type MixdownOptions, mxMixdown } from './rendering';
import { clipLength, type MixTrack, MX, mixRate } from './state';

/** What the file is called at first. */
export const mixTitle = operation('mixTitle', () => 'Mix');

/** As a file can hold it: what is too loud would be cut off there. Tells how much quieter that made it. */
export async function mixForFile(
  options: MixdownOptions,
): Promise<{ ch: Float32Array[]; quieter: string | null } | null> {
  const ch = await mxMixdown(options);
  if (!ch) return null;
  const gain = await keepBelow(ch, options);
  const quieter = `${quieterBy(gain)}: the tracks together were too loud for a file.`;
  return { ch, quieter: gain < 1 ? quieter : null };
}

export async function exportMix(): Promise<void> {
  if (MX.tracks.length === 0) return;
  await stopMix();
  try {
    const mixed = await withBusy(
      'Mixing',
      ({ progress: onProgress }, signal) => mixForFile({ onProgress, signal }),
      { cancellable: true },
    );
    if (!mixed) return;
    const { ch, quieter } = mixed;
    void openAudioExportDialog(null, {
      ...{ ch, sr: mixRate(), name: mixTitle(), credits: allCredits(MX.tracks) },
      onSaved() {
        if (quieter) showToast(`Saved ${quieter}`);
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
    // The clip's own list: what is noted of the track's isn't said of it.
    const ch = whole ? [...track.ch] : track.ch.map((channel) => channel.slice(track.in, track.out));
    return { ch, sr: mixRate(), credits: track.credits };
  };
  return openInEditor(used, track.name, 'This track opens in the editor.');
});
