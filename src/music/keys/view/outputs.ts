/** Where the song goes as sound. */
import { openAudioExportDialog, sendToMixer } from '../../../audio/dsp';
import { showToast } from '../../../shell';
import { pjSaveNow } from '../../projects/kinds';
import { ksStop } from '../playback';
import { rollSound } from '../render';

export async function exportSong(): Promise<void> {
  ksStop();
  const song = await rollSound();
  if (song) await openAudioExportDialog('wav-24', song);
}

/** The track knows its song: sent again after a change, that takes its place. */
export async function singOver(): Promise<void> {
  ksStop();
  const song = await rollSound();
  if (!song) return;
  const project = await pjSaveNow('keys');
  const key = project === null ? 'keys' : `keys:${project}`;
  await sendToMixer([{ ...song, from: { key, src: 'keys', name: song.name } }]);
  showToast('Your song is in the multitrack. Press Record to sing or play over it.');
}
