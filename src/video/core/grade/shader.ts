/**
 * The grading pass's program. Its steps stand in a fixed order, since projects rely on how they build on each other;
 * each is a branch on its own amount, so that a clip pays only for what it uses.
 */
import { SHADER_EFFECTS } from './needs-grade';

/** One triangle over the whole canvas; pictures are uploaded top row first and come out upright. */
export const FULLSCREEN_VERTEX_SHADER = `#version 300 es
in vec2 p;
out vec2 uv;
void main() {
  uv = vec2(p.x * 0.5 + 0.5, 0.5 - p.y * 0.5);
  gl_Position = vec4(p, 0.0, 1.0);
}`;

/** What every colour correction has, with the values that it takes: the clip's own one and those of its nodes. */
export const CORRECTION_STEPS = `
uniform float ex, temp, tint, hi, sh;
uniform vec3 lift, gam, gain, offs;
const vec3 VIDEO_LUMA = vec3(0.299, 0.587, 0.114);
float luma(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

vec3 exposed(vec3 l) {
  return l * exp2(ex) * vec3(1.0 + temp * 0.16 + tint * 0.03, 1.0 - tint * 0.11, 1.0 - temp * 0.16 + tint * 0.03);
}
vec3 toned(vec3 c) {
  float y = luma(c);
  return c + sh * (1.0 - smoothstep(0.0, 0.55, y)) * 0.32 + hi * smoothstep(0.45, 1.0, y) * 0.32;
}
vec3 wheeled(vec3 c) {
  c = (c + lift * (1.0 - c)) * gain;
  return pow(max(c, 0.0), 1.0 / max(gam, 0.05)) + offs;
}
vec3 curved(vec3 c, sampler2D table) {
  return vec3(texture(table, vec2(c.r, 0.5)).r, texture(table, vec2(c.g, 0.5)).g, texture(table, vec2(c.b, 0.5)).b);
}

/** How far a colour's hue lies from another one, in degrees, and how pure it is. */
vec2 hueFrom(vec3 c, float hue) {
  float most = max(max(c.r, c.g), c.b), least = min(min(c.r, c.g), c.b), range = most - least;
  float h = 0.0;
  if (range > 1e-5) {
    if (most == c.r) h = mod((c.g - c.b) / range, 6.0);
    else if (most == c.g) h = (c.b - c.r) / range + 2.0;
    else h = (c.r - c.g) / range + 4.0;
  }
  return vec2(abs(mod(h * 60.0 - hue + 540.0, 360.0) - 180.0), most > 1e-5 ? range / most : 0.0);
}
/** Another hue, colourfulness and brightness. */
vec3 turned(vec3 c, float degrees, float colourful, float brighter) {
  float Y = dot(c, VIDEO_LUMA), I = dot(c, vec3(0.596, -0.274, -0.322)), Q = dot(c, vec3(0.211, -0.523, 0.312));
  float turn = radians(degrees);
  vec2 iq = vec2(I * cos(turn) - Q * sin(turn), I * sin(turn) + Q * cos(turn)) * colourful;
  Y += brighter;
  return vec3(Y + 0.956 * iq.x + 0.621 * iq.y, Y - 0.272 * iq.x - 0.647 * iq.y, Y - 1.106 * iq.x + 1.703 * iq.y);
}
`;

const INPUTS = `
uniform sampler2D img, curve;
uniform highp sampler3D lut;
uniform int useLut, useCurve;
uniform float lutN, lutMix;
uniform float con, sat, vib, fade, vig, split;
uniform vec3 keyCol;
uniform float keySim, keySmooth, spill;
uniform float qh, qsoft, qdh, qds, qdl, qshow;
uniform vec2 texel;
uniform float seed, tm;
uniform int aces;
uniform int keyOn;
uniform float qw;
${SHADER_EFFECTS.map((effect) => `uniform float ${effect};`).join('\n')}
`;

