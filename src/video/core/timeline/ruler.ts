/** The ruler over the lanes, with markers and the range that is exported. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatTime } from '../../../shell';
import { vDuration } from '../time';
import { clockText } from '../view/clock';
import { chapterKey, VX } from '../vx';
import type { Redraw } from './item-view';
import { RULER_HEIGHT, rulerEnd, rulerStep } from './lanes';

/** Small lines between two labels. */
const PARTS = 5;
const TICK = 7;
const WIDEST_TITLE = 200;

function labels(part: Redraw, end: number): TemplateResult[] {
  const step = rulerStep(VX.pps, VX.tcMode);
  const shown: TemplateResult[] = [];
  // A label that begins before the drawn part may reach into it.
  const first = Math.max(0, Math.floor(part.from / VX.pps / step) - 1);
  for (let i = first; i * step <= end && i * step * VX.pps < part.to; i++) {
    const t = i * step;
    shown.push(
      html`<label aria-hidden="true" style=${`left:${(t * VX.pps).toFixed(1)}px`}>${clockText(t, step < 1 ? 1 : 0)}</label>`,
    );
  }
  return shown;
}

function ticks(part: Redraw, end: number): TemplateResult {
  const gap = (rulerStep(VX.pps, VX.tcMode) / PARTS) * VX.pps;
  const from = Math.max(0, part.from);
  let path = '';
  for (let i = Math.ceil(from / gap); i * gap < part.to && i * gap <= end * VX.pps; i++) {
    if (i % PARTS !== 0) path += `M${Math.round(i * gap - from) + 0.5},${RULER_HEIGHT}v-${TICK}`;
  }
  return html`<svg class="ticks" style=${`left:${from}px;width:${part.to - from}px`} aria-hidden="true"><path d=${path}></path></svg>`;
}

function range(): TemplateResult | typeof nothing {
  if (VX.inPt === null && VX.outPt === null) return nothing;
  const from = VX.inPt ?? 0;
  const length = Math.max(0, (VX.outPt ?? vDuration()) - from);
  return html`<i class="vio" style=${`left:${from * VX.pps}px;width:${length * VX.pps}px`}></i>`;
}

/** A title ends before the next marker, and leaves some of the ruler to be read. */
function marker(t: number, i: number): TemplateResult {
  const room = Math.min(WIDEST_TITLE, ((VX.markers[i + 1] ?? Number.POSITIVE_INFINITY) - t) * VX.pps - 1);
  const title = VX.chapters[chapterKey(t)] ?? '';
  const name = `${title || `Marker ${i + 1}`} at ${formatTime(t, 2)}`;
  const tip = `${name} (right-click to rename, double-click to remove)`;
  return html`<span class="vmk" data-mk=${i} title=${tip} tabindex="0" role="button" aria-haspopup="menu"
    aria-label=${name} style=${`left:${(t * VX.pps).toFixed(1)}px;max-width:${room.toFixed(1)}px`}>${title ? html`<b>${title}</b>` : nothing}</span>`;
}

/** Of markers on one pixel, only the first can be seen and pressed. */
function markers(): TemplateResult[] {
  const shown: TemplateResult[] = [];
  let free = Number.NEGATIVE_INFINITY;
  for (const [i, t] of VX.markers.entries()) {
    if (t * VX.pps < free) continue;
    free = t * VX.pps + 1;
    shown.push(marker(t, i));
  }
  return shown;
}

export function ruler(part: Redraw): TemplateResult {
  const end = rulerEnd();
  return html`<div id="vRuler" class=${VX.tcMode === 'tc' ? 'tcm' : nothing}>${ticks(part, end)}${labels(part, end)}${range()}${markers()}</div>`;
}
