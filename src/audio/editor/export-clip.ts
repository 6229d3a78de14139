/** What the export dialog saves when nobody gives it anything else: the open clip. */
import { type AudioExportSource, type ExportFormat, makeRoom, openAudioExportDialog } from '../dsp';
import { inTurn } from './edit';
import { stopPlayback } from './playback';
import { leaveStore } from './put-away';
import { A, chosenPart } from './state';

function clipSource(): AudioExportSource {
  const { ch, sr, name, markers, mnames, credits } = A;
  return {
    ...{ ch, sr, name, sel: chosenPart(), markers, mnames, credits },
    onSaved(whole) {
      // Edits outside the saved part are kept nowhere yet.
      if (whole && A.ch === ch) A.dirty = false;
    },
  };
}

/** What the open clip is to become, once its user has chosen a part and presses Export. */
let planned: { name: string; format: ExportFormat } | null = null;

export function planExportAs(format: ExportFormat): void {
  planned = { name: A.name, format };
}

function takePlannedFormat(): ExportFormat | null {
  const format = planned?.name === A.name ? planned.format : null;
  planned = null;
  return format;
}

export function installExport(): void {
  makeRoom.extend("the audio editor's history", (next) => async () => (await leaveStore()) || next());
  openAudioExportDialog.extend("the audio editor's clip", (next) => async (format, source) => {
    stopPlayback();
    if (source) return next(format, source);
    // An edit that was made just before belongs to what is saved.
    const clip = await inTurn(async () => clipSource());
    return next(format ?? takePlannedFormat(), clip);
  });
}
