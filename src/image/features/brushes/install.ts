/** Brushes of many kinds, pens, pixels that are pushed around, and smooth skin. */
import { publish } from '../../../shell';
import { brushFields, brushTip, designTools, photoAiTools } from '../../core';
import { PRESET_FIELDS } from './fields';
import { presetTip } from './presets';
import { PUSH_TOOLS } from './push-tool';
import { imRetouchFace, SKIN_TOOL } from './skin';

export function installBrushes(): void {
  brushTip.extend('presets', (next) => (kind, onMask) => presetTip(next(kind, onMask), kind, onMask));
  brushFields.add(...PRESET_FIELDS);
  designTools.add(...PUSH_TOOLS);
  photoAiTools.add(SKIN_TOOL);
  publish('__velmoranImage', { imRetouchFace });
}
