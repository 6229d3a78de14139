/** The sums of `adjust-pixels.ts` on the graphics card, where there is one. */
import { hasGraphicsCard } from '../../../shell';
import { newCanvas } from '../pixels/canvas';
import type { PartOf } from './adjust-pixels';
import type { AdjustSums } from './sums';

/**
 * One triangle covers the whole picture, so no vertex buffer is needed. Vertices 0, 1 and 2 become
 * (-1, -1), (3, -1) and (-1, 3); what lies beyond 1 is cut off.
 */
const CORNERS = `#version 300 es
void main() {
  gl_Position = vec4(vec2((gl_VertexID << 1) & 2, gl_VertexID & 2) * 2.0 - 1.0, 0, 1);
}`;

/**
 * Rows of the source texture run from the top, while gl_FragCoord counts from the bottom, so
 * `flipAt` mirrors them when drawing to the canvas and is 0 when drawing to a texture. Vignette
 * and grain go by `place`, the position in the whole picture, so that a part worked out alone fits
 * its surroundings. With a vignette of 0.5 the centre keeps its brightness, and a corner is
 * multiplied by 1 - 0.5 * (1 - 0.35) = 0.675.
 */
const COLOURS = `#version 300 es
precision highp float;
precision highp int;
uniform sampler2D source;
uniform int flipAt, cell, opaque;
uniform ivec2 corner;
uniform vec2 whole, tones;
uniform vec3 more;
uniform mat3 hue;
uniform float gain, contrast, saturation, vibrance, gray, sepia, invert, vignette, grain;
out vec4 result;

float noiseAt(ivec2 at) {
  uint bits = (uint(at.x) * 0x9e3779b1u) ^ (uint(at.y) * 0x85ebca6bu);
  bits = (bits ^ (bits >> 15)) * 0x2c1b3c6du;
  bits = (bits ^ (bits >> 12)) * 0x297a2d39u;
  return float((bits ^ (bits >> 15)) >> 8) / 16777216.0;
}

void main() {
  ivec2 at = ivec2(gl_FragCoord.xy);
  if (flipAt > 0) at.y = flipAt - 1 - at.y;
  vec4 pixel = texelFetch(source, at, 0);
  vec3 c = pixel.rgb * gain + more;
  const vec3 weights = vec3(0.2126, 0.7152, 0.0722);
  float away = (dot(c, weights) - 0.5) * 2.0;
  c += away > 0.0 ? tones.x * away : -tones.y * away;
  c = (c - 0.5) * contrast + 0.5;
  c = hue * c;
  float luma = dot(c, weights);
  float spread = max(max(c.r, c.g), c.b) - min(min(c.r, c.g), c.b);
  c = luma + (c - luma) * (saturation * (1.0 + vibrance * (1.0 - spread)) * (1.0 - gray));
  vec3 brown = min(vec3(1), vec3(dot(c, vec3(0.393, 0.769, 0.189)), dot(c, vec3(0.349, 0.686, 0.168)),
    dot(c, vec3(0.272, 0.534, 0.131))));
  c += (brown - c) * sepia;
  c += (1.0 - 2.0 * c) * invert;
  ivec2 place = at + corner;
  c *= 1.0 - vignette * max(0.0, length(vec2(place) - whole / 2.0) / (length(whole) / 2.0) - 0.35);
  c += (noiseAt(place / cell) - 0.5) * grain;
  result = vec4(c, opaque == 1 ? 1.0 : pixel.a);
}`;

/**
 * Sharpening pushes a pixel away from the mean of four neighbours `cell` pixels off: 0.6 among
 * neighbours of 0.5 becomes 0.65 with `sharpen` at 0.5. The table is then read at step 166. Pixels
 * nearer to the border than `cell` lack a neighbour and only go through the table.
 */
