/** How layers are mixed, by the names of Photoshop files and of the canvas. */
import type { BlendMode } from 'ag-psd';

/** Those that both have. */
const SAME = [
  ...['multiply', 'screen', 'overlay', 'darken', 'lighten', 'color dodge', 'color burn', 'hard light'],
  ...['soft light', 'difference', 'exclusion', 'hue', 'saturation', 'color', 'luminosity'],
];

/** What looks most like those that the canvas lacks. */
const NEAREST: Readonly<Record<string, GlobalCompositeOperation>> = {
  'linear burn': 'multiply',
  'linear dodge': 'lighter',
  'darker color': 'darken',
  'lighter color': 'lighten',
};

export function blendFromPsd(mode = 'normal'): GlobalCompositeOperation {
  if (SAME.includes(mode)) return mode.replace(' ', '-') as GlobalCompositeOperation;
  return (Object.hasOwn(NEAREST, mode) && NEAREST[mode]) || 'source-over';
}

export function blendToPsd(blend = 'source-over'): BlendMode {
  const mode = blend.replace('-', ' ');
  return SAME.includes(mode) ? (mode as BlendMode) : 'normal';
}
