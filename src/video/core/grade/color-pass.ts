/** Grades one picture on the card. */
import { vOutSize } from '../frame-size';
import { nodesAtWork, prepareNodeProgram, runNodeChain } from '../operations';
import type { ClipEffects, OverlayClip, Picture, TimelineClip, VideoDocument } from '../types';
import { defaultGrade, defaultKey, VX } from '../vx';
import { curvesIdentity } from './curves';
import { chooseGradeProgram, curveTexture, glState, lutTexture, prepareGradeGl } from './gl-state';
import { SHADER_EFFECTS } from './needs-grade';
import type { RareStep } from './shader';
import { type Wheel, wheelShift } from './wheels';

const LARGEST_SIDE = 1920;

const WHEEL_UNIFORMS: Readonly<Record<Wheel, string>> = { sh: 'lift', mid: 'gam', hi: 'gain', off: 'offs' };

const NO_EFFECTS: Partial<ClipEffects> = {};

function set(name: string, ...values: number[]): void {
  const { gl, u } = glState;
  const location = u.get(name);
  if (!gl || !location) return;
  if (values.length === 1) gl.uniform1f(location, values[0]!);
  else if (values.length === 2) gl.uniform2f(location, values[0]!, values[1]!);
  else gl.uniform3f(location, values[0]!, values[1]!, values[2]!);
}

function setFlag(name: string, on: boolean): void {
  glState.gl?.uniform1i(glState.u.get(name) ?? null, on ? 1 : 0);
}

function bind(unit: number, target: number, texture: WebGLTexture): void {
  glState.gl?.activeTexture(glState.gl.TEXTURE0 + unit);
  glState.gl?.bindTexture(target, texture);
}

function chooseProgram({ efx, fx, key }: TimelineClip, { aces, noGrade }: VideoDocument): boolean {
  const needed = new Set<RareStep>();
  if (key?.on) needed.add('keyOn');
  if (!noGrade) {
    if (aces) needed.add('aces');
    if (fx?.qw) needed.add('qw');
    for (const effect of SHADER_EFFECTS) if (efx?.[effect]) needed.add(effect);
  }
  return chooseGradeProgram(needed);
}

function setGrade(clip: TimelineClip, project: VideoDocument): void {
  const { gl } = glState;
  if (!gl) return;
  const bare = Boolean(project.noGrade);
  const grade = bare || !clip.fx ? defaultGrade() : clip.fx;
  set('ex', grade.exposure);
  set('con', grade.contrast);
  set('hi', grade.highlights);
  set('sh', grade.shadows);
  set('vib', grade.vibrance);
  set('vig', grade.vignette);
  for (const name of ['sat', 'temp', 'tint', 'fade', 'split'] as const) set(name, grade[name]);
  for (const name of ['qh', 'qw', 'qsoft', 'qdh', 'qds', 'qdl'] as const) set(name, grade[name] ?? 0);
  set('qshow', project.mattes === false ? 0 : (grade.qshow ?? 0));
  setFlag('aces', Boolean(project.aces) && !bare);

  const lut = grade.lut ? lutTexture(grade.lut, project) : null;
  setFlag('useLut', lut !== null);
  if (lut) {
    bind(1, gl.TEXTURE_3D, lut.texture);
    set('lutN', lut.n);
    set('lutMix', grade.lutMix ?? 1);
  }
  const curves = curvesIdentity(grade.curves) || !grade.curves ? null : curveTexture(grade.curves);
  setFlag('useCurve', curves !== null);
  if (curves) bind(2, gl.TEXTURE_2D, curves);
  for (const [wheel, name] of Object.entries(WHEEL_UNIFORMS))
    set(name, ...wheelShift(grade.wheels, wheel as Wheel));
}

