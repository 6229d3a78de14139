import { publish, showToast } from '../../../shell';
import { setAudio, updateUI } from '../operations';
import { A } from '../state';
import { cut } from './cut';
import { renderTranscriptPanel } from './operations';
import { draw, followSound, toggleTranscript } from './panel';
import { read } from './read';
import { ATR, bringWordsBack, isStale } from './state';

const FOLLOW_MS = 120;

export function installTranscript(): void {
  renderTranscriptPanel.provide(draw);
  setAudio.extend('words of the clip before', (next) => (...clip) => {
    next(...clip);
    ATR.words = ATR.ch = ATR.sel = null;
    draw();
  });
  // Undo and Redo bring back what was known of a version; any other edit may put the words out of place.
  let wasStale = false;
  updateUI.extend('words of this version', (next) => () => {
    next();
    if (!bringWordsBack() && wasStale === isStale()) return;
    wasStale = isStale();
    if (ATR.open) draw();
  });
  setInterval(followSound, FOLLOW_MS);
  publish('__velmoranAtr', { get: () => ATR, read, cut });
}

/** The tool "Edit audio by editing text". */
export function startTranscript(): void {
  toggleTranscript(true);
  if (!A.ch) showToast('Open or record a clip, then press Read the speech.');
}
