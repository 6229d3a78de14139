/** The clip maker, which is loaded when somebody first needs it. It works with the video editor's parts. */
import {
  byId,
  drawView,
  giveKeysBack,
  loadView,
  players,
  publish,
  type ScriptProgress,
  type Wing,
  workForScript,
} from '../../shell';
import { type MediaRecord, projIndex, vLoad } from '../../video/core';
import { ckAnalyse } from './analyse';
import { drawBars } from './bar-drawing';
import { installKeys } from './keys';
import { ckStopPreview, sizePreview } from './preview';
import { ckProject, ckReframe } from './project';
import { ckRestore, keeper } from './saved';
import { ckRender, ckRenderList, ckSelect } from './select';
import { ckOpen, ckSuggest, closeVideo, findAgain, lookThrough } from './source';
import { CK } from './state';
import { chooseVideo, clipsView } from './view';
import './clips.css';

export { ckOpen };

export async function install(): Promise<void> {
  await loadView('video', { quietly: true });
  installKeys();
  players.add({ id: 'clips', staysIn: (view) => view === 'clips', stop: ckStopPreview });
  keeper.listen();
  new ResizeObserver(fit).observe(byId('view-clips'));
  giveKeysBack(byId('view-clips'));
  publish('__velmoran', { ckSelect, ckReframe, ckRenderList, ckProject });
  publish('__velmoranAI', {
    ckOpen,
    ckAnalyse: (media: MediaRecord, progress?: ScriptProgress, isCancelled?: () => boolean) =>
      workForScript(progress, isCancelled, (set, signal) => ckAnalyse(media, { set }, signal)),
    ckSuggest,
    ckSuggest_: ckSuggest,
  });
}

function fit(): void {
  if (!CK.media || byId('view-clips').hidden) return;
  sizePreview();
  drawBars();
}

/** Shows the videos of the last project, too, without beginning one for somebody who has none. */
async function offerProject(): Promise<void> {
  if ((await projIndex()).length === 0) return;
  await vLoad();
  drawView('clips');
}

/** What was known of a video that came back was damaged. */
async function lookAgain(media: MediaRecord): Promise<void> {
  CK.an = await lookThrough(media);
  if (CK.an) findAgain();
  else closeVideo();
}

async function ckEnter(): Promise<void> {
  const isBack = await ckRestore();
  ckRender();
  if (!CK.media) void offerProject();
  else if (isBack && !CK.an) void lookAgain(CK.media);
}

export const views: Wing['views'] = { clips: { markup: clipsView, enter: ckEnter } };

/** The first of the files; there is one long video at a time. */
export async function openFiles([file]: File[]): Promise<void> {
  if (file) await ckOpen(file);
}

/** For those who come to make clips: with nothing open, they choose a video at once. */
export async function begin(): Promise<void> {
  if (!CK.media && navigator.userActivation?.isActive) await chooseVideo();
}
