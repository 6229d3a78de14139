/** What the export dialog saves when nobody gives it anything else: the open clip. */
import { type AudioExportSource, makeRoom, openAudioExportDialog } from '../dsp';
import { stopPlayback } from './playback';
import { leaveStore } from './put-away';
import { A } from './state';

function clipSource(): AudioExportSource {
  const { ch, sr, name, sel, markers, mnames } = A;
  return {
    ...{ ch, sr, name, sel, markers, mnames },
    onSaved(whole) {
      // Edits outside the saved part are kept nowhere yet.
      if (whole && A.ch === ch) A.dirty = false;
    },
  };
}

export function installExport(): void {
  makeRoom.extend("the audio editor's history", (next) => async () => (await leaveStore()) || next());
  openAudioExportDialog.extend("the audio editor's clip", (next) => (format, source) => {
    stopPlayback();
    return next(format, source ?? clipSource());
  });
}
