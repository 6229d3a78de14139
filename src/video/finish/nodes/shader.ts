/**
 * The program of one colour node. It reads pictures that lie on the card pixel by pixel, at the place where it draws: so
 * they may be larger than what is worked on.
 */
import { CORRECTION_STEPS } from '../../core';

/**
 * Grades a pixel and mixes the result in by a weight: `mixv`, times the window if `wtype` is above
 * 0, times the key if `qon` is 1. Colours are divided by alpha before grading and multiplied again
 * at the end. An ellipse or rectangle with `wsoft` 0.5 weighs 1 up to distance 0.5 and fades to 0
 * at 1.3; higher types split the picture along a line. A `qw` of 359 or more keys by brightness
 * alone. With `useBase`, `layer` lays the grade over `base` by the weight, otherwise `kmix` blends
 * `base` with the node's result. `show` paints the weight instead.
 */
export const NODE_FRAG_SHADER = `#version 300 es
precision highp float;
precision highp sampler2D;
in vec2 uv;
out vec4 colour;
uniform sampler2D src, base, ncurve;
uniform int useBase, layer, show, qon, wtype, nUseCurve;
uniform float kmix, mixv, aspect;
uniform float con, sat, hue, qh, qw, qsoft, ylo, yhi, wrot, wsoft, winv;
uniform vec2 wc, wrad;
${CORRECTION_STEPS}
vec3 graded(vec3 c) {
  c = pow(max(exposed(pow(max(c, 0.0), vec3(2.2))), 0.0), vec3(1.0 / 2.2));
  c = wheeled((toned(c) - 0.435) * (1.0 + con) + 0.435);
  if (hue != 0.0) c = turned(c, hue, 1.0, 0.0);
  c = clamp(mix(vec3(luma(c)), c, max(0.0, 1.0 + sat)), 0.0, 1.0);
  return nUseCurve == 1 ? curved(c, ncurve) : c;
}

float inWindow() {
  vec2 q = (uv - wc) * vec2(aspect, 1.0);
  q = mat2(cos(wrot), -sin(wrot), sin(wrot), cos(wrot)) * q;
  float s = clamp(wsoft, 0.001, 0.999);
  float w;
  if (wtype > 2) {
    w = 1.0 - smoothstep(-0.5 * s, 0.5 * s, q.y);
  } else {
    vec2 part = abs(q / max(wrad * vec2(aspect, 1.0), 1e-4));
    float d = wtype == 1 ? length(part) : max(part.x, part.y);
    w = 1.0 - smoothstep(1.0 - s, 1.0 + 0.6 * s, d);
  }
  return winv > 0.5 ? 1.0 - w : w;
}

float inKey(vec3 c) {
  float y = luma(c);
  float w = smoothstep(ylo - 0.06, ylo + 0.02, y) * (1.0 - smoothstep(yhi - 0.02, yhi + 0.06, y));
  if (qw >= 359.0) return w;
  vec2 hue = hueFrom(c, qh);
  return w * (1.0 - smoothstep(qw * 0.5, qw * 0.5 + max(2.0, qw * qsoft), hue.x)) * smoothstep(0.03, 0.15, hue.y);
}

vec3 plain(vec4 s) { return s.a > 1e-5 ? s.rgb / s.a : vec3(0.0); }

void main() {
  ivec2 here = ivec2(gl_FragCoord.xy);
  vec4 s = texelFetch(src, here, 0);
  vec3 c = plain(s);
  float w = mixv;
  if (wtype > 0) w *= inWindow();
  if (qon == 1) w *= inKey(c);
  vec3 r;
  if (show == 1) {
    r = mix(vec3(luma(c) * 0.25), vec3(1.0, 0.92, 0.3), w * 0.75) + c * w * 0.25;
  } else {
    vec3 g = graded(c);
    r = mix(c, g, w);
    if (useBase == 1) {
      vec3 b = plain(texelFetch(base, here, 0));
      r = layer == 1 ? mix(b, g, w) : mix(b, r, kmix);
    }
  }
  colour = vec4(clamp(r, 0.0, 1.0) * s.a, s.a);
}`;
