/** The load list: every room, in the order in which their links and rows are to stand. */
import { addBatchRows } from './audio/batch/rows';
import { addSoundRows } from './audio/dsp/rows';
import { addAudioRows } from './audio/editor/rows';
import { addMixRows } from './audio/mix/rows';
import { addAutoVideoRows } from './autovideo/rows';
import { addImageRows } from './image/rows';
import { addLibraryRows } from './library/rows';
import { addMusicRows } from './music/rows';
import { addQuickToolRows } from './quicktools/rows';
import { addSelfTest } from './selftest/rows';
import { installShell, startShell, styleSheetRead } from './shell';
import { addVideoRows } from './video/rows';

// No `await` out here: the program would come in fifty files in place of one.
void styleSheetRead().then(() => {
  installShell();
  addSoundRows();
  addAudioRows();
  addMixRows();
  addBatchRows();
  addLibraryRows();
  addMusicRows();
  addVideoRows();
  addImageRows();
  addAutoVideoRows();
  addQuickToolRows();
  addSelfTest();

  startShell();
});
