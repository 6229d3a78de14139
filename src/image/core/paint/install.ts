/*
 * Hooks the painting tools into the tables that the editor reads: tools, brush fields and
 * overlays. It also puts healing in front of undo and publishes `imHealLayer`.
 */
import { publish } from '../../../shell';
import { imUndo } from '../operations';
import { overlays } from '../tables/drawing';
import { brushFields, designTools } from '../tables/tools';
import { drawCloneSource } from './clone';
import { drawGradientLine } from './fill-tools';
import { giveUpHealing, imHealLayer } from './heal-tool';
import { drawMarks } from './mark';
import { BRUSH_FIELDS, PAINT_TOOLS } from './tools';

export function installPainting(): void {
  designTools.add(...PAINT_TOOLS);
  brushFields.add(...BRUSH_FIELDS);
  overlays.add(
    { id: 'marks', order: 40, draw: drawMarks },
    { id: 'gradient', order: 520, draw: drawGradientLine },
    { id: 'clone source', order: 530, draw: drawCloneSource },
  );
  // What is still being healed is the newest step.
  imUndo.extend('healing', (next) => () => {
    // Dropping a pending mark is the whole undo; `healFound` then discards its result. Only with
    // none pending does `next` run.
    if (!giveUpHealing()) next();
  });
  publish('__velmoranImage', { imHealLayer });
}
