/** Over an editor that works for another one: the way back, with what was changed. */
import { html, render } from 'lit-html';
import { byId, go, icon, later, queryAll, VIEW_SECTIONS } from '../../shell';
import { endLink, endStaleLink, showReturnBar, stLink } from './link';
import { stSend } from './send';
import { type ReturnLink, ST_EDITOR_VIEWS } from './types';

/**
 * The clearing lives with each kind of copy, so a link's `to` decides which of these two runs.
 */
const forgetInVideo = later(() => import('./editors/video')).fn('forgetOpened');
const forgetInMix = later(() => import('./editors/mix')).fn('forgetOpened');

const PLACES = {
  video: ['for your video', 'Update the video'],
  mix: ['for your multitrack', 'Update the multitrack'],
} as const satisfies Record<ReturnLink['to'], readonly [string, string]>;

/**
 * Goes through the same stSend as a first sending, from the editor that did the work to the one
 * that holds the copy. The link goes along as `ret`, which makes it replace that copy. The bar is
 * drawn again afterwards.
 */
async function update(): Promise<void> {
  // Has to come before stLink.ret is read: a link that no longer holds may be dropped here, and
  // then nothing is sent.
  endStaleLink();
  const { ret } = stLink;
  if (!ret) return;
  await stSend(ret.src, ret.to, { ret, what: ret.what });
  await showReturnBar();
}

function back({ to }: ReturnLink): void {
  endLink();
  go(ST_EDITOR_VIEWS[to]);
}

/** What is sent from now on is something else. */
function stopLinking(ret: ReturnLink): void {
  endLink();
  void (ret.to === 'video' ? forgetInVideo(ret) : forgetInMix(ret));
}

/**
 * Can be called at any time and as often as needed: bars outside the linked editor's section go,
 * and one that is there already is used again. Without a link, section is undefined and matches no
 * parent, so all bars go.
 */
export function drawReturnBar(): void {
  const { ret } = stLink;
  const section = ret && byId(VIEW_SECTIONS[ST_EDITOR_VIEWS[ret.src]]);
  const bars = queryAll('.stret');
  for (const bar of bars) if (bar.parentElement !== section) bar.remove();
  if (!ret || !section) return;
  let bar = bars.find(({ parentElement }) => parentElement === section);
  if (!bar) {
    bar = document.createElement('div');
    bar.className = 'stret';
    bar.setAttribute('role', 'status');
    section.prepend(bar);
  }
  const [place, label] = PLACES[ret.to];
  // Drawing into the same element updates it in place. Back and Stop linking get the link of this
  // drawing, while update looks up the current one when it is clicked.
  render(
    html`${icon('link')}<span>Editing <b>${ret.name}</b><span class="to"> ${place}</span></span>
      <button class="btn ghost" id="stBack" @click=${() => back(ret)}>Back</button>
      <button class="btn primary" id="stUp" @click=${update}>${label}</button>
      <button class="btn ghost icon" id="stX" title="Stop linking" aria-label="Stop linking" @click=${() => stopLinking(ret)}>${icon('x')}</button>`,
    bar,
  );
}
