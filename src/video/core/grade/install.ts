import { publish } from '../../../shell';
import { resetProject } from '../operations';
import { colorPass } from './color-pass';
import { parseCube } from './cube';
import { curvePts } from './curves';
import { forgetLuts, glState } from './gl-state';
import { gradeActive } from './needs-grade';

export function installGrade(): void {
  resetProject.extend('colour tables', (next) => () => {
    next();
    forgetLuts();
  });
  publish('__velmoran', { colorPass, parseCube, curvePts, gradeActive, glInit: () => glState });
}
