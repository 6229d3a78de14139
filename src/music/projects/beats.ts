/** Patterns of the beat maker. Its own setting holds the open one, too, for browsers that store nothing. */
import * as v from 'valibot';
import { oneByOne, publish, showToast } from '../../shell';
import { bmRenderGrid, bmStop } from '../beat/beat-view';
import { bmLoadPreset, bmNewBeat } from '../beat/operations';
import { isPresetBeat, presetBeat } from '../beat/presets';
import {
  type BeatPattern,
  BM,
  beatSchema,
  beatSnapshot,
  bmSave,
  emptyGrid,
  isBeatEmpty,
  restoreBeat,
} from '../beat/state';
import { keepOwnBeat, ksSave } from '../keys/song';
import { KS } from '../keys/state';
import { addProjectButtons } from './buttons';
import {
  givenName,
  keepProjects,
  pjSaveSoon,
  projectsAction,
  replaceOpen,
  resumeProject,
  startNewProject,
} from './kinds';
import { pjThumbBeat } from './thumbnails';

/** Whether the beat maker holds what the last visit left in it. */
let isResumed = false;

/** Another pattern takes the place of the one that was there, unless it is the same one as another tab has left it. */
function changeBeat(change: () => void, isSame = false): void {
  bmStop();
  change();
  if (isResumed && !isSame) keepOwnBeat();
  bmRenderGrid();
  bmSave();
}

export function installBeats(): void {
  const beats = keepProjects<BeatPattern>({
    id: 'beat',
    title: 'Beats',
    one: 'beat',
    view: 'beats',
    isSmall: true,
    fresh: (saved) => `Beat ${saved + 1}`,
    empty: isBeatEmpty,
    snap: beatSnapshot,
    info: ({ bpm, grid }) => ({ dur: 0, sub: `${bpm} BPM`, thumb: pjThumbBeat(grid) }),
    read: (stored) => v.parse(beatSchema, stored),
    load: (pattern, _, id) => changeBeat(() => restoreBeat(pattern), id === beats.open.id),
    clear: () => changeBeat(() => Object.assign(BM, { grid: emptyGrid(), swing: 0, mute: {}, isSent: false })),
    isBusy: () => BM.playing,
  });
  addProjectButtons(beats);
  bmSave.extend('beats are kept', (next) => () => {
    next();
    pjSaveSoon('beat');
    // The open song goes along with every change of its beat.
    if (isResumed && KS.withBeat) ksSave();
  });
  bmNewBeat.provide(() => {
    if (isBeatEmpty()) showToast('The pattern is already empty.');
    else void startNewProject('beat');
  });
  const inTurn = oneByOne();
  bmLoadPreset.provide((name) => inTurn(() => tryPreset(name)));
  // From outside the editor, patterns of anybody's making come in.
  publish('__velmoran', {
    replaceBeat: async (raw: unknown, title?: string) => replaceBeat(v.parse(beatSchema, raw), title),
  });
  // Without a store, the setting's pattern stays.
  void resumeProject(beats)
    .catch(() => {})
    .then(() => {
      isResumed = true;
    });
}

async function tryPreset(name: string): Promise<void> {
  const preset = presetBeat(name);
  // Who tries one after the other leaves no project of each.
  const isOnlyTried = isPresetBeat(BM) && !BM.isSent && !givenName('beat');
  if (preset && isOnlyTried) {
    changeBeat(() => restoreBeat(preset));
    return;
  }
  const replaced = preset && (await putBeat(preset));
  if (replaced && replaced.kept !== null) {
    showToast(`“${replaced.kept}” is kept in Projects`, '', projectsAction('beat'));
  }
}

const putBeat = (beat: BeatPattern, title?: string) =>
  replaceOpen('beat', () => changeBeat(() => restoreBeat(beat)), title);

/**
 * Makes a finished beat the open one, and saves it. The one before is kept as its project. False: it couldn't be kept,
 * and the user stays with it; then nothing has changed.
 */
export async function replaceBeat(beat: BeatPattern, title?: string): Promise<boolean> {
  return (await putBeat(beat, title)) !== false;
}
