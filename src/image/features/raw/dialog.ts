/** Asks how a RAW photo is to look, and shows it meanwhile. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { openDialog, roundTo } from '../../../shell';
import { IM } from '../../core';
import {
  developPixels,
  type MeasuredRaw,
  RAW_DEFAULTS,
  type RawFacts,
  type RawSettings,
  type SmallRaw,
  writeTo,
} from './develop';

/**
 * Exposure comes on top of the measured one, so 0 means as measured. Below 0, `hi` brightens
 * instead of recovering: at -50 tones are multiplied by 1.25 and cut at white.
 */
const SLIDERS: readonly (readonly [
  key: keyof RawSettings,
  label: string,
  min: number,
  max: number,
  step: number,
])[] = [
  ['ev', 'Exposure', -3, 3, 0.05],
  ['hi', 'Recover highlights', -50, 100, 1],
  ['sh', 'Lift shadows', 0, 100, 1],
  ['warm', 'Warmth', -100, 100, 1],
  ['tint', 'Tint', -100, 100, 1],
  ['sat', 'Saturation', -100, 100, 1],
];

/**
 * For Reset: tones and colours stay untouched, while the measured exposure still applies. Auto
 * goes to `RAW_DEFAULTS` instead, which recover and lift a little.
 */
const PLAIN: RawSettings = { ev: 0, hi: 0, sh: 0, warm: 0, tint: 0, sat: 0 };

const shownValue = (key: keyof RawSettings, value: number) =>
  key === 'ev' ? `${value > 0 ? '+' : ''}${value.toFixed(2)}` : String(value);

function shutterTime(seconds: number): string {
  // The fraction stands only when it comes near enough to the time: 0.3 gives 3, and 3 × 0.3 = 0.9
  // is within 0.13 of 1, so "1/3 s".
  const part = Math.round(1 / seconds);
  // 0.8 seconds are no "1/1", and 0.4 no "1/3".
  const isPart = part > 1 && Math.abs(part * seconds - 1) < 0.13;
  return isPart ? `1/${part} s` : `${roundTo(seconds, 0.1)} s`;
}