const COLOUR_SPACES = `
float hash(float n) { return fract(sin(n * 12.9898) * 43758.5453); }

vec3 srgbDecode(vec3 c) {
  return mix(pow((c + 0.055) / 1.055, vec3(2.4)), c / 12.92, lessThan(c, vec3(0.04045)));
}
vec3 srgbEncode(vec3 c) {
  c = max(c, 0.0);
  return mix(1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, c * 12.92, lessThan(c, vec3(0.0031308)));
}
vec3 toAp1(vec3 c) {
  return vec3(dot(c, vec3(0.6131, 0.3395, 0.0474)), dot(c, vec3(0.0702, 0.9164, 0.0134)), dot(c, vec3(0.0206, 0.1096, 0.8698)));
}
vec3 fromAp1(vec3 c) {
  return vec3(dot(c, vec3(1.7049, -0.6217, -0.0833)), dot(c, vec3(-0.1303, 1.1408, -0.0105)), dot(c, vec3(-0.0240, -0.1290, 1.1530)));
}
vec3 cctEncode(vec3 l) {
  return mix((log2(max(l, 1e-6)) + 9.72) / 17.52, 10.5402377416545 * l + 0.0729055341958355, lessThan(l, vec3(0.0078125)));
}
vec3 cctDecode(vec3 x) {
  return mix(exp2(x * 17.52 - 9.72), (x - 0.0729055341958355) / 10.5402377416545, lessThan(x, vec3(0.155251141552511)));
}
vec3 filmicOut(vec3 l) {
  vec3 x = max(l, 0.0) * 0.6;
  return clamp(x * (2.51 * x + 0.03) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0);
}
vec3 filmicIn(vec3 y) {
  y = clamp(y, 0.0, 0.985);
  vec3 a = 2.43 * y - 2.51, b = 0.59 * y - 0.03, c = 0.14 * y;
  return max((-b - sqrt(max(b * b - 4.0 * a * c, 0.0))) / (2.0 * a), 0.0) / 0.6;
}
vec3 throughLut(vec3 c) {
  vec3 at = clamp(c, 0.0, 1.0) * ((lutN - 1.0) / lutN) + 0.5 / lutN;
  return mix(c, texture(lut, at).rgb, lutMix);
}
`;

/** Where the picture is read, and what is mixed from its surroundings. */
const SAMPLING = `
vec4 at(vec2 position) { return texture(img, clamp(position, 0.0, 1.0)); }

vec4 sampled() {
  vec2 suv = uv;
  if (mirror > 0.5 && suv.x > 0.5) suv.x = 1.0 - suv.x;
  if (mirror > 1.5 && suv.y > 0.5) suv.y = 1.0 - suv.y;
  if (pix > 1.0) {
    vec2 cell = texel * pix;
    suv = (floor(suv / cell) + 0.5) * cell;
  }
  float gA = 0.0;
  if (glitch > 0.0) {
    float g = floor(tm * 12.0);
    if (hash(g + 3.1) < 0.18 + glitch * 0.5) {
      float row = floor(uv.y * (8.0 + hash(g) * 24.0));
      if (hash(row * 1.37 + g) > 0.55) suv.x += (hash(row + g * 7.0) - 0.5) * 0.16 * glitch;
      gA = 0.012 * glitch * hash(g + 9.0);
    }
  }
  if (vhs > 0.0) {
    suv.x += vhs * 0.0018 * sin(uv.y * 14.0 + tm * 2.3);
    if (abs(uv.y - fract(tm * 0.11)) < 0.025) {
      suv.x += vhs * 0.03 * (hash(floor(uv.y * 300.0) + floor(tm * 30.0)) - 0.5);
    }
  }
  suv = clamp(suv, 0.0, 1.0);
  vec4 s = texture(img, suv);
  if (zblur > 0.0) {
    for (int i = 1; i <= 11; i++) s += at(0.5 + (suv - 0.5) * (1.0 - float(i) * 0.011 * zblur));
    s /= 12.0;
  }
  if (gA > 0.0 || vhs > 0.0) {
    vec2 d = vec2(gA + vhs * 0.0035, 0.0);
    s.r = at(suv + d).r;
    s.b = at(suv - d).b;
  }
  if (ca > 0.0) {
    vec2 d = (uv - 0.5) * texel * ca * 30.0 + vec2(texel.x * ca * 4.0, 0.0);
    s.r = at(suv + d).r;
    s.b = at(suv - d).b;
  }
  if (sharp > 0.0) {
    vec2 x = vec2(texel.x, 0.0), y = vec2(0.0, texel.y);
    vec3 n = (at(suv - x).rgb + at(suv + x).rgb + at(suv - y).rgb + at(suv + y).rgb) * 0.25;
    s.rgb = clamp(s.rgb + (s.rgb - n) * sharp * 2.0, 0.0, 1.0);
  }
  if (glow > 0.0) {
    vec3 b = vec3(0.0);
    for (int i = 0; i < 12; i++) {
      float angle = float(i) * 0.5235988;
      vec2 d = vec2(cos(angle), sin(angle)) * texel * 7.0;
      for (int k = 1; k <= 3; k++) b += max(at(suv + d * float(k)).rgb - 0.55, 0.0);
    }
    s.rgb += b / 36.0 * glow * 3.0;
  }
  return s;
}
`;

