/** What the inspector offers to find in a clip's picture. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon } from '../../../shell';
import {
  checkField,
  fmtPercent,
  type Inspected,
  selectField,
  sliderField,
  type TimelineClip,
} from '../../core';
import { TIGHTNESS, vRemoveBg } from './cutout';
import { showsMore } from './face-track';
import { vFindFaces } from './later';

/**
 * The first of each pair is the value for faces.style, so it must also be in the picklist of the
 * faces schema; one that is missing there would be read back as blur.
 */
const COVERS = [
  ['blur', 'Blur'],
  ['pixel', 'Pixels'],
] as const;

export function aiToolsSection({ item, media }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  const { seg, faces } = clip;
  const tightness = seg?.threshold ?? TIGHTNESS;
  // The face button needs media known to be a video, so a photo or missing media gets the
  // background button alone. The slider shows while the cut-out is on, but the face fields stay as
  // long as the clip has faces, so that a cover switched off can be switched on again without
  // another search.
  return html`<div class="btnrow fill">
      <button class="btn" @click=${() => vRemoveBg(clip)}>${icon('person')}${seg?.on ? 'Keep the background' : 'Remove background'}</button>
      ${
        media?.kind === 'video'
          ? html`<button class="btn" @click=${() => vFindFaces(clip)}>${icon('face')}${faces ? 'Find faces again' : 'Blur faces'}</button>`
          : nothing
      }
    </div>
    ${seg?.on ? sliderField('seg.threshold', 'Cut-out tightness', 0.2, 0.8, 0.01, tightness, fmtPercent(tightness)) : nothing}
    ${
      faces
        ? html`${checkField('faces.on', 'Faces blurred', faces.on)}
          ${selectField('faces.style', 'Cover with', COVERS, faces.style)}`
        : nothing
    }
    ${
      showsMore(clip)
        ? html`<p class="hint">The clip is longer than what was looked through. Find faces again to see the rest.</p>`
        : nothing
    }
    <p class="hint">The models download once (a few MB) and run on this device.</p>`;
}
