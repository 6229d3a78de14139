/** The whole mix as one sound, for the editor and for files. */
import { isCancel, operation, showFailure, withBusy } from '../../shell';
import { allCredits, openAudioExportDialog, type PlanarAudio } from '../dsp';
import { openInEditor } from '../editor';
import { stopMix } from './playback';
import { mxMixdown } from './rendering';
import { clipLength, type MixTrack, MX, mixRate } from './state';

/** The mix, made under the overlay. Tells of a failure itself. */
async function mixedDown(): Promise<PlanarAudio | null> {
  if (MX.tracks.length === 0) return null;
  await stopMix();
  try {
    const ch = await withBusy('Mixing', (job, signal) => mxMixdown({ onProgress: job.progress, signal }), {
      cancellable: true,
    });
    return ch && { ch, sr: mixRate(), credits: allCredits(MX.tracks) };
  } catch (error) {
    if (!isCancel(error)) showFailure(error, 'Mixing failed.');
    return null;
  }
}

/** What the file is called at first. */
export const mixTitle = operation('mixTitle', () => 'Mix');

export async function exportMix(): Promise<void> {
  const mix = await mixedDown();
  if (!mix) return;
  const source = { ...mix, len: mix.ch[0]?.length ?? 0, sel: null, markers: [], name: mixTitle() };
  void openAudioExportDialog(null, source);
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
