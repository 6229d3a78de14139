/** Files from this device for My library. */
import { counted, pickFiles, showToast, withBusy, yieldToEventLoop } from '../../shell';
import { libSave } from './own-files';

/** Lets people choose files and keeps them; `done` is called afterwards. Must be called from a press. */
export async function libAddFiles(
  accept = 'video/*,image/*,audio/*',
  done: () => void = () => {},
): Promise<void> {
  const files = await pickFiles({ accept });
  if (files.length === 0) return;
  const title = files.length === 1 ? 'Saving file' : `Saving ${files.length} files`;
  let saved = 0;
  await withBusy(title, async (job) => {
    await yieldToEventLoop();
    for (const [i, file] of files.entries()) {
      await libSave(file).then(
        () => saved++,
        () => {},
      );
      job.progress((i + 1) / files.length);
    }
  });
  const missing = files.length - saved;
  if (saved === 0) showToast("Couldn't save those files. The device may be out of space.", 'warn');
  else if (missing === 0) showToast(`${counted(saved, 'file')} saved to My library`);
  else {
    showToast(
      `${counted(saved, 'file')} saved to My library. ${counted(missing, 'file')} couldn't be saved.`,
      'warn',
    );
  }
  done();
}
