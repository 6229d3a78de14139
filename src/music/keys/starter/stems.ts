/** Every part as a file of its own, for other music programs. */
import { encodeWav } from '../../../audio/dsp';
import { cleanMediaName, saveBlob, showToast, withBusy, type ZipEntry, zipMany } from '../../../shell';
import { LOOP_RATE } from '../../render-loop';
import { songTitle } from '../midi/files';
import { ksStop } from '../playback';
import { renderStems } from '../render';
import { KS } from '../state';

export async function ksSaveStems(): Promise<void> {
  if (KS.parts.every(({ notes }) => notes.length === 0)) {
    showToast('Add some notes first.');
    return;
  }
  ksStop();
  const name = `${songTitle()} stems.zip`;
  let files: ZipEntry[];
  try {
    files = await withBusy('Rendering the parts', async ({ progress }) => {
      const stems = await renderStems(progress);
      return stems.map((stem, i) => ({
        name: `${String(i + 1).padStart(2, '0')} ${cleanMediaName(stem.name)}.wav`,
        data: encodeWav(stem.ch, LOOP_RATE, 24),
      }));
    });
  } catch {
    showToast('Could not render the music.', 'warn');
    return;
  }
  if (await saveBlob(name, await zipMany(files)))
    showToast(`Saved ${files.length} stems. Drop them into any music app or the multitrack.`);
}
