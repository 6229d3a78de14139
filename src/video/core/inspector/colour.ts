/** Colour: looks, the grade's sliders, colour tables, and the key colour. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { byId, type Choice, fieldRow, hintText, optionsHtml, pickFiles, showToast } from '../../../shell';
import { parseCube } from '../grade/cube';
import { findPictureClip } from '../items';
import { edit } from '../project/undo';
import type { Inspected, InspectorSection } from '../tables';
import type { ClipGrade, TimelineClip } from '../types';
import { defaultGrade, LOOKS, nextItemId, VX } from '../vx';
import { checkField, colourField, fmtPercent, fmtSigned, selectField, sliderField } from './fields';
import { editClip, inspectedClip } from './inspected';

const LOOK_LABELS: readonly Choice[] = [
  ['none', 'None'],
  ['vivid', 'Vivid'],
  ['warm', 'Warm'],
  ['cool', 'Cool'],
  ['cinematic', 'Cinematic'],
  ['moody', 'Moody'],
  ['film', 'Film'],
  ['bright', 'Bright and airy'],
  ['vintage', 'Vintage'],
  ['bw', 'Black and white'],
];
const CUSTOM: Choice = ['custom', 'Custom'];

type GradeValue = { [K in keyof ClipGrade]-?: ClipGrade[K] extends number ? K : never }[keyof ClipGrade];

const stops = (value: number) => value.toFixed(2);

/** Two-sided values run from -1 to 1, others from 0; exposure counts stops. */
const GRADES: readonly (readonly [value: GradeValue, label: string, min: -2 | -1 | 0])[] = [
  ['exposure', 'Exposure', -2],
  ['contrast', 'Contrast', -1],
  ['highlights', 'Highlights', -1],
  ['shadows', 'Shadows', -1],
  ['sat', 'Saturation', -1],
  ['vibrance', 'Vibrance', -1],
  ['temp', 'Temperature', -1],
  ['tint', 'Tint', -1],
  ['split', 'Teal and orange', 0],
  ['fade', 'Faded film', 0],
  ['vignette', 'Vignette', 0],
];
const ADJUSTMENT_GRADES: readonly GradeValue[] = ['exposure', 'contrast', 'sat', 'temp', 'vignette'];

function gradeSliders({ fx }: TimelineClip, only?: readonly GradeValue[]): TemplateResult[] {
  return GRADES.filter(([value]) => only?.includes(value) ?? true).map(([value, label, min]) => {
    const text = { [-2]: stops, [-1]: fmtSigned, 0: fmtPercent }[min];
    return sliderField(`fx.${value}`, label, min, min === -2 ? 2 : 1, 0.01, fx[value], text(fx[value]));
  });
}

function lookField({ fx }: TimelineClip): TemplateResult {
  const choices = fx.look === 'custom' ? [...LOOK_LABELS, CUSTOM] : LOOK_LABELS;
  const choose = (event: Event) => chooseLook((event.target as HTMLSelectElement).value);
  return fieldRow(
    'Look',
    html`<select id="vp_look" data-look @change=${choose}>${optionsHtml(choices, fx.look)}</select>`,
    'vp_look',
  );
}

function chooseLook(look: string): void {
  if (look === 'custom') return;
  editClip((clip) => {
    const { lut, lutMix } = clip.fx;
    clip.fx = { ...defaultGrade(), lut, lutMix, ...LOOKS[look], look };
  });
}

function useOnAllClips(): void {
  const used = editClip(({ fx }) => {
    // An adjustment layer would grade what lies under it a second time.
    for (const clip of [...VX.v1, ...VX.ovl.filter(({ adj }) => !adj)]) clip.fx = structuredClone(fx);
  });
  if (used) showToast('Look applied to every clip');
}

async function importLut(): Promise<void> {
  const id = inspectedClip()?.id;
  const [file] = await pickFiles({ accept: '.cube', multiple: false });
  if (!file || id === undefined) return;
  const project = VX.pid;
  let table: ReturnType<typeof parseCube>;
  try {
    table = parseCube(await file.text());
  } catch {
    showToast("That file isn't a 3D .cube LUT.", 'warn');
    return;
  }
  // The clip may have been deleted, or another project opened, while the file was read.
  const clip = findPictureClip(id)?.item;
  if (!clip || VX.pid !== project) return;
  const name = file.name.replace(/\.cube$/i, '');
  const lut = `lut${nextItemId()}`;
  VX.luts[lut] = { name, ...table };
  edit(() => Object.assign(clip.fx, { lut, lutMix: 1 }));
  showToast(`LUT “${name}” applied`);
}

function colourBody({ item }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  const { lut, lutMix } = clip.fx;
  const luts: Choice[] = Object.entries(VX.luts).map(([key, { name }]) => [key, name]);
  return html`${lookField(clip)}${gradeSliders(clip)}
    ${selectField('fx.lut', 'LUT', [['', 'None'], ...luts], lut ?? '')}
    ${lut ? sliderField('fx.lutMix', 'LUT strength', 0, 1, 0.01, lutMix, fmtPercent(lutMix)) : nothing}
    <div class="btnrow">
      <button class="btn" @click=${importLut}>Import LUT (.cube)</button>
      <button class="btn" @click=${useOnAllClips}>Use on all clips</button>
      <button class="btn" @click=${() => editClip((it) => (it.fx = defaultGrade()))}>Reset</button>
    </div>`;
}

function pickKeyColour(): void {
  VX.pick = inspectedClip();
  byId('vPrev').style.cursor = 'crosshair';
  showToast(hintText('Click the background colour in the picture'));
}

function keyBody({ item }: Inspected): TemplateResult {
  const { on, color, sim, smooth, spill } = (item as TimelineClip).key;
  return html`${checkField('key.on', 'Remove a background colour', on)}
    ${colourField('key.color', 'Key colour', color)}
    <div class="btnrow"><button class="btn" @click=${pickKeyColour}>Pick from picture</button></div>
    ${sliderField('key.sim', 'Range', 0.02, 0.5, 0.005, sim, fmtPercent(sim))}
    ${sliderField('key.smooth', 'Softness', 0, 0.4, 0.005, smooth, fmtPercent(smooth))}
    ${sliderField('key.spill', 'Spill removal', 0, 1, 0.01, spill, fmtPercent(spill))}`;
}

/** Beside the section's title, so that a closed one tells, too. */
function lookName({ item }: Inspected): string {
  const { look } = (item as TimelineClip).fx;
  return look === 'none' ? '' : String([...LOOK_LABELS, CUSTOM].find(([key]) => key === look)?.[1] ?? '');
}

export const COLOUR_SECTIONS: readonly InspectorSection[] = [
  {
    id: 'color',
    order: 200,
    panels: ['video', 'photo'],
    title: 'Colour',
    note: lookName,
    body: colourBody,
  },
  {
    id: 'color-adjust',
    sec: 'color',
    order: 200,
    panels: ['adjust'],
    title: 'Colour',
    note: lookName,
    body: ({ item }) =>
      html`${lookField(item as TimelineClip)}${gradeSliders(item as TimelineClip, ADJUSTMENT_GRADES)}`,
  },
  { id: 'key', order: 800, panels: ['video', 'photo'], title: 'Green screen', body: keyBody },
];
