/** The first tab: four colour wheels and the sliders that change the whole picture. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon } from '../../../shell';
import {
  edit,
  fmtDegrees,
  fmtPercent,
  fmtSigned,
  getPath,
  sliderField,
  type TimelineClip,
  type Wheel,
  type WheelOffset,
  wheelShift,
} from '../../core';
import { CENTRE, onWheel, type WheelPlace, wheelCanvas } from '../look/wheel-canvas';
import { changeTarget, colourClip, type GradeTarget, gradeTarget } from './target';

const GRADE_WHEELS: readonly (readonly [Wheel, string])[] = [
  ['sh', 'Lift'],
  ['mid', 'Gamma'],
  ['hi', 'Gain'],
  ['off', 'Offset'],
];
const SIZE = 168;
/**
 * This gives 76 pixels. The 8 left at the edge hold the point when it lies on the rim: its radius
 * is 6, and half of its 2 pixel outline adds 1.
 */
const RADIUS = SIZE / 2 - 8;
/** With Shift held, the point moves so much less. */
const FINE = 0.3;
/** Steps from the centre to the rim. */
const STEPS = 1000;

/**
 * Built at the first drawing and then shared by the four wheels, so a wheel must copy it and not
 * draw on it.
 */
let disc: OffscreenCanvas | null = null;

/** All hues around a grey centre, dark enough to see the point on it. */
function hueDisc(): OffscreenCanvas {
  if (disc) return disc;
  disc = new OffscreenCanvas(SIZE, SIZE);
  const pen = disc.getContext('2d')!;
  const middle = SIZE / 2;
  const hues = pen.createConicGradient(0, middle, middle);
  // A conic gradient runs clockwise from the right, so the falling hue makes the colours run the
  // other way: red lies at the right and hue 90 at the top. The thirteenth stop repeats the first
  // hue, which closes the circle without a seam.
  for (let k = 0; k <= 12; k++) hues.addColorStop(k / 12, `hsl(${-30 * k}, 55%, 30%)`);
  const grey = pen.createRadialGradient(middle, middle, 0, middle, middle, RADIUS);
  grey.addColorStop(0, 'hsl(0, 0%, 22%)');
  grey.addColorStop(1, 'hsla(0, 0%, 22%, 0)');
  // The grey has to come second: it covers the hues in the centre and fades to nothing at the rim.
  for (const style of [hues, grey]) {
    pen.fillStyle = style;
    pen.beginPath();
    pen.arc(middle, middle, RADIUS, 0, 2 * Math.PI);
    pen.fill();
  }
  return disc;
}

function drawGradeWheel(canvas: HTMLCanvasElement, { x, y }: WheelOffset): void {
  const pen = canvas.getContext('2d')!;
  const middle = SIZE / 2;
  // The disc is transparent outside its circle, so without this the old outline of a point at the
  // rim would stay visible.
  pen.clearRect(0, 0, SIZE, SIZE);
  pen.drawImage(hueDisc(), 0, 0);
  pen.strokeStyle = 'rgba(255,255,255,.14)';
  pen.lineWidth = 1;
  const lines = new Path2D();
  // Moving to the start of each ring first keeps the path from joining it to the one before by a
  // line.
  for (const part of [0.33, 0.66]) {
    lines.moveTo(middle + part * RADIUS, middle);
    lines.arc(middle, middle, part * RADIUS, 0, 2 * Math.PI);
  }
  lines.moveTo(middle - RADIUS, middle);
  lines.lineTo(middle + RADIUS, middle);
  lines.moveTo(middle, middle - RADIUS);
  lines.lineTo(middle, middle + RADIUS);
  pen.stroke(lines);
  // Canvas rows count downwards but y counts upwards, hence the minus. An offset of x 0.5 and y
  // 0.25 gives 122 and 65.
  const [px, py] = [middle + x * RADIUS, middle - y * RADIUS];
  pen.strokeStyle = 'rgba(255,255,255,.6)';
  pen.beginPath();
  pen.moveTo(middle, middle);
  pen.lineTo(px, py);
  pen.stroke();
  pen.beginPath();
  pen.arc(px, py, 6, 0, 2 * Math.PI);
  pen.fillStyle = '#fff';
  pen.strokeStyle = '#0b0e12';
  pen.lineWidth = 2;
  pen.fill();
  pen.stroke();
}

