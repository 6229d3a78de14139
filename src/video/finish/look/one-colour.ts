/** One colour of a picture changed alone: a redder dress, a deeper sky. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { tickRow } from '../../../shell';
import { editClip, fmtDegrees, fmtPercent, type Inspected, sliderField, type TimelineClip } from '../../core';

/** What is chosen at first, in degrees: a skin's hue, and how far around it. */
const FIRST = { qh: 20, qw: 40 };

/**
 * There is no separate switch: a range above 0 means on. Turning it off sets only qw to 0, so hue,
 * softness and shifts are kept for the next time, while the range starts again at 40.
 */
function toggle(isOn: boolean): void {
  editClip(({ fx }) => {
    fx.qw = isOn ? FIRST.qw : 0;
    // A hue chosen earlier survives: with qh at 200, off and on again gives 200. A 0 counts as
    // none chosen yet and becomes 20.
    if (isOn) fx.qh ||= FIRST.qh;
  });
}

function showChosen(isOn: boolean): void {
  // Kept as a number, 1 or 0, and read back below as greater than 0.
  editClip(({ fx }) => {
    fx.qshow = isOn ? 1 : 0;
  });
}

export function oneColourFields({ item }: Inspected): TemplateResult {
  const { fx } = item as TimelineClip;
  // The range slider ends at 5, so dragging it down can't close this section; only the tick does.
  const on = fx.qw > 0;
  return html`${tickRow('vQOn', 'Change one colour only (secondary)', on, toggle)}
    ${
      on
        ? html`<span class="vhue" style="background:hsl(${fx.qh},70%,50%)"></span>
      ${sliderField('fx.qh', 'Colour to change', 0, 360, 1, fx.qh, fmtDegrees(fx.qh))}
      ${sliderField('fx.qw', 'Range', 5, 120, 1, fx.qw, fmtDegrees(fx.qw))}
      ${sliderField('fx.qsoft', 'Soft edge', 0, 1, 0.01, fx.qsoft, fmtPercent(fx.qsoft))}
      ${sliderField('fx.qdh', 'Shift hue', -180, 180, 1, fx.qdh, fmtDegrees(fx.qdh))}
      ${sliderField('fx.qds', 'Saturation', -1, 1, 0.01, fx.qds, fmtPercent(fx.qds))}
      ${sliderField('fx.qdl', 'Brightness', -1, 1, 0.01, fx.qdl, fmtPercent(fx.qdl))}
      ${tickRow('vQShow', 'Show what is selected', fx.qshow > 0, showChosen)}`
        : nothing
    }`;
}
