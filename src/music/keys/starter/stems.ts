/** Every part as a file of its own, for other music programs. */
import { encodeWav } from '../../../audio/dsp';
import { cleanMediaName, isCancel, saveBlob, showFailure, showToast, withBusy, zipMany } from '../../../shell';
import { LOOP_RATE } from '../../render-loop';
import { songTitle } from '../midi/files';
import { ksStop } from '../playback';
import { renderStems } from '../render';
import { KS } from '../state';

export async function ksSaveStems(): Promise<void> {
  // `every` is also true when there are no parts at all, so that case ends here too.
  if (KS.parts.every(({ notes }) => notes.length === 0)) {
    showToast('Add some notes first.');
    return;
  }
  ksStop();
  // Taken before the rendering, so the file keeps the title the song had at the click.
  const name = `${songTitle()} stems.zip`;
  let made: { count: number; archive: Blob };
  try {
    made = await withBusy(
      'Rendering the parts',
      async ({ progress }, signal) => {
        const stems = await renderStems(progress, signal);
        // The number keeps the parts in order when sorted by name, and tells two parts of the same
        // name apart: "01 Piano.wav", "02 Piano.wav".
        const files = stems.map((stem, i) => ({
          name: `${String(i + 1).padStart(2, '0')} ${cleanMediaName(stem.name)}.wav`,
          data: encodeWav(stem.ch, LOOP_RATE, 24),
        }));
        return { count: files.length, archive: await zipMany(files) };
      },
      { cancellable: true },
    );
  } catch (error) {
    // Cancelling is the user's choice and ends without a message.
    if (!isCancel(error)) showFailure(error, 'Could not render the music.');
    return;
  }
  // The message waits for `saveBlob` to report success.
  if (await saveBlob(name, made.archive))
    showToast(`Saved ${made.count} stems. Drop them into any music app or the multitrack.`);
}
