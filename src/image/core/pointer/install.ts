/*
 * Fills the tool table, then runs the installers for what tools need besides their row, such as
 * the crop tool's keys and overlay.
 */
import { ADDING_TOOLS } from '../commands/rows';
import { designTools } from '../tables/tools';
import { cropTool, installCrop } from './crop';
import { handTool, installHand } from './hand';
import { installMoveTool, moveTool } from './move';
import { installGroupScaling } from './scale-group';

export function installPointerTools(): void {
  designTools.add(moveTool, ...ADDING_TOOLS, cropTool, handTool);
  installMoveTool();
  installGroupScaling();
  installCrop();
  installHand();
}
