/** The lanes' names and switches, at the left of the timeline. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, showToast } from '../../../shell';
import { renderTimeline, vPause } from '../operations';
import { edit } from '../project/undo';
import { trackSwitch, VX } from '../vx';
import type { Lane } from './lanes';

export function switchSnapping(): void {
  VX.snap = !VX.snap;
  renderTimeline();
  showToast(VX.snap ? 'Snapping on' : 'Snapping off');
}

function flip(name: string): void {
  vPause();
  edit(() => {
    VX.tracks = { ...VX.tracks, [name]: !VX.tracks[name] };
  });
}

const LOOKS = {
  hide: { on: 'eye', off: 'eyeoff', title: 'Hide track', undo: 'Show track' },
  mute: { on: 'vol', off: 'mute', title: 'Mute track', undo: 'Unmute track' },
} as const;

function laneButton(what: 'hide' | 'mute', { kind, lane, label }: Lane): TemplateResult {
  const name = trackSwitch(what, kind, lane);
  const off = Boolean(VX.tracks[name]);
  const look = LOOKS[what];
  const title = off ? look.undo : look.title;
  return html`<button class="btn icon ${off ? 'off' : ''}" data-tk=${name} title=${title} aria-label="${look.title} ${label}"
    aria-pressed=${off} @click=${() => flip(name)}>${icon(off ? look.off : look.on)}</button>`;
}

export function laneHeads(lanes: readonly Lane[]): TemplateResult {
  return html`<div class="vhd ruler"><span></span><button class="btn icon ${VX.snap ? 'on' : ''}" id="vSnapB"
      title="Snapping (N)" aria-label="Snapping" aria-pressed=${VX.snap} @click=${switchSnapping}>${icon('magnet')}</button></div>
    ${lanes.map(
      (lane) =>
        html`<div class="vhd" style=${`height:${lane.h}px`}><span>${lane.label}</span>${
          lane.kind === 'audio' ? nothing : laneButton('hide', lane)
        }${lane.kind === 'text' ? nothing : laneButton('mute', lane)}</div>`,
    )}`;
}
