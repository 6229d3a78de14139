/** Colour: the pass on the graphics card that every graded picture goes through, curves and colour tables. */
export { colorPass } from './color-pass';
export { lutOf, lutToHalfFloat, parseCube, toHalfFloat } from './cube';
export { CURVE_CHANNELS, type CurveChannel, curvePts, curvesIdentity } from './curves';
export {
  curveTexture,
  type GradeProgram,
  glState,
  isCardAway,
  linkProgram,
  lutTexture,
  missCard,
  prepareGradeGl,
} from './gl-state';
export { effectsActive, gradeActive, needsGrade } from './needs-grade';
export { CORRECTION_STEPS, FULLSCREEN_VERTEX_SHADER, GRADE_FRAGMENT_SHADER } from './shader';
export { WHEEL_SCALES, type Wheel, wheelShift, wheelsActive, wheelVector } from './wheels';
