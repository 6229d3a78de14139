/** A canvas that the graphics card draws on: pictures between two others, and enlarged ones. */
import { Failure, waitMs } from '../../../shell';
import { linkProgram } from '../../core';
import type { FlowField } from './flow';

/** What the card gets anew whenever its version has changed. */
export interface CardPicture {
  readonly content: OffscreenCanvas | FlowField;
  /**
   * Must change whenever `content` is redrawn in place, or the card goes on showing the old
   * pixels. A new object needs no such care, as textures are kept by object.
   */
  version: number;
}

const HEAD = `#version 300 es
precision highp float;
in vec2 uv;
out vec4 colour;
`;

/**
 * Example for `between`: a quarter of the way along (`part` 0.25), a movement of 8 pixels reads
 * `first` 2 pixels back and `second` 6 pixels ahead. Where the two differ by 0.6 or more, the mix
 * of 75% and 25% becomes 87.5% and 12.5%. In `enlarge`, the divisor `1 + 4k` can fall to `1 - 0.8
 * * sharpness`, so `sharpness` has to stay below 1.25.
 */
const PROGRAMS = {
  /** Both pictures are bent to the moment between them. Where they still differ much, the nearer one counts more. */
  between: `${HEAD}
uniform sampler2D first, second, flow;
uniform float part;
uniform vec2 size, blocks;
void main() {
  vec2 way = texture(flow, uv * size / blocks).rg / size;
  vec3 a = texture(first, uv - way * part).rgb;
  vec3 b = texture(second, uv + way * (1.0 - part)).rgb;
  vec3 nearer = part < 0.5 ? a : b;
  float doubt = smoothstep(0.25, 0.6, distance(a, b)) * 0.5;
  colour = vec4(mix(mix(a, b, part), nearer, doubt), 1.0);
}`,
  /** Smooth curves through the pixels, then sharper where there is room: bright and dark places keep their detail. */
  enlarge: `${HEAD}
uniform sampler2D first;
uniform vec2 size;
uniform float sharpness;
vec4 smoothAt(vec2 place) {
  vec2 at = place * size - 0.5;
  vec2 f = fract(at);
  at -= f;
  vec2 g = 1.0 - f;
  vec2 w0 = g * g * g / 6.0;
  vec2 w1 = (4.0 - 6.0 * f * f + 3.0 * f * f * f) / 6.0;
  vec2 w3 = f * f * f / 6.0;
  vec2 w2 = 1.0 - w0 - w1 - w3;
  vec2 near = w0 + w1;
  vec2 far = w2 + w3;
  vec2 from = (at - 0.5 + w1 / near) / size;
  vec2 to = (at + 1.5 + w3 / far) / size;
  return near.y * (near.x * texture(first, from) + far.x * texture(first, vec2(to.x, from.y)))
    + far.y * (near.x * texture(first, vec2(from.x, to.y)) + far.x * texture(first, to));
}
void main() {
  vec2 pixel = 1.0 / size;
  vec4 centre = smoothAt(uv);
  vec4 up = smoothAt(uv - vec2(0.0, pixel.y));
  vec4 down = smoothAt(uv + vec2(0.0, pixel.y));
  vec4 left = smoothAt(uv - vec2(pixel.x, 0.0));
  vec4 right = smoothAt(uv + vec2(pixel.x, 0.0));
  vec4 least = min(centre, min(min(up, down), min(left, right)));
  vec4 most = max(centre, max(max(up, down), max(left, right)));
  vec3 room = clamp(min(least, 1.0 - most) / max(most, 0.0001), 0.0, 1.0).rgb;
  float k = -0.2 * sharpness * sqrt((room.r + room.g + room.b) / 3.0);
  vec4 sharp = (centre + k * (up + down + left + right)) / (1.0 + 4.0 * k);
  sharp = clamp(sharp, least - 0.02, most + 0.02);
  float opacity = clamp(sharp.a, 0.0, 1.0);
  colour = vec4(clamp(sharp.rgb, 0.0, opacity), opacity);
}`,
} as const;

export type CardProgram = keyof typeof PROGRAMS;
/**
 * The place in this list is both the texture unit and the index into `pictures`.
 */
const SAMPLERS = ['first', 'second', 'flow'] as const;
type Values = Readonly<Record<string, number | readonly [number, number]>>;

/** Sleep, or a crash of its driver, takes the card away for a moment. */
const PATIENCE_MS = 20_000;

/**
 * Programs and textures are made when first needed and kept for later draws. Losing the context
 * empties both maps, and the next attempt of `draw` builds them again from the pictures it was
 * given.
 */
