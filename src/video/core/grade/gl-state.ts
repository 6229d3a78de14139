/** The one graphics context that grades every clip's picture, with what is kept on the card between passes. */
import { hasGraphicsCard } from '../../../shell';
import type { CubeLut, ToneCurves, VideoDocument } from '../types';
import { VX } from '../vx';
import { curveTexels } from './curves';
import { FULLSCREEN_VERTEX_SHADER, gradeShader, type RareStep, stepsToBuild } from './shader';

export interface LutTexture {
  texture: WebGLTexture;
  n: number;
}

export interface GradeState {
  /** None until the first try and after the card was lost; then whether the pass works. */
  ok: boolean | null;
  cv: OffscreenCanvas | null;
  gl: WebGL2RenderingContext | null;
  /** The program of the newest pass. */
  prog: WebGLProgram | null;
  /** The picture, in unit 0. */
  tex: WebGLTexture | null;
  /** Colour tables by their key, with the table they were made from: another project may use the key anew. */
  lutTex: Map<string, LutTexture & { lut: CubeLut }>;
  /** Tone curves by their text. */
  curveTex: Map<string, WebGLTexture>;
  /** Where the program takes its values. */
  u: Map<string, WebGLUniformLocation>;
  /** Pictures of 16-bit floats can be drawn into. */
  cbf: boolean;
  /** Works in 16-bit floats throughout, while a master file is made. */
  deep: boolean;
  /** Seconds in the clip that is being graded, for its colour nodes. */
  tm: number;
  /** Where the pass draws when colour nodes follow; their room makes it. */
  nodeTarget: WebGLFramebuffer | null;
}

export const glState: GradeState = {
  ok: null,
  cv: null,
  gl: null,
  prog: null,
  tex: null,
  lutTex: new Map(),
  curveTex: new Map(),
  u: new Map(),
  cbf: false,
  deep: false,
  tm: 0,
  nodeTarget: null,
};

const MOST_CURVES = 64;
/** The picture, the colour table and the curves each have a texture unit of their own. */
const UNITS = { img: 0, lut: 1, curve: 2 } as const;

function compile(gl: WebGL2RenderingContext, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type);
  if (!shader) throw new Error('The graphics context makes no shaders.');
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS))
    throw new Error(gl.getShaderInfoLog(shader) ?? 'shader');
  return shader;
}

export interface GradeProgram {
  prog: WebGLProgram;
  /** Where it takes its values, by their names. */
  u: Map<string, WebGLUniformLocation>;
}

/** A program over the whole canvas, in use from now on. It shares the corners of its triangle with all others. */
export function linkProgram(gl: WebGL2RenderingContext, fragment: string): GradeProgram {
  const prog = gl.createProgram();
  gl.attachShader(prog, compile(gl, gl.VERTEX_SHADER, FULLSCREEN_VERTEX_SHADER));
  gl.attachShader(prog, compile(gl, gl.FRAGMENT_SHADER, fragment));
  gl.bindAttribLocation(prog, 0, 'p');
  gl.linkProgram(prog);
  if (!gl.getProgramParameter(prog, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(prog) ?? 'program');
  gl.useProgram(prog);
  const u = new Map<string, WebGLUniformLocation>();
  for (let i = 0; i < gl.getProgramParameter(prog, gl.ACTIVE_UNIFORMS); i++) {
    const name = gl.getActiveUniform(prog, i)?.name;
    const location = name ? gl.getUniformLocation(prog, name) : null;
    if (name && location) u.set(name, location);
  }
  return { prog, u };
}

/** Those of the pass, each made when a picture first needs it; none for what the card refuses. */
const programs = new Map<string, GradeProgram | null>();
const nameOf = (steps: ReadonlySet<RareStep>) => [...steps].sort().join();

function makeGradeProgram(gl: WebGL2RenderingContext, steps: ReadonlySet<RareStep>): GradeProgram {
  const made = linkProgram(gl, gradeShader(steps));
  for (const [name, unit] of Object.entries(UNITS)) gl.uniform1i(made.u.get(name) ?? null, unit);
  programs.set(nameOf(steps), made);
  return made;
}

/** Takes a program that does what a picture needs; false when there is none. Its values are set after this. */
export function chooseGradeProgram(needed: ReadonlySet<RareStep>): boolean {
  const { gl } = glState;
  if (!gl) return false;
  const steps = stepsToBuild(needed, hasGraphicsCard());
  const key = nameOf(steps);
  if (!programs.has(key)) {
    try {
      makeGradeProgram(gl, steps);
    } catch (error) {
      if (gl.isContextLost()) return false;
      console.warn('Some pictures are shown ungraded:', error);
      programs.set(key, null);
    }
  }
  const program = programs.get(key);
  if (!program) return false;
  gl.useProgram(program.prog);
  Object.assign(glState, program);
  return true;
}

function smooth(gl: WebGL2RenderingContext, target: number): void {
  gl.texParameteri(target, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  gl.texParameteri(target, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
  for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T, gl.TEXTURE_WRAP_R]) {
    if (side !== gl.TEXTURE_WRAP_R || target === gl.TEXTURE_3D)
      gl.texParameteri(target, side, gl.CLAMP_TO_EDGE);
  }
}

/** A card that has graded pictures before comes back, soon or after a while. */
let worked = false;
let failedAt = 0;
const AGAIN_MS = 1000;

/** Whether pictures can be graded here; the first call makes everything ready. */
export function prepareGradeGl(): boolean {
  if (glState.ok === false && worked && performance.now() - failedAt > AGAIN_MS) glState.ok = null;
  if (glState.ok === null) {
    try {
      open();
      glState.ok = true;
      worked = true;
    } catch (error) {
      console.warn('Pictures are shown ungraded:', error);
      glState.ok = false;
      failedAt = performance.now();
    }
  }
  return glState.ok;
}

let isMissed = false;

/** Others that draw on the card say so when it was taken away from them. */
export function missCard(): void {
  isMissed = true;
}

/** Whether the card has been taken away for the moment: what was just drawn may lack its colours, or more. */
export function isCardAway(): boolean {
  const wasMissed = isMissed;
  isMissed = false;
  return wasMissed || (worked && (glState.ok === false || (glState.gl?.isContextLost() ?? false)));
}

function open(): void {
  const cv = new OffscreenCanvas(16, 16);
  const gl = cv.getContext('webgl2', { alpha: true, premultipliedAlpha: true, preserveDrawingBuffer: true });
  if (!gl) throw new Error('no graphics context');
  // The card may be taken away, by sleep or by another program; all is made anew at the next picture then.
  cv.addEventListener('webglcontextlost', (event) => {
    event.preventDefault();
    if (glState.gl === gl) forget();
  });
  const program = makeGradeProgram(gl, new Set());
  glState.cbf = gl.getExtension('EXT_color_buffer_float') !== null;
  gl.getExtension('EXT_color_buffer_half_float');

  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);

  const tex = gl.createTexture();
  gl.activeTexture(gl.TEXTURE0);
  gl.bindTexture(gl.TEXTURE_2D, tex);
  smooth(gl, gl.TEXTURE_2D);
  Object.assign(glState, { cv, gl, tex, ...program });
}

