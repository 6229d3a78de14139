/** Only a part of the picture: a shape with a soft edge, which may move. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon } from '../../../shell';
import {
  checkField,
  defaultMask,
  editClip,
  fmtPercent,
  fmtSigned,
  type Inspected,
  kfValue,
  selectField,
  sliderField,
  type TimelineClip,
} from '../../core';
import { vTrack } from '../../tools';

const SHAPES = [
  ['none', 'No mask'],
  ['rect', 'Rectangle'],
  ['ellipse', 'Ellipse'],
] as const;

/**
 * Both tracks go in one edit, so the mask can't be left following in one direction only. The x and
 * y stored in the mask stay, and are what maskSection hands to kfValue beside the tracks.
 */
function stopFollowing(): void {
  editClip(({ kf }) => {
    delete kf.mx;
    delete kf.my;
  });
}

export function maskSection({ item, local }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  // The defaults lie underneath, so a clip with no mask, or with one that lacks some fields, still
  // has a value for each slider.
  const mask = { ...defaultMask(), ...clip.mask };
  const place = (side: 'x' | 'y', label: string) => {
    // Only the position has tracks, mx and my. The slider shows the value at the playhead, and
    // gets the track's name, the clip and the time as well.
    const prop = side === 'x' ? 'mx' : 'my';
    const value = kfValue(clip, prop, local, mask[side]);
    return sliderField(`mask.${side}`, label, -0.5, 0.5, 0.005, value, fmtSigned(value), prop, clip, local);
  };
  // Sizes and edges are read straight from the mask and have no track, so they hold for the whole
  // clip. The smallest size is 0.02, so a slider can't shrink the mask to nothing.
  const size = (side: 'w' | 'h', label: string) =>
    sliderField(`mask.${side}`, label, 0.02, 1.5, 0.005, mask[side], fmtPercent(mask[side]));
  const edge = (part: 'feather' | 'round', label: string) =>
    sliderField(`mask.${part}`, label, 0, 1, 0.01, mask[part], fmtPercent(mask[part]));
  // Without a shape only the choice of one is shown. The button that stops following needs more
  // than two keyframes in mx: two don't bring it up, three do.
  return html`${selectField('mask.type', 'Shape', SHAPES, mask.type)}
    ${
      mask.type === 'none'
        ? nothing
        : html`${place('x', 'Position X')}${place('y', 'Position Y')}${size('w', 'Width')}${size('h', 'Height')}
      ${edge('feather', 'Soft edge')}${mask.type === 'rect' ? edge('round', 'Rounded corners') : nothing}
      ${checkField('mask.invert', 'Invert (keep the outside)', mask.invert)}
      <div class="btnrow">
        <button class="btn" @click=${() => vTrack(clip)}>${icon('target')}Follow the movement</button>
        ${
          (clip.kf.mx?.length ?? 0) > 2
            ? html`<button class="btn" @click=${stopFollowing}>Stop following</button>`
            : nothing
        }
      </div>
      <p class="hint">Place the mask over a face, number plate or logo at the playhead, then press Follow.</p>`
    }`;
}
