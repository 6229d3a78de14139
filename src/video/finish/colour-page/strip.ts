/** The clips of the main track, to go from shot to shot. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { formatTimecode, gradeActive, itemDur, smallPictureOf } from '../../core';
import { chooseShot, colourClip, shots } from './target';

/** As television does, the first frame is called one hour. */
export const FIRST_HOUR = 1;

/**
 * The numbers come from shots(), which counts before it leaves out clips without a picture, so the
 * strip can go from 01 to 03.
 */
export function clipStrip(): TemplateResult {
  const all = shots();
  const current = colourClip()?.id;
  if (all.length === 0) return html`<p class="hint">No clips on the main track.</p>`;
  // Keyed by clip id, so a button keeps its element when clips change order. The picture is from
  // the middle of the clip, the moment to which a press goes. Nodes count as graded even when they
  // are switched off.
  return html`${repeat(
    all,
    ({ clip }) => clip.id,
    ({ clip, number, start }) => {
      const picture = smallPictureOf(clip, itemDur(clip) / 2);
      const isGraded = Boolean(clip.nodes?.length) || gradeActive(clip.fx);
      return html`<button class="cpshot ${clip.id === current ? 'cur' : ''}" aria-pressed=${String(clip.id === current)}
        @click=${() => chooseShot(clip.id)}>
        ${picture ? html`<img src=${picture} alt="" draggable="false">` : html`<i></i>`}
        <b>${String(number).padStart(2, '0')}</b>
        ${isGraded ? html`<span class="dot" role="img" aria-label="Graded" title="Graded"></span>` : nothing}
        <small>${formatTimecode(start, undefined, FIRST_HOUR)}</small>
      </button>`;
    },
  )}`;
}
