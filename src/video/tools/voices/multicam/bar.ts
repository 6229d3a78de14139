/** The row of cameras over the picture. */
import { html, render } from 'lit-html';
import { byId, isTouchScreen } from '../../../../shell';
import { fitPreview, VX } from '../../../core';
import { mcAuto } from './auto';
import { angleAt } from './session';
import { switches, undoSwitch, vMcDone, vMcSwitch } from './switches';

function status(cuts: number, angles: number): string {
  if (cuts > 0) return switches(cuts);
  return isTouchScreen() ? 'Play, then tap an angle' : `Play, then press 1–${angles} or click an angle`;
}

export function renderAngleBar(): void {
  const { mc } = VX;
  const bar = byId('vMc');
  // True only when the bar is about to appear or vanish: it is hidden while a session exists, or
  // visible while there is none. An ordinary redraw within a session therefore doesn't fit the
  // preview again.
  const opens = bar.hidden === Boolean(mc);
  bar.hidden = !mc;
  // The picture has another size then, also once the bar is gone.
  if (opens) queueMicrotask(fitPreview);
  // Without a session the old buttons stay in the hidden bar; the next session renders over them.
  if (!mc) return;
  mc.cur = angleAt(mc, VX.time);
  render(
    html`<h3>Multicam</h3>
      <div class="angles" role="group" aria-label="Angles">${mc.angles.map(({ mediaId }, i) => {
        const thumb = VX.media.get(mediaId)?.thumb;
        return html`<button aria-pressed=${String(i === mc.cur)} aria-label="Angle ${i + 1}"
          style=${thumb ? `background-image:url(${thumb})` : ''} @click=${() => vMcSwitch(i)}><b>${i + 1}</b></button>`;
      })}</div>
      <span class="muted" role="status">${status(mc.cuts.length, mc.angles.length)}</span>
      <span class="grow"></span>
      <button class="btn" title="Switch to whoever is talking" @click=${mcAuto}>Auto switch</button>
      <button class="btn" ?disabled=${mc.cuts.length === 0} @click=${undoSwitch}>Undo switch</button>
      <button class="btn" @click=${() => vMcDone(false)}>Cancel</button>
      <button class="btn primary" @click=${() => vMcDone()}>Done</button>`,
    bar,
  );
}

let shown = '';

/** With every frame: cameras change by themselves while the switches are played back. */
export function updateAngleBar(): void {
  const { mc, time } = VX;
  if (!mc) return;
  // What decides whether a frame needs a new bar: the session, the number of cuts and the camera
  // under the playhead. While these three stay the same, playback costs no rendering; crossing a
  // cut from angle 0 to angle 1 changes the key and draws the bar once.
  const now = `${mc.gid} ${mc.cuts.length} ${angleAt(mc, time)}`;
  if (now === shown) return;
  shown = now;
  renderAngleBar();
}