function setKey(clip: TimelineClip): void {
  const key = clip.key ?? defaultKey();
  const colour = Number.parseInt(/^#([0-9a-f]{6})$/i.exec(key.color)?.[1] ?? '00ff00', 16);
  setFlag('keyOn', key.on);
  set('keyCol', (colour >> 16) / 255, ((colour >> 8) & 255) / 255, (colour & 255) / 255);
  set('keySim', key.sim);
  set('keySmooth', key.smooth);
  set('spill', key.spill);
}

/** The longer side that the picture has in a 1080p video. Effects reach as far in it at every other size. */
function fullSide(width: number, height: number, clip: Partial<OverlayClip>, project: VideoDocument): number {
  const frame = Math.max(...vOutSize('1080', project.aspect));
  // An adjustment layer's picture is the frame itself.
  return clip.adj ? frame : Math.min(frame, Math.max(width, height));
}

/** No frame rate is a multiple of it, so that the grain doesn't repeat itself. */
const GRAIN_PACE = 61.803;

function setEffects(
  clip: TimelineClip,
  width: number,
  height: number,
  long: number,
  project: VideoDocument,
): void {
  const effects = (project.noGrade ? null : clip.efx) ?? NO_EFFECTS;
  const pixel = Math.max(width, height) / long;
  set('texel', pixel / width, pixel / height);
  set('pix', effects.pix ? 2 + effects.pix * long * 0.04 : 0);
  for (const name of ['ca', 'grain', 'glitch', 'vhs', 'leak', 'mirror', 'zblur'] as const)
    set(name, effects[name] ?? 0);
  for (const name of ['noir', 'duo', 'poster', 'film', 'sharp', 'glow'] as const) set(name, effects[name] ?? 0);
  // Another grain at every picture, and the same one whenever that picture is made.
  set('seed', (glState.tm * GRAIN_PACE) % 100);
  set('tm', glState.tm);
}

/** Makes the canvas as large as the picture is to be, in the depth that is asked for. */
function resize(gl: WebGL2RenderingContext, width: number, height: number): void {
  const { canvas } = gl;
  if (canvas.width !== width || canvas.height !== height) {
    canvas.width = width;
    canvas.height = height;
  }
  const format = glState.deep && glState.cbf ? gl.RGBA16F : gl.RGBA8;
  if (!glState.deep && !deepened) return;
  deepened = glState.deep;
  // Not every browser can change it; the picture then has 8 bits.
  (
    gl as { drawingBufferStorage?: (format: number, width: number, height: number) => void }
  ).drawingBufferStorage?.(format, width, height);
}
let deepened = false;

/** The last picture in 16 bits, until the next one is made. */
let taken: ImageBitmap | null = null;

/** Some browsers draw a canvas of 16 bits a colour as black, but not the picture that is taken out of it. */
function takePicture(cv: OffscreenCanvas): OffscreenCanvas | ImageBitmap {
  taken = deepened ? cv.transferToImageBitmap() : null;
  return taken ?? cv;
}

/**
 * A clip's picture after its grade, key, colour table and shader effects, no larger than `largest` on its longer
 * side; `local` is the time in the clip, which moving effects follow. None when the pass can't run: the picture is
 * then drawn as it is. What is returned only lasts until the next call: draw it before.
 */
export function colorPass(
  picture: Picture,
  width: number,
  height: number,
  clip: TimelineClip,
  largest = LARGEST_SIDE,
  local = 0,
  project: VideoDocument = VX,
): OffscreenCanvas | ImageBitmap | null {
  taken?.close();
  taken = null;
  const { gl, cv, tex } = prepareGradeGl() ? glState : { gl: null, cv: null, tex: null };
  if (!gl || !cv || gl.isContextLost()) return null;
  const scale = Math.min(1, largest / Math.max(width, height));
  const w = Math.max(1, Math.round(width * scale));
  const h = Math.max(1, Math.round(height * scale));
  resize(gl, w, h);
  bind(0, gl.TEXTURE_2D, tex as WebGLTexture);
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
  try {
    const [format, type] = glState.deep ? [gl.RGBA16F, gl.HALF_FLOAT] : [gl.RGBA, gl.UNSIGNED_BYTE];
    gl.texImage2D(gl.TEXTURE_2D, 0, format, gl.RGBA, type, picture);
  } catch {
    // A frame that has been closed meanwhile.
    return null;
  }
  if (!chooseProgram(clip, project)) return null;
  glState.tm = local;
  setGrade(clip, project);
  setKey(clip);
  setEffects(clip, w, h, fullSide(width, height, clip, project), project);

  const nodes = clip.nodes && !project.noGrade && nodesAtWork.provided ? nodesAtWork(clip, project) : [];
  const chained = nodes.length > 0 && prepareNodeProgram(w, h);
  gl.useProgram(glState.prog);
  gl.bindFramebuffer(gl.FRAMEBUFFER, chained ? glState.nodeTarget : null);
  gl.viewport(0, 0, w, h);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);
  gl.drawArrays(gl.TRIANGLES, 0, 3);
  if (chained) runNodeChain(nodes, w, h, clip, project);
  return takePicture(cv);
}
