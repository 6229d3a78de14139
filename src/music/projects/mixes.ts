/** Mixes of the multitrack. Loaded together with it. */
import {
  clearMix,
  isMixPlaying,
  isMixRecording,
  type MixSnapshot,
  MX,
  mixSnapshot,
  mixTitle,
  mxLoad,
  newMix,
  readMix,
  restoreMix,
  saveMixSoon,
  stopMix,
} from '../../audio/mix';
import { counted, showToast } from '../../shell';
import { addProjectButtons } from './buttons';
import { givenName, keepProjects, pjSaveSoon, resumeProject, startNewProject } from './kinds';
import { adoptMix } from './older-records';
import { pjThumbMix } from './thumbnails';

export function install(): void {
  // The name function gets the handle from here, so this registration comes first: the buttons,
  // the adoption of the old record and the resuming below all work on it.
  const mixes = keepProjects<MixSnapshot>({
    id: 'mix',
    title: 'Multitrack projects',
    one: 'mix',
    view: 'mix',
    fresh: () => `Mix ${new Date().toLocaleDateString(undefined, { day: 'numeric', month: 'short' })}`,
    empty: () => MX.tracks.length === 0,
    snap: mixSnapshot,
    // Offsets and trims are in samples, so the end of the last track is divided by the rate:
    // offset 48000, in 0 and out 96000 make 144000, or 3 s at 48000. The 0 keeps an empty list
    // from giving -Infinity.
    info: ({ tracks, sr }) => ({
      dur: Math.max(0, ...tracks.map((track) => track.offset + track.out - track.in)) / sr,
      sub: counted(tracks.length, 'track'),
      thumb: pjThumbMix(tracks),
    }),
    read: readMix,
    load: restoreMix,
    clear: clearMix,
    settle: stopMix,
    isBusy: isMixPlaying,
  });

  addProjectButtons(mixes);
  saveMixSoon.provide(() => pjSaveSoon('mix'));
  // An empty given name falls through to the title that next() makes.
  mixTitle.extend('the project', (next) => () => givenName('mix') || next());
  newMix.provide(() => {
    if (MX.tracks.length === 0) showToast('The mix is already empty.');
    else if (isMixRecording()) showToast('Stop recording first.');
    else void startNewProject('mix');
  });
  // Adoption comes before resuming because it may remember the id of the project it has made. Its
  // failure is swallowed: the old record is deleted only after its copy could be read back.
  mxLoad.provide(async () => {
    await adoptMix(mixes).catch(() => {});
    // What came in while it couldn't be read is a mix of its own.
    if (MX.tracks.length === 0) await resumeProject(mixes);
    MX.loaded = true;
  });
}
