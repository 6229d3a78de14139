/** The whole mix as one sound, for the editor and for files. */
import { confirmDialog, go, isCancel, operation, showToast, withBusy } from '../../shell';
import { type Channels, openAudioExportDialog } from '../dsp';
import { A, scheduleSave, setAudio } from '../editor';
import { stopMix } from './playback';
import { mxMixdown } from './rendering';
import { clipLength, type MixTrack, MX, mixRate } from './state';

/** Mixes down under the overlay, gives the result on, and tells of a failure. */
async function withMixdown(use: (ch: Channels) => void): Promise<void> {
  if (MX.tracks.length === 0) return;
  await stopMix();
  try {
    const ch = await withBusy('Mixing', (job, signal) => mxMixdown({ onProgress: job.progress, signal }), {
      cancellable: true,
    });
    if (ch) use(ch);
  } catch (error) {
    if (!isCancel(error)) showToast('Mixing failed.', 'warn');
  }
}

/** Whether the clip in the editor may go. */
async function mayReplaceClip(what: string): Promise<boolean> {
  if (!A.ch || A.isExample) return true;
  const text = `${what} The clip that is open there now is replaced.`;
  return confirmDialog('Replace the clip in the editor?', text, 'Replace');
}

function openInEditor(ch: Channels, name: string): void {
  setAudio(ch, mixRate(), name);
  A.dirty = true;
  scheduleSave();
  go('audio');
}

export async function mixToEditor(): Promise<void> {
  if (MX.tracks.length === 0) return;
  if (!(await mayReplaceClip('The mix opens in the editor so you can keep editing it.'))) return;
  await withMixdown((ch) => {
    openInEditor(ch, 'Mix');
    showToast('Mix opened in the editor');
  });
}

export function exportMix(): Promise<void> {
  return withMixdown((ch) => {
    const source = { ch, sr: mixRate(), len: ch[0]?.length ?? 0, sel: null, markers: [], name: 'Mix' };
    void openAudioExportDialog(null, source);
  });
}

/** Opens what a track uses of its sound in the editor; tells whether it did. Sending between editors extends it. */
export const openTrackInEditor = operation('openTrackInEditor', async (track: MixTrack): Promise<boolean> => {
  if (!(await mayReplaceClip('This track opens in the editor.'))) return false;
  await stopMix();
  const whole = clipLength(track) === track.len;
  const ch = whole ? track.ch : track.ch.map((channel) => channel.slice(track.in, track.out));
  openInEditor(ch, track.name);
  return true;
});