function forget(): void {
  for (const kept of [glState.lutTex, glState.curveTex, programs]) kept.clear();
  const gone = { ok: null, cv: null, gl: null, prog: null, tex: null, nodeTarget: null };
  Object.assign(glState, gone, { u: new Map() });
}

/** Lets go of the colour tables; another project's may have the same keys. */
export function forgetLuts(): void {
  for (const { texture } of glState.lutTex.values()) glState.gl?.deleteTexture(texture);
  glState.lutTex.clear();
}

/** A project's colour table on the card; none for a key that it hasn't. */
export function lutTexture(key: string, project: VideoDocument = VX): LutTexture | null {
  const lut = project.luts[key];
  const { gl } = glState;
  if (!gl || !lut) return null;
  const known = glState.lutTex.get(key);
  if (known?.lut === lut) return known;
  if (known) gl.deleteTexture(known.texture);
  const texture = gl.createTexture();
  gl.activeTexture(gl.TEXTURE0 + UNITS.lut);
  gl.bindTexture(gl.TEXTURE_3D, texture);
  smooth(gl, gl.TEXTURE_3D);
  gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1);
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
  const { n, h, data } = lut;
  if (h?.length === n ** 3 * 4) {
    gl.texImage3D(gl.TEXTURE_3D, 0, gl.RGBA16F, n, n, n, 0, gl.RGBA, gl.HALF_FLOAT, h);
  } else {
    gl.texImage3D(gl.TEXTURE_3D, 0, gl.RGBA, n, n, n, 0, gl.RGBA, gl.UNSIGNED_BYTE, data);
  }
  gl.activeTexture(gl.TEXTURE0);
  const made = { texture, n, lut };
  glState.lutTex.set(key, made);
  return made;
}

/** Tone curves as a texture of 1024 x 1. */
export function curveTexture(curves: ToneCurves): WebGLTexture | null {
  const { gl, curveTex } = glState;
  if (!gl) return null;
  const text = JSON.stringify(curves);
  const known = curveTex.get(text);
  if (known) return known;
  if (curveTex.size > MOST_CURVES) {
    for (const texture of curveTex.values()) gl.deleteTexture(texture);
    curveTex.clear();
  }
  const texture = gl.createTexture();
  const texels = curveTexels(curves);
  gl.activeTexture(gl.TEXTURE0 + UNITS.curve);
  gl.bindTexture(gl.TEXTURE_2D, texture);
  smooth(gl, gl.TEXTURE_2D);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA16F, texels.length / 4, 1, 0, gl.RGBA, gl.FLOAT, texels);
  gl.activeTexture(gl.TEXTURE0);
  curveTex.set(text, texture);
  return texture;
}
