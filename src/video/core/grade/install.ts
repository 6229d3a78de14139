import { publish } from '../../../shell';
import { colorPass, needsGrade, parseCube, resetProject } from '../operations';
import { gradePicture } from './color-pass';
import { readCube } from './cube';
import { curvePts } from './curves';
import { forgetLuts, glState } from './gl-state';
import { clipNeedsGrade } from './needs-grade';

export function installGrade(): void {
  needsGrade.provide(clipNeedsGrade);
  colorPass.provide(gradePicture);
  parseCube.provide(readCube);
  resetProject.extend('colour tables', (next) => () => {
    next();
    forgetLuts();
  });
  publish('__velmoran', { colorPass, parseCube, curvePts, glInit: () => glState });
}
