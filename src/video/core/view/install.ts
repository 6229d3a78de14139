/** Puts the view into the page and keeps it in line with the project. */
import { render } from 'lit-html';
import { byId, players, publish, views } from '../../../shell';
import {
  fitPreview,
  renderBin,
  renderInspector,
  renderTimeline,
  showPlayhead,
  showVideoProjectName,
  updateSelButtons,
  vLoad,
  vPause,
  vRefresh,
} from '../operations';
import { vSeek } from '../playhead';
import { binTabs, TRANSITIONS, videoTools } from '../tables';
import { vDuration } from '../time';
import { LOOKS, normItem, VX } from '../vx';
import { videoView } from './markup';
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

export function installVideoView(): void {
  videoTools.add(...VIDEO_TOOLS);
  // Drawn at once, so that the parts installed after this find their elements. Once all rooms are installed the
  // router draws it again, with the buttons whose operation came later.
  drawView();
  updateSelButtons.provide(drawView);
  showVideoProjectName.provide(drawView);
  vRefresh.provide(refresh);

  views.add({
    id: 'video',
    markup: videoView,
    async enter() {
      if (vLoad.provided) await vLoad();
      refresh();
      showPlayhead();
    },
  });
  players.add({ id: 'video', staysIn: (view) => view === 'video', stop: vPause });
  new ResizeObserver(fitView).observe(byId('view-video'));
  publish('__velmoran', { VX, normItem, LOOKS, TRANSITIONS, vRefresh, vSeek });
}
