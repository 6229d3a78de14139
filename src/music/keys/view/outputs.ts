/** Where the song goes as sound. */
import { openAudioExportDialog, sendToMixer } from '../../../audio/dsp';
import { openInEditor } from '../../../audio/editor';
import { showToast } from '../../../shell';
import { songTitle } from '../midi/files';
import { ksStop } from '../playback';
import { rollSound } from '../render';

export async function exportSong(): Promise<void> {
  ksStop();
  const song = await rollSound();
  if (song) await openAudioExportDialog('wav-24', song);
}

export async function songToMixer(message: string): Promise<void> {
  ksStop();
  const song = await rollSound();
  if (!song) return;
  await sendToMixer([song]);
  showToast(message);
}

export async function songToEditor(): Promise<void> {
  ksStop();
  await openInEditor(rollSound, songTitle(), 'Your music opens in the audio editor.');
}