const GRADE = `
vec2 chroma(vec3 c, float y) { return vec2((c.b - y) * 0.565, (c.r - y) * 0.713); }

vec4 keyed(vec3 c, float a) {
  float y = dot(c, VIDEO_LUMA);
  float d = distance(chroma(c, y), chroma(keyCol, dot(keyCol, VIDEO_LUMA)));
  a *= smoothstep(keySim, keySim + keySmooth + 1e-4, d);
  float p = clamp(1.0 - (d - keySim) / (keySim * 1.5 + 1e-4), 0.0, 1.0) * spill;
  return vec4(mix(c, vec3(y), p), a);
}

vec3 graded(vec3 c) {
  bool cct = aces == 1;
  if (cct) {
    // Camera tables describe the incoming picture, so they come before any correction here.
    if (useLut == 1) c = throughLut(c);
    c = cctEncode(toAp1(filmicIn(srgbDecode(c))));
  }
  vec3 l = exposed(cct ? cctDecode(c) : pow(max(c, 0.0), vec3(2.2)));
  c = cct ? cctEncode(max(l, 0.0)) : pow(max(l, 0.0), vec3(1.0 / 2.2));

  c = wheeled((toned(c) - 0.5) * (1.0 + con) + 0.5);

  float y = luma(c);
  c += split * 0.07 * (vec3(-0.6, 0.15, 0.55) * (1.0 - smoothstep(0.1, 0.55, y)) + vec3(0.6, 0.18, -0.55) * smoothstep(0.45, 0.95, y));
  y = luma(c);
  float spread = max(max(c.r, c.g), c.b) - min(min(c.r, c.g), c.b);
  c = mix(vec3(y), c, max(0.0, 1.0 + sat + vib * (1.0 - clamp(spread * 1.5, 0.0, 1.0))));
  c = clamp(c * (1.0 - fade * 0.22) + fade * 0.1, 0.0, 1.0);

  if (useCurve == 1) c = curved(c, curve);
  if (cct) return srgbEncode(filmicOut(fromAp1(cctDecode(c))));
  return useLut == 1 ? throughLut(c) : c;
}

/** Changes one colour alone, or shows which parts of the picture have it. */
vec3 qualified(vec3 c) {
  vec2 hue = hueFrom(c, qh);
  float w = (1.0 - smoothstep(qw / 2.0, qw / 2.0 + max(2.0, qw * qsoft), hue.x)) * smoothstep(0.04, 0.18, hue.y);
  if (qshow > 0.5) return mix(vec3(luma(c) * 0.2), c, w);
  return w > 0.0 ? mix(c, clamp(turned(c, qdh, 1.0 + qds, qdl * 0.25), 0.0, 1.0), w) : c;
}
`;