/** What is known of the photo: "Make Model · ISO 200 · 1/125 s · f/2.8 · 35 mm · 6000 × 4000". */
export function rawCaption(facts: RawFacts, w: number, h: number): string {
  const { iso_speed: iso, shutter, aperture, focal_len: length } = facts;
  // An unknown or zero fact becomes an empty string and drops out with its separator; the size
  // stays.
  return [
    [facts.camera_make || facts.make, facts.camera_model || facts.model].filter(Boolean).join(' '),
    iso ? `ISO ${Math.round(iso)}` : '',
    shutter ? shutterTime(shutter) : '',
    aperture ? `f/${aperture.toFixed(1)}` : '',
    length ? `${Math.round(length)} mm` : '',
    `${w} × ${h}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

export function drawDevelopPreview(
  canvas: HTMLCanvasElement,
  { w, h, f }: SmallRaw,
  settings: RawSettings,
  autoExposure: number,
): void {
  // Its size must fit both `f`, with three floats to a pixel, and the canvas, since `putImageData`
  // doesn't scale.
  const picture = new ImageData(w, h);
  const read = (pixel: number, colour: Float64Array) => {
    colour[0] = f[3 * pixel]!;
    colour[1] = f[3 * pixel + 1]!;
    colour[2] = f[3 * pixel + 2]!;
  };
  developPixels(read, w * h, settings, writeTo(picture.data), autoExposure);
  canvas.getContext('2d')!.putImageData(picture, 0, 0);
}

/** None when the user doesn't want the photo, "preview" when the camera's own picture will do. */
export function openDevelopDialog(
  file: File,
  { raw, small, auto }: MeasuredRaw,
  cameraPicture: (file: File) => Promise<Blob>,
): Promise<RawSettings | 'preview' | null> {
  const { w, h, meta } = raw;
  let settings: RawSettings = { ...RAW_DEFAULTS, ...IM.rawLast };
  let answer: RawSettings | 'preview' | null = null;
  const own = cameraPicture(file);
  let before: Promise<ImageBitmap> | null = null;
  let hasBefore = true;
  let isHeld = false;
  let frame = 0;

  const canvas = () => ov.querySelector<HTMLCanvasElement>('#irCv')!;
  // Several changes before the next frame lead to one drawing. While the camera's picture is held
  // nothing is drawn over it; `release` catches up.
  const draw = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      if (!isHeld) drawDevelopPreview(canvas(), small, settings, auto);
    });
  };
  const set = (change: Partial<RawSettings>) => {
    settings = { ...settings, ...change };
    update();
    draw();
  };
  // Set before the wait, `isHeld` turns away repeated keydown events and lets a release in the
  // meantime be noticed below. The bitmap is made at the first hold and kept for later ones.
  const hold = async () => {
    if (isHeld) return;
    isHeld = true;
    before ??= own.then((picture) => createImageBitmap(picture));
    const picture = await before.catch(() => null);
    if (isHeld && picture) canvas().getContext('2d')!.drawImage(picture, 0, 0, small.w, small.h);
  };
  // One let-go can bring several events, such as pointerup and then pointerleave; only the first
  // redraws.
  const release = () => {
    if (!isHeld) return;
    isHeld = false;
    draw();
  };
  const isPress = ({ key }: KeyboardEvent) => key === ' ' || key === 'Enter';

  const slider = ([
    key,
    label,
    min,
    max,
    step,
  ]: (typeof SLIDERS)[number]): TemplateResult => html`<div class="field">
    <div class="frow"><label for="ir-${key}">${label}</label><output data-rv=${key}
      .value=${live(shownValue(key, settings[key]))}></output></div>
    <input type="range" id="ir-${key}" min=${min} max=${max} step=${step} .value=${live(String(settings[key]))}
      @input=${({ target }: Event) => set({ [key]: (target as HTMLInputElement).valueAsNumber })}></div>`;

  // The canvas keeps its size through updates, and lit-html leaves unchanged attributes alone.
  // Setting the width again, even to the same number, would wipe the drawing.
  const body = () => html`<div class="rawdev">
    <figure><canvas id="irCv" width=${small.w} height=${small.h}></canvas>
      <figcaption class="muted">${rawCaption(meta, w, h)}</figcaption></figure>
    <div class="rows">${SLIDERS.map(slider)}
      <div class="btnrow fill"><button class="btn" id="irAuto" @click=${() => set(RAW_DEFAULTS)}>Auto</button>
        <button class="btn" id="irReset" @click=${() => set(PLAIN)}>Reset</button></div>
      <button class="btn" id="irBefore" ?disabled=${!hasBefore}
        title=${hasBefore ? "Hold to see the camera's own preview" : nothing}
        @pointerdown=${hold} @pointerup=${release} @pointerleave=${release} @pointercancel=${release}
        @keydown=${(event: KeyboardEvent) => isPress(event) && void hold()} @keyup=${release} @blur=${release}
        @contextmenu=${(event: Event) => event.preventDefault()}
        >${hasBefore ? 'Hold for before' : 'No camera preview'}</button></div></div>`;

  const { ov, update, closed } = openDialog({
    title: 'Develop RAW photo',
    width: 880,
    body,
    buttons: () => [
      {
        disabled: !hasBefore,
        label: "Use the camera's preview",
        cls: 'left ghost',
        onClick(close) {
          // Set before closing, since `closed` hands on whatever `answer` holds; without a choice
          // it stays null.
          answer = 'preview';
          close();
        },
      },
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Open photo',
        cls: 'primary',
        onClick(close) {
          // Exposure goes back to 0, as each photo has its own measured one; the other five
          // sliders carry over to the next dialog.
          IM.rawLast = { ...settings, ev: 0 };
          answer = settings;
          close();
        },
      },
    ],
  });
  draw();
  // Also keeps the failure from going unhandled when the button was never held.
  own.catch(() => {
    hasBefore = false;
    update();
  });
  return closed.then(() => {
    cancelAnimationFrame(frame);
    // The bitmap may still be on its way, so it is closed when it comes, and the answer doesn't
    // wait for it.
    void before?.then((picture) => picture.close()).catch(() => {});
    return answer;
  });
}