/** Where the pointer is on a wheel; outside it, the nearest place on its rim. */
function placeAt({ clientX, clientY, shiftKey }: PointerEvent, canvas: HTMLCanvasElement): WheelPlace {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  // The rim's radius as it is on the screen, where the canvas may be scaled: at a width of 84 it
  // is 38 pixels.
  const radius = (width * RADIUS) / SIZE;
  const { x, y } = onWheel((clientX - left - width / 2) / radius, (top + height / 2 - clientY) / radius, STEPS);
  return shiftKey ? onWheel(x * FINE, y * FINE, STEPS) : { x, y };
}

function moveWheel(wheel: Wheel, change: (old: WheelPlace) => WheelPlace): void {
  const clip = colourClip();
  if (!clip) return;
  const { wheels } = gradeTarget(clip);
  const old = { ...CENTRE, ...wheels?.[wheel] };
  // The old values come first, so the level `l` survives a change of x and y, and the other wheels
  // are kept. No step to undo is made here.
  changeTarget({ wheels: { ...wheels, [wheel]: { ...old, ...change(old) } } });
}

function reset(wheel: Wheel): void {
  edit(() => {
    const clip = colourClip();
    // Taking the whole entry out resets the level together with the point. Without a clip or an
    // entry, `gone` is undefined and nothing changes.
    const { [wheel]: gone, ...others } = (clip && gradeTarget(clip).wheels) ?? {};
    if (!gone) return false;
    changeTarget({ wheels: others });
    return true;
  });
}

/**
 * The slider is bound to a path such as `nodes.0.wheels.mid.l` or `fx.wheels.mid.l`, while a drag
 * on the wheel goes through moveWheel.
 */
function wheelField([wheel, label]: readonly [Wheel, string], { path, wheels }: GradeTarget): TemplateResult {
  const offset = { ...CENTRE, ...wheels?.[wheel] };
  return html`<section class="cpwheel">
    <header><h3>${label}</h3><button class="btn ghost icon" title="Reset ${label}" aria-label="Reset ${label}"
      @click=${() => reset(wheel)}>${icon('turnl')}</button></header>
    ${wheelCanvas({
      ...{ wheel, name: label, size: SIZE, offset, steps: STEPS, draw: drawGradeWheel, placeAt },
      move: (change) => moveWheel(wheel, change),
    })}
    ${sliderField(`${path}.wheels.${wheel}.l`, `${label} level`, -1, 1, 0.005, offset.l, fmtSigned(offset.l))}
    <p class="cpnumbers">${wheelShift(wheels, wheel).map((part) => html`<span>${part.toFixed(2)}</span>`)}</p>
  </section>`;
}

const stops = (value: number) => `${value < 0 ? '−' : '+'}${Math.abs(value).toFixed(2)}`;

/** What a node calls it, and a clip's own grade. */
const PRIMARY_BARS: readonly (readonly [
  node: string | null,
  clip: string | null,
  label: string,
  most: number,
  step: number,
  text: (value: number) => string,
])[] = [
  ['ex', 'exposure', 'Exposure', 2, 0.01, stops],
  ['con', 'contrast', 'Contrast', 1, 0.01, fmtSigned],
  ['sat', 'sat', 'Saturation', 1, 0.01, fmtSigned],
  ['hue', null, 'Hue', 180, 1, fmtDegrees],
  ['temp', 'temp', 'Temperature', 1, 0.01, fmtSigned],
  ['tint', 'tint', 'Tint', 1, 0.01, fmtSigned],
  ['hi', 'highlights', 'Highlights', 1, 0.01, fmtSigned],
  ['sh', 'shadows', 'Shadows', 1, 0.01, fmtSigned],
  [null, 'vibrance', 'Vibrance', 1, 0.01, fmtSigned],
];

/**
 * A bar is left out where its field is null: Hue for the clip's own grade, Vibrance for a node. A
 * node's values are read from the copy that gradeTarget has completed, so the stored node may lack
 * some.
 */
export function primariesTab(clip: TimelineClip): TemplateResult {
  const target = gradeTarget(clip);
  const { node, path } = target;
  return html`<div class="cpwheels">${GRADE_WHEELS.map((wheel) => wheelField(wheel, target))}</div>
    <div class="cpbars rows">
      ${PRIMARY_BARS.map(([ofNode, ofClip, label, most, step, text]) => {
        const field = node ? ofNode : ofClip;
        if (!field) return nothing;
        const value = Number(getPath(node ?? clip.fx, field));
        return sliderField(`${path}.${field}`, label, -most, most, step, value, text(value));
      })}
      ${node ? sliderField(`${path}.mix`, 'Key mix (strength)', 0, 1, 0.01, node.mix, fmtPercent(node.mix)) : nothing}
    </div>`;
}