/** What lies over the graded picture. */
const FINISH = `
float noise(float scale, vec2 way, float size) { return fract(sin(dot(uv * scale + seed, way)) * size); }

vec3 finished(vec3 c) {
  c *= 1.0 - vig * smoothstep(0.3, 0.85, length(uv - 0.5) * 1.35);
  if (grain > 0.0) c = clamp(c + (noise(997.0, vec2(12.9898, 78.233), 43758.5453) - 0.5) * grain * 0.28, 0.0, 1.0);
  if (noir > 0.0) c = mix(c, vec3(clamp((luma(c) - 0.5) * (1.0 + noir * 0.7) + 0.5, 0.0, 1.0)), noir);
  if (duo > 0.0) c = mix(c, mix(vec3(0.13, 0.05, 0.40), vec3(1.0, 0.64, 0.33), smoothstep(0.05, 0.95, luma(c))), duo);
  if (poster > 0.0) {
    float levels = mix(14.0, 3.0, poster);
    c = floor(c * levels + 0.5) / levels;
  }
  if (film > 0.0) {
    float f = floor(tm * 24.0);
    c = mix(c, luma(c) * vec3(1.08, 0.96, 0.78), film * 0.85);
    c *= 1.0 - film * 0.07 * hash(f);
    if (hash(f + 7.0) > 0.45 && abs(uv.x - hash(f + 4.0)) < 0.0011) c *= 1.0 - film * 0.55;
    if (noise(431.0, vec2(17.13, 61.7), 43758.5) > 1.0 - film * 0.003) c *= 0.25;
    c *= 1.0 - film * 0.35 * smoothstep(0.25, 0.8, length(uv - 0.5) * 1.3);
  }
  if (vhs > 0.0) {
    c = mix(c, vec3(luma(c)), vhs * 0.25) * mix(vec3(1.0), vec3(1.06, 1.0, 0.9), vhs);
    // Lines that are too fine for the picture become an even shade.
    float line = uv.y / texel.y * 0.25, seen = 1.0 - smoothstep(0.3, 0.45, fwidth(line));
    c *= 1.0 - vhs * 0.14 * (0.5 + 0.5 * seen * sin(line * 6.2832));
    c = clamp(c + (noise(613.0, vec2(39.3468, 11.1353), 24634.6345) - 0.5) * vhs * 0.08, 0.0, 1.0);
  }
  if (leak > 0.0) {
    vec2 one = uv - vec2(0.12 + 0.22 * sin(tm * 0.37), 0.18 + 0.2 * cos(tm * 0.29));
    vec2 two = uv - vec2(0.9 + 0.12 * sin(tm * 0.23 + 1.0), 0.75 + 0.2 * sin(tm * 0.31));
    float flicker = 0.75 + 0.25 * sin(tm * 1.7) * sin(tm * 0.9);
    vec3 light = (vec3(1.0, 0.5, 0.18) * exp(-dot(one, one) * 5.0) + vec3(1.0, 0.25, 0.45) * exp(-dot(two, two) * 6.0)) * leak * 0.85 * flicker;
    c = 1.0 - (1.0 - c) * (1.0 - clamp(light, 0.0, 1.0));
  }
  return c;
}
`;

export const GRADE_FRAGMENT_SHADER = `#version 300 es
precision highp float;
in vec2 uv;
out vec4 result;
${CORRECTION_STEPS}${INPUTS}${COLOUR_SPACES}${SAMPLING}${GRADE}${FINISH}
void main() {
  vec4 c = sampled();
  if (keyOn == 1) c = keyed(c.rgb, c.a);
  c.rgb = graded(c.rgb);
  if (qw > 0.0) c.rgb = qualified(c.rgb);
  c.rgb = finished(c.rgb);
  result = vec4(c.rgb * c.a, c.a);
}`;

/** Steps that few clips have, by what switches them on: a key, one colour alone, effects; the film industry's colours. */
const EXTRAS = ['keyOn', 'qw', ...SHADER_EFFECTS] as const;
const RARE_STEPS = ['aces', ...EXTRAS] as const;
export type RareStep = (typeof RARE_STEPS)[number];

/**
 * The steps that the program for these ones should have. A graphics card passes over others at no cost, but takes long
 * to prepare a program, so most clips share one. The processor in its place pays for every step, taken or not.
 */
export function stepsToBuild(needed: ReadonlySet<RareStep>, hasCard: boolean): ReadonlySet<RareStep> {
  return hasCard && EXTRAS.some((step) => needed.has(step)) ? new Set([...needed, ...EXTRAS]) : needed;
}

/** The program with these of the rare steps. */
export function gradeShader(steps: ReadonlySet<RareStep>): string {
  const off = new Set<string>(RARE_STEPS.filter((step) => !steps.has(step)));
  return GRADE_FRAGMENT_SHADER.replace(/uniform (int|float) (\w+);/g, (line, type: string, name: string) =>
    off.has(name) ? `const ${type} ${name} = ${type}(0);` : line,
  );
}
