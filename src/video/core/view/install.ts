/** Puts the view into the page and keeps it in line with the project. */

import { render } from 'lit-html';
import { parseSubs, toSRT } from '../../../audio/dsp';
import { byId, players, publish, type Wing } from '../../../shell';
import { vOutSize } from '../frame-size';
import { vFind } from '../items';
import {
  drawVideoView,
  renderBin,
  renderInspector,
  renderTimeline,
  showPlayhead,
  vPause,
  vRefresh,
} from '../operations';
import { vSeek } from '../playhead';
import { fitPreview } from '../preview/frames';
import { vRedo, vSaveSoon, vUndo } from '../project';
import { vLoad } from '../project/open';
import { selAll, vSelect, vSetSel, vToggleSel } from '../selection';
import { binTabs, TRANSITIONS, videoTools, workPages } from '../tables';
import { beatTimes, itemDur, rampTab, setKf, srcTime, v1At, v1Starts, vDuration, volEnv, xfAt } from '../time';
import { fitWhenDue } from '../timeline/zoom';
import { LOOKS, normItem, VX } from '../vx';
import { readClockMode } from './clock';
import { videoView } from './markup';
import { openPage } from './pages';
import { SHEET_TOOLS } from './sheet';
import { VIDEO_TOOLS } from './tools';

/** Redraws the view's own parts: buttons, names, lengths. Costs little, since only what differs is touched. */
function drawView(): void {
  render(videoView(), byId('view-video'));
}

function refresh(): void {
  VX.time = Math.min(VX.time, vDuration());
  drawView();
  renderBin();
  renderTimeline();
  renderInspector();
  fitPreview();
  for (const tab of binTabs.rows()) if (!byId(tab.id).hidden) tab.render();
}

function fitView(): void {
  if (byId('view-video').hidden) return;
  fitPreview();
  renderTimeline();
}

export const videoViews: Wing['views'] = {
  video: {
    markup: videoView,
    async enter() {
      await vLoad();
      refresh();
      fitWhenDue();
      showPlayhead();
    },
    pages: () =>
      workPages
        .rows()
        .flatMap(({ id, search }) => (search ? [{ ...search, id, show: () => openPage(id) }] : [])),
  },
};

export function installVideoView(): void {
  readClockMode();
  videoTools.add(...VIDEO_TOOLS, ...SHEET_TOOLS);
  // Drawn at once, so that the parts installed after this find their elements. When all is installed, it is drawn again,
  // with the buttons whose operation came later.
  drawView();
  drawVideoView.provide(drawView);
  vRefresh.provide(refresh);

  players.add({ id: 'video', staysIn: (view) => view === 'video', stop: vPause });
  new ResizeObserver(fitView).observe(byId('view-video'));
  publish('__velmoran', {
    VX,
    LOOKS,
    get TRANSITIONS() {
      return TRANSITIONS.rows().map(({ id, label }) => [id, label]);
    },
    normItem,
    vOutSize,
    vRefresh,
    vSeek,
    vSaveSoon,
    vUndo,
    vRedo,
    vFind,
    vSelect,
    vSetSel,
    vToggleSel,
    selAll,
    vDuration,
    v1At,
    v1Starts,
    itemDur,
    srcTime,
    rampTab,
    xfAt,
    setKf,
    toSRT,
    parseSubs,
    beatTimes,
    volEnv,
  });
}
