/** The sample edit of the start page: three clips with cross-fades, two titles and music, made on the spot. */
import { arrive, fetchSamples, openSampleEdit, SAMPLE_CREDIT, showToast } from '../../shell';
import { projSaveNow, vImport, vNewProject, vRefresh } from './operations';
import { vLoad } from './project/open';
import { vDuration } from './time';
import { zoomToFit } from './timeline/zoom';
import type { VideoProject } from './types';
import { type ItemDraft, nextItemId, normItem, VX } from './vx';

const NAME = 'Sample: a day in the meadow';

const CROSS_FADE = 0.6;

const OPENING: Omit<ItemDraft<'text'>, 'id'> = {
  text: 'A day in the meadow',
  start: 0.3,
  dur: 2.8,
  font: 'display',
  size: 'xl',
  style: 'shadow',
  pos: 'middle',
  anim: 'pop',
};

const CLOSING: Omit<ItemDraft<'text'>, 'id'> = {
  text: 'Made in Velmoran',
  dur: 2.4,
  font: 'bold',
  size: 'm',
  color: '#111111',
  style: 'box',
  boxColor: '#ffd23f',
  pos: 'bottom',
  anim: 'pop',
};
/** The closing title begins this long before the end. */
const CLOSING_SECONDS = 2.6;

/** Makes a finished video of clips and a song that lie one after another. */
export function arrangeSample(project: VideoProject): void {
  project.v1.forEach((clip, i) => {
    clip.mute = true;
    clip.volume = 0;
    // A transition belongs to the clip that it leads out of.
    if (i < project.v1.length - 1) clip.tr = { type: 'cross', dur: CROSS_FADE };
  });
  const length = vDuration(project);
  for (const sound of project.audio) {
    sound.out = Math.min(sound.out, sound.in + length);
    sound.fadeIn = 0.2;
    sound.fadeOut = 1.5;
    sound.volume = 0.85;
  }
  const closing = { ...CLOSING, start: Math.max(0, length - CLOSING_SECONDS) };
  for (const title of [OPENING, closing]) {
    project.texts.push(normItem<'text'>({ ...title, id: nextItemId() }, 'text'));
  }
}

async function makeSampleEdit(): Promise<void> {
  const files = await fetchSamples(['meadow', 'bird', 'bunny', 'song']);
  if (!files) return;
  await arrive('video');
  await vLoad();
  if (!(await vNewProject(NAME))) return;
  const project = VX.pid;
  await vImport(files);
  // Another project may have been opened meanwhile; what couldn't be imported has been told.
  if (VX.pid !== project || VX.v1.length === 0) return;
  arrangeSample(VX);
  VX.sel = null;
  vRefresh();
  zoomToFit();
  // A store that refuses has told the user; the edit is open all the same.
  await projSaveNow().catch(() => false);
  showToast(
    `A sample edit is ready: clips, music, titles and transitions. Press play, then change anything. ${SAMPLE_CREDIT}`,
  );
}

export function installSampleEdit(): void {
  openSampleEdit.provide(makeSampleEdit);
}
