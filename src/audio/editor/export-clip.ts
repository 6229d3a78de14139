/** What the export dialog saves when nobody gives it anything else: the open clip. */
import { type AudioExportSource, openAudioExportDialog } from '../dsp';
import { stopPlayback } from './playback';
import { A } from './state';

function clipSource(): AudioExportSource {
  const { ch, sr, name, sel, markers, mnames } = A;
  return {
    ...{ ch, sr, name, sel, markers, mnames },
    onSaved(whole) {
      if (whole && A.ch === ch) A.dirty = false;
    },
  };
}

export function installExport(): void {
  openAudioExportDialog.extend("the audio editor's clip", (next) => (format, source) => {
    stopPlayback();
    return next(format, source ?? clipSource());
  });
}