export class CardCanvas {
  readonly canvas: OffscreenCanvas;
  private readonly gl: WebGL2RenderingContext;
  private programs = new Map<CardProgram, ReturnType<typeof linkProgram>>();
  private textures = new Map<CardPicture, { texture: WebGLTexture; version: number }>();

  /** Fails with "gl" where no card draws such a size. */
  constructor(width: number, height: number) {
    this.canvas = new OffscreenCanvas(width, height);
    // Keeps the drawn picture readable after the browser has presented it, as whoever reads the
    // canvas may do so later than the draw.
    const gl = this.canvas.getContext('webgl2', { preserveDrawingBuffer: true });
    // A browser may grant a smaller drawing buffer than was asked for, without an error.
    if (!gl || gl.drawingBufferWidth !== width || gl.drawingBufferHeight !== height) {
      gl?.getExtension('WEBGL_lose_context')?.loseContext();
      throw new Failure('gl');
    }
    this.gl = gl;
    this.canvas.addEventListener('webglcontextlost', (event) => {
      // Without this the browser never restores a lost context, and `draw` would wait in vain.
      event.preventDefault();
      // Objects of the lost context are useless in the restored one. With empty maps, pictures are
      // uploaded again even if their version is unchanged.
      this.programs = new Map();
      this.textures = new Map();
    });
  }

  /** Draws over the whole canvas; `pictures` in the order of the program's samplers. */
  async draw(program: CardProgram, pictures: readonly CardPicture[], values: Values): Promise<void> {
    for (const began = performance.now(); ; await waitMs(100)) {
      if (!this.gl.isContextLost()) {
        this.tryToDraw(program, pictures, values);
        // Calls on a lost context do nothing and don't throw, so a loss halfway through shows only
        // here; the whole draw is then repeated.
        if (!this.gl.isContextLost()) return;
      }
      if (performance.now() - began > PATIENCE_MS) throw new Failure('gl');
    }
  }

  private tryToDraw(name: CardProgram, pictures: readonly CardPicture[], values: Values): void {
    const { gl } = this;
    const { prog, u } = this.program(name);
    gl.useProgram(prog);
    for (const [unit, picture] of pictures.entries()) {
      gl.activeTexture(gl.TEXTURE0 + unit);
      this.bind(picture);
      gl.uniform1i(u.get(SAMPLERS[unit]!) ?? null, unit);
    }
    for (const [key, value] of Object.entries(values)) {
      const place = u.get(key) ?? null;
      if (typeof value === 'number') gl.uniform1f(place, value);
      else gl.uniform2f(place, ...value);
    }
    gl.drawArrays(gl.TRIANGLES, 0, 3);
  }

  private program(name: CardProgram): ReturnType<typeof linkProgram> {
    const { gl } = this;
    let program = this.programs.get(name);
    if (program) return program;
    // No programs means a new or restored context, so the corners are set up once for each. The
    // triangle reaches out to 3, which covers the whole square from -1 to 1 without a seam.
    if (this.programs.size === 0) {
      gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
      gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
      gl.enableVertexAttribArray(0);
      gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
    }
    program = linkProgram(gl, PROGRAMS[name]);
    this.programs.set(name, program);
    return program;
  }

  private bind(picture: CardPicture): void {
    const { gl } = this;
    const { content, version } = picture;
    const known = this.textures.get(picture);
    const texture = known?.texture ?? gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    // Comes after the binding, since the shader needs the texture on its unit even when nothing is
    // uploaded.
    if (known?.version === version) return;
    if (!known) {
      // `enlarge` gets its 16 pixels from four lookups between pixels, which works only with
      // linear filtering. The default for shrinking expects mipmaps, which aren't made here.
      for (const way of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) {
        gl.texParameteri(gl.TEXTURE_2D, way, gl.LINEAR);
      }
      // Lookups beyond the border repeat the edge pixels; the default would bring in the opposite
      // side.
      for (const side of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) {
        gl.texParameteri(gl.TEXTURE_2D, side, gl.CLAMP_TO_EDGE);
      }
    }
    // This setting belongs to the context, not the texture, so it is set before each upload.
    // Colours go in multiplied by their opacity, which is why `enlarge` keeps them no higher than
    // it.
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, !('flow' in content));
    if ('flow' in content) {
      const { flow, gw, gh } = content;
      // Half floats can be filtered linearly in WebGL 2 as it is, while 32-bit ones need an
      // extension.
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RG16F, gw, gh, 0, gl.RG, gl.FLOAT, flow);
    } else {
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, content);
    }
    this.textures.set(picture, { texture, version });
  }

  /** Browsers allow few such canvases at a time. */
  close(): void {
    // Frees the context at once instead of at garbage collection. It isn't restored afterwards, so
    // a later `draw` waits out its patience and fails.
    this.gl.getExtension('WEBGL_lose_context')?.loseContext();
  }
}
