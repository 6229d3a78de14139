/** Tools that begin with a file and go on with an effect or the export dialog. */
import { isIndexed, showToast, toolRunners } from '../../../shell';
import { type ExportFormat, FX, M4R_MAX_SECONDS, openAudioExportDialog } from '../../dsp';
import { setSel } from '../clip';
import { planExportAs } from '../export-clip';
import { pickAndOpen } from '../open';
import { openFx, updateUI } from '../operations';
import { A } from '../state';

/** What a ringtone starts with when nothing is selected, in seconds. */
const FIRST_CHOICE_SECONDS = 30;

/** Lets the user choose a file and saves its sound in another format. */
export function convertAudio(format?: ExportFormat): Promise<void> {
  return pickAndOpen(() => void openAudioExportDialog(format));
}

function chooseRingtone(): void {
  if (A.sel || A.len <= M4R_MAX_SECONDS * A.sr) {
    void openAudioExportDialog('m4r');
    return;
  }
  setSel(0, FIRST_CHOICE_SECONDS * A.sr);
  updateUI();
  planExportAs('m4r');
  showToast('Drag to choose up to 40 seconds, then press Export.');
}

export function installEffectTools(): void {
  for (const [id, { label }] of Object.entries(FX)) {
    const run = () => pickAndOpen(() => openFx(id));
    // The tool index has names of its own for some of them.
    toolRunners.add(
      isIndexed(id) ? { id, run } : { id, run, unlisted: true, link: { view: 'audio', title: label } },
    );
  }
  toolRunners.add(
    { id: 'convert', run: () => convertAudio() },
    { id: 'video', run: () => convertAudio('mp3-192') },
    { id: 'ring', run: () => pickAndOpen(chooseRingtone) },
  );
}
