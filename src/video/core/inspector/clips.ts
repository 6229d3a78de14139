/** Clips, photos and adjustment layers: framing, speed, sound and length. */
import { html, nothing, type TemplateResult } from 'lit-html';
import type { Choice } from '../../../shell';
import { vFreeze } from '../edit/freeze';
import { unlinkSound, vDetachAudio } from '../edit/links';
import { linkedSounds } from '../items';
import type { Inspected, InspectorBlock, InspectorSection } from '../tables';
import type { Crop, OverlayClip, TimelineClip } from '../types';
import {
  checkField,
  fmtPercent,
  numberField,
  selectField,
  sliderField,
  startField,
  withCurrent,
} from './fields';
import { transformFields } from './motion';
import { fadeFields } from './sounds';

const FRAMINGS: readonly Choice[] = [
  ['fit', 'Fit'],
  ['fill', 'Fill (crop)'],
];
const BLENDS: readonly Choice[] = [
  ['source-over', 'Normal'],
  ['screen', 'Screen'],
  ['multiply', 'Multiply'],
  ['overlay', 'Overlay'],
  ['soft-light', 'Soft light'],
  ['lighten', 'Lighten'],
  ['darken', 'Darken'],
  ['difference', 'Difference'],
];
const SPEEDS: readonly Choice[] = [0.25, 0.5, 0.75, 1, 1.25, 1.5, 2, 3, 4, 8].map((speed) => [
  speed,
  speed === 1 ? 'Normal' : `${speed}×`,
]);
const CROPS: readonly (readonly [side: keyof Crop, label: string])[] = [
  ['l', 'Crop left'],
  ['r', 'Crop right'],
  ['t', 'Crop top'],
  ['b', 'Crop bottom'],
];
const MOST_CROP = 0.45;

function placeBody({ ref, item, local }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  const { crop } = clip.xf;
  const isMain = ref?.kind === 'v1';
  const framings: readonly Choice[] = isMain ? [...FRAMINGS, ['blur', 'Fit, blurred background']] : FRAMINGS;
  return html`${transformFields(clip, local)}
    ${selectField('fit', 'Framing', framings, clip.fit)}
    ${isMain ? nothing : selectField('blend', 'Blend', BLENDS, clip.blend)}
    ${CROPS.map(([side, label]) =>
      sliderField(`xf.crop.${side}`, label, 0, MOST_CROP, 0.005, crop[side], fmtPercent(crop[side])),
    )}`;
}

function speedBody({ item }: Inspected): TemplateResult {
  const { speed, ramp } = item as TimelineClip;
  const speeds = withCurrent(SPEEDS, speed, `${Number(speed.toFixed(2))}×`);
  return selectField('speed', 'Speed', speeds, speed, ramp ? 'The speed ramp sets the speed' : '');
}

function soundBody({ item }: Inspected): TemplateResult {
  const { volume, mute, afx } = item as TimelineClip;
  return html`${sliderField('volume', 'Volume', 0, 2, 0.01, volume, fmtPercent(volume))}
    ${checkField('mute', 'Mute', mute)}
    ${checkField('afx.enhance', 'Enhance voice', afx.enhance)}
    ${checkField('afx.nr', 'Remove background noise', afx.nr)}`;
}

function adjustmentBody({ item }: Inspected): TemplateResult {
  const { start, out, xf } = item as OverlayClip;
  return html`${sliderField('xf.opacity', 'Strength', 0, 1, 0.01, xf.opacity, fmtPercent(xf.opacity))}
    ${startField(start)}${numberField('out', 'Length (s)', 0.2, Number.POSITIVE_INFINITY, 0.1, out, 2)}`;
}

export const CLIP_SECTIONS: readonly InspectorSection[] = [
  { id: 'sound', order: 50, panels: ['video'], title: 'Sound', open: true, body: soundBody },
  {
    id: 'transform',
    order: 100,
    panels: ['video', 'photo'],
    title: 'Position and size',
    open: true,
    body: placeBody,
  },
  {
    id: 'speed',
    order: 900,
    panels: ['video'],
    title: 'Speed and fades',
    open: true,
    body: speedBody,
  },
  {
    id: 'duration',
    sec: 'speed',
    order: 900,
    panels: ['photo'],
    title: 'Duration',
    open: true,
    body: ({ item }) =>
      numberField('out', 'Duration (s)', 0.3, Number.POSITIVE_INFINITY, 0.1, (item as TimelineClip).out, 1),
  },
  {
    id: 'strength',
    sec: 'speed',
    order: 900,
    panels: ['adjust'],
    title: 'Strength and timing',
    open: 'always',
    body: adjustmentBody,
  },
];

function clipActions({ ref, item, media }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  const [linked] = linkedSounds(clip);
  return html`<div class="btnrow">
    ${linked ? html`<button class="btn" @click=${() => unlinkSound(linked)}>Unlink sound</button>` : nothing}
    ${
      !linked && media?.hasAudio
        ? html`<button class="btn" @click=${() => vDetachAudio()}>Detach sound</button>`
        : nothing
    }
    ${ref?.kind === 'v1' ? html`<button class="btn" @click=${() => vFreeze()}>Freeze frame</button>` : nothing}
  </div>`;
}

/** Speed ramps and the like stand between the fades and the buttons. */
export const CLIP_BLOCKS: readonly InspectorBlock[] = [
  {
    id: 'fades',
    order: 200,
    sec: 'speed',
    panels: ['video', 'photo'],
    body: ({ item }) => fadeFields(item as TimelineClip),
  },
  { id: 'clip-actions', order: 400, sec: 'speed', panels: ['video'], body: clipActions },
];
