/** The load list: every room, in the order in which their links and rows are to stand. */
import { installBatch } from './audio/batch';
import { installAudioDsp } from './audio/dsp';
import { installAudioEditor } from './audio/editor';
import { addMixRows } from './audio/mix/rows';
import { addImageRows } from './image/rows';
import { addLibraryRows } from './library/rows';
import { addMusicRows } from './music/rows';
import { addQuickToolRows } from './quicktools/rows';
import { installShell, startShell } from './shell';
import { installVideoCore } from './video/core';
import { installVideoFinish } from './video/finish';
import { installVideoTools } from './video/tools';

installShell();
installAudioDsp();
installAudioEditor();
addMixRows();
installBatch();
addLibraryRows();
addMusicRows();
installVideoCore();
installVideoTools();
installVideoFinish();
addImageRows();
addQuickToolRows();

startShell();