const DETAILS = `#version 300 es
precision highp float;
precision highp int;
uniform sampler2D source, table;
uniform int flipAt, cell;
uniform ivec2 size;
uniform float sharpen;
out vec4 result;

void main() {
  ivec2 at = ivec2(gl_FragCoord.xy);
  at.y = flipAt - 1 - at.y;
  vec4 pixel = texelFetch(source, at, 0);
  vec3 c = pixel.rgb;
  if (sharpen > 0.0 && at.x >= cell && at.y >= cell && at.x < size.x - cell && at.y < size.y - cell) {
    vec3 around = texelFetch(source, at - ivec2(cell, 0), 0).rgb + texelFetch(source, at + ivec2(cell, 0), 0).rgb
      + texelFetch(source, at - ivec2(0, cell), 0).rgb + texelFetch(source, at + ivec2(0, cell), 0).rgb;
    c = clamp(c + (c - around / 4.0) * sharpen, 0.0, 1.0);
  }
  ivec3 step = ivec3(floor(c * 255.0 + 0.5));
  result = vec4(texelFetch(table, ivec2(step.r, 0), 0).r, texelFetch(table, ivec2(step.g, 0), 0).r,
    texelFetch(table, ivec2(step.b, 0), 0).r, pixel.a);
}`;

interface Card {
  readonly canvas: HTMLCanvasElement;
  readonly gl: WebGL2RenderingContext;
  readonly colours: WebGLProgram;
  readonly details: WebGLProgram;
  readonly sourceTexture: WebGLTexture;
  readonly between: WebGLTexture;
  readonly table: WebGLTexture;
  readonly buffer: WebGLFramebuffer;
  /** What the source texture holds. */
  holds: string;
}

/**
 * The table that changes nothing, for sharpening without levels, because the second pass reads a
 * table in either case.
 */
const STRAIGHT = Uint8Array.from({ length: 256 }, (_, i) => i);
/**
 * Undefined until first asked for; null once opening has failed or was ruled out, and `hasCard`
 * doesn't try again then.
 */
let card: Card | null | undefined;
let lastIdentity = 0;
/**
 * Numbers canvases without keeping them alive. A number isn't given twice, so a new canvas can't
 * pass for the one whose pixels the card holds.
 */
const identities = new WeakMap<HTMLCanvasElement, number>();

function program(gl: WebGL2RenderingContext, code: string): WebGLProgram {
  const made = gl.createProgram();
  for (const [kind, text] of [
    [gl.VERTEX_SHADER, CORNERS],
    [gl.FRAGMENT_SHADER, code],
  ] as const) {
    const shader = gl.createShader(kind)!;
    gl.shaderSource(shader, text);
    gl.compileShader(shader);
    gl.attachShader(made, shader);
  }
  gl.linkProgram(made);
  // Shaders that don't compile show up here too, as the program can't be linked with them.
  // `openCard` turns the error into null.
  if (!gl.getProgramParameter(made, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(made) ?? 'shader');
  return made;
}

function texture(gl: WebGL2RenderingContext): WebGLTexture {
  const made = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, made);
  // The default filter expects mipmaps; without them the texture would be incomplete and couldn't
  // be read properly.
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  return made;
}

/** None where the card refuses, or its driver doesn't understand us. */
function openCard(): Card | null {
  try {
    return makeCard();
  } catch {
    return null;
  }
}

function makeCard(): Card | null {
  const canvas = newCanvas(1, 1);
  const gl = canvas.getContext('webgl2', {
    premultipliedAlpha: false,
    antialias: false,
    depth: false,
  });
  if (!gl) return null;
  return {
    canvas,
    gl,
    colours: program(gl, COLOURS),
    details: program(gl, DETAILS),
    sourceTexture: texture(gl),
    between: texture(gl),
    table: texture(gl),
    buffer: gl.createFramebuffer(),
    holds: '',
  };
}

/** Not where the processor stands in for the card: plain sums in several threads are faster then. */
export function hasCard(): boolean {
  // A lost context takes its programs and textures with it, so a whole new card is made, with
  // `holds` empty again.
  if (card === undefined || card?.gl.isContextLost()) card = hasGraphicsCard() ? openCard() : null;
  return card !== null;
}

/** Takes whatever draws, so that both ways can be compared. */
export function useAnyCard(): boolean {
  card = openCard();
  return card !== null;
}

