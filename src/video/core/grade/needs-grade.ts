/** Which clips must go through the grading pass at all. */
import type { ClipEffects, ClipGrade, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { curvesIdentity } from './curves';
import { wheelsActive } from './wheels';

/** Blur, shake and pulse are drawn by the compositor. */
export const SHADER_EFFECTS = [
  'sharp',
  'grain',
  'glow',
  'pix',
  'ca',
  'glitch',
  'vhs',
  'leak',
  'mirror',
  'zblur',
  'noir',
  'duo',
  'poster',
  'film',
] as const satisfies readonly (keyof ClipEffects)[];

const GRADES = [
  'exposure',
  'contrast',
  'highlights',
  'shadows',
  'sat',
  'vibrance',
  'temp',
  'tint',
  'fade',
  'vignette',
  'split',
] as const satisfies readonly (keyof ClipGrade)[];

export function effectsActive(effects: Partial<ClipEffects> | undefined | null): boolean {
  return SHADER_EFFECTS.some((effect) => effects?.[effect]);
}

/** Whether a grade changes any colours. */
export function gradeActive(grade: ClipGrade, project: VideoDocument = VX): boolean {
  return (
    GRADES.some((value) => grade[value]) ||
    Boolean(grade.qw && (grade.qdh || grade.qds || grade.qdl || (grade.qshow && project.mattes !== false))) ||
    Boolean(grade.lut && project.luts[grade.lut]) ||
    !curvesIdentity(grade.curves) ||
    wheelsActive(grade.wheels)
  );
}

/** Whether a clip's picture must go through the grading pass. */
export function needsGrade(clip: TimelineClip, project: VideoDocument = VX): boolean {
  if (project.noGrade) return Boolean(clip.key?.on);
  return (
    Boolean(project.aces) ||
    Boolean(clip.nodes?.some((node) => node.on !== false)) ||
    Boolean(clip.key?.on) ||
    effectsActive(clip.efx) ||
    Boolean(clip.fx && gradeActive(clip.fx, project))
  );
}
