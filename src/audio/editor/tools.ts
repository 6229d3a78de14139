/** Tools of the start page and the tool search that begin with a file and go on in this editor. */
import { showToast } from '../../shell';
import { type EffectId, M4R_MAX_SECONDS, openAudioExportDialog } from '../dsp';
import { setSel } from './clip';
import { planExportAs } from './export-clip';
import { openPicked } from './open';
import { updateUI } from './operations';
import { openFx } from './rack/dialog';
import { A, chosenPart } from './state';

/** What a ringtone starts with when nothing is selected, in seconds. */
const FIRST_CHOICE_SECONDS = 30;
/** The speed of songs that are "slowed and reverb", in percent. */
const SLOWED = 80;

function chooseRingtone(): void {
  if (chosenPart() || A.len <= M4R_MAX_SECONDS * A.sr) {
    void openAudioExportDialog('m4r');
    return;
  }
  setSel(0, FIRST_CHOICE_SECONDS * A.sr);
  updateUI();
  planExportAs('m4r');
  showToast('Drag to choose up to 40 seconds, then press Export.');
}

/** What each does once its file is open. */
const NEXT = {
  // Of a video, too, it is the sound that is cut here.
  cut() {},
  join() {
    if (A.markers.length === 0) showToast('Pick two or more files to join them.');
  },
  convert: () => void openAudioExportDialog(),
  video: () => void openAudioExportDialog('mp3-192'),
  ring: chooseRingtone,
  speed: () => openFx('speed', { values: { pct: SLOWED }, next: 'reverb' }),
} as const;

export type SoundTool = keyof typeof NEXT;

/** Opens the files that were picked for a tool or an effect, and starts it. */
export function startWithSound(tool: SoundTool | EffectId, files: File[]): Promise<void> {
  return openPicked(files, tool in NEXT ? NEXT[tool as SoundTool] : () => openFx(tool));
}