function upload({ gl, sourceTexture }: Card, source: HTMLCanvasElement, version: string): void {
  const identity = identities.get(source) ?? ++lastIdentity;
  identities.set(source, identity);
  const holds = `${identity}|${version}`;
  gl.activeTexture(gl.TEXTURE0);
  // Bound even when nothing is uploaded, since the first pass reads from unit 0.
  gl.bindTexture(gl.TEXTURE_2D, sourceTexture);
  if (card!.holds === holds) return;
  gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, gl.RGBA, gl.UNSIGNED_BYTE, source);
  card!.holds = holds;
}

/**
 * Works out the pixels of `source` and answers a canvas that shows them until the next call; null when the card can't.
 * The source stays on the card as long as it and its version are the same.
 */
export function adjustOnCard(
  source: HTMLCanvasElement,
  version: string,
  sums: AdjustSums,
  part: PartOf,
): HTMLCanvasElement | null {
  if (!hasCard()) return null;
  const { canvas, gl, colours, details, between, table, buffer } = card!;
  const { width, height } = source;
  // The caller then has to work out the pixels without the card, as `adjustNow` does.
  if (Math.max(width, height) > (gl.getParameter(gl.MAX_TEXTURE_SIZE) as number)) return null;
  // Setting a size, even the same one, clears a canvas and its buffer, so it is only done for a
  // different one.
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  upload(card!, source, version);
  gl.viewport(0, 0, width, height);
  // Sharpening needs neighbours whose colours are already finished, hence a second pass that reads
  // the result of the first from `between`.
  const twice = sums.sharpen !== 0 || sums.table !== null;
  if (twice) {
    gl.activeTexture(gl.TEXTURE1);
    gl.bindTexture(gl.TEXTURE_2D, between);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
    gl.bindFramebuffer(gl.FRAMEBUFFER, buffer);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, between, 0);
    gl.activeTexture(gl.TEXTURE0);
  }

  gl.useProgram(colours);
  const at = (name: string) => gl.getUniformLocation(colours, name);
  gl.uniform1i(at('source'), 0);
  gl.uniform1i(at('flipAt'), twice ? 0 : height);
  gl.uniform1i(at('cell'), part.cell);
  gl.uniform1i(at('opaque'), part.opaque ? 1 : 0);
  gl.uniform2i(at('corner'), part.left, part.top);
  gl.uniform2f(at('whole'), part.wholeWidth, part.wholeHeight);
  gl.uniform2f(at('tones'), sums.high, sums.low);
  gl.uniform3f(at('more'), ...sums.add);
  // The nine numbers go row by row, while GLSL stores columns; `true` transposes them.
  gl.uniformMatrix3fv(at('hue'), true, sums.hue ?? [1, 0, 0, 0, 1, 0, 0, 0, 1]);
  // Each name is both a field of the sums and a uniform in COLOURS. A uniform that isn't found is
  // ignored without an error, so the two must be spelt alike.
  for (const name of [
    'gain',
    'contrast',
    'saturation',
    'vibrance',
    'gray',
    'sepia',
    'invert',
    'vignette',
    'grain',
  ] as const) {
    gl.uniform1f(at(name), sums[name]);
  }
  gl.drawArrays(gl.TRIANGLES, 0, 3);

  if (twice) {
    // The second pass goes to the canvas again; it must not draw into `between` while reading from
    // it.
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.activeTexture(gl.TEXTURE2);
    gl.bindTexture(gl.TEXTURE_2D, table);
    const steps = sums.table ? new Uint8Array(sums.table) : STRAIGHT;
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.R8, 256, 1, 0, gl.RED, gl.UNSIGNED_BYTE, steps);
    gl.useProgram(details);
    const of = (name: string) => gl.getUniformLocation(details, name);
    gl.uniform1i(of('source'), 1);
    gl.uniform1i(of('table'), 2);
    gl.uniform1i(of('flipAt'), height);
    gl.uniform1i(of('cell'), part.cell);
    gl.uniform2i(of('size'), width, height);
    gl.uniform1f(of('sharpen'), sums.sharpen);
    gl.drawArrays(gl.TRIANGLES, 0, 3);
  }
  // The canvas is shared by all calls, so its picture has to be copied before the next one, as
  // `adjustNow` does at once.
  return gl.getError() === gl.NO_ERROR ? canvas : null;
}
