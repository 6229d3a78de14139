/** Lays pictures into perspective, on the graphics card. */
import { type GradeProgram, linkProgram, missCard, type Picture } from '../../../core';
import { type Corners, eachCorner, invert3x3, squareToQuad } from './corners';

/** For each pixel of the frame the place of the picture that lies there, if any. */
const FRAGMENT = `#version 300 es
precision highp float;
uniform sampler2D img;
uniform mat3 back;
uniform vec2 size;
uniform float feather;
in vec2 uv;
out vec4 colour;
void main() {
  vec3 s = back * vec3(uv * size, 1.);
  vec2 at = s.xy / s.z;
  // Before anything is left out, since the card compares neighbours to choose how fine a picture it takes.
  vec4 picture = texture(img, at);
  vec2 inside = min(at, 1. - at);
  float edge = min(inside.x, inside.y);
  bool isOut = abs(s.z) < 1e-9 || !(edge >= 0.);
  colour = isOut ? vec4(0.) : picture * (feather > 0. ? smoothstep(0., feather, edge) : 1.);
}`;

interface Warp extends GradeProgram {
  canvas: OffscreenCanvas;
  gl: WebGL2RenderingContext;
}

function open(): Warp | null {
  const canvas = new OffscreenCanvas(16, 16);
  const gl = canvas.getContext('webgl2', {
    alpha: true,
    premultipliedAlpha: true,
    preserveDrawingBuffer: true,
  });
  if (!gl) return null;
  let program: GradeProgram;
  try {
    program = linkProgram(gl, FRAGMENT);
  } catch {
    return null;
  }
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
  // A large picture on a small sign would flicker without its smaller copies.
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
  return { canvas, gl, ...program };
}

/** None yet, or not here. */
let warp: Warp | null | undefined;
/** A card that has worked before comes back, soon or after a while. */
let worked = false;
let failedAt = 0;
const AGAIN_MS = 100;

function ready(): Warp | null {
  if (warp === null && worked && performance.now() - failedAt >= AGAIN_MS) warp = undefined;
  if (warp === undefined || warp?.gl.isContextLost()) {
    warp = open();
    if (warp) worked = true;
    else failedAt = performance.now();
  }
  if (!warp && worked) missCard();
  return warp;
}

/** The picture in a frame of this size, with its corners there; none where the card can't do it. Good until the next. */
export function warpPicture(
  picture: Picture,
  width: number,
  height: number,
  corners: Corners,
  feather: number,
): OffscreenCanvas | null {
  const card = ready();
  if (!card) return null;
  const { canvas, gl, u } = card;
  const at = (name: string) => u.get(name) ?? null;
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  try {
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
  } catch {
    return null;
  }
  gl.generateMipmap(gl.TEXTURE_2D);
  const quad = eachCorner((i) => [corners[i][0] * width, corners[i][1] * height]);
  gl.uniformMatrix3fv(at('back'), true, invert3x3(squareToQuad(quad)));
  gl.uniform2f(at('size'), width, height);
  gl.uniform1f(at('feather'), feather);
  gl.viewport(0, 0, width, height);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);
  gl.drawArrays(gl.TRIANGLES, 0, 3);
  if (!gl.isContextLost()) return canvas;
  missCard();
  return null;
}
