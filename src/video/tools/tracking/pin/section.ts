/** "Corner pin" among the settings of an overlay. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { byId, icon, later } from '../../../../shell';
import { editClip, type Inspected, type OverlayClip, sliderField, valuesOf } from '../../../core';
import { type CornerPin, defaultPin, defaultPinCorners, pinCornersAt, ROW } from './corners';

/**
 * A dynamic import, so that the panel can be shown without the tracking code.
 */
const follow = later(() => import('./follow-corners'));

function cornersNow(clip: OverlayClip, { media }: Inspected) {
  // The default corners depend on the frame they are laid out in, so its size is read from the
  // preview canvas when they are needed.
  const { width, height } = byId<HTMLCanvasElement>('vPrev');
  return defaultPinCorners(clip, media, width, height);
}

/** Changes the pin of the selected overlay, as one step. */
function editPin(change: (pin: CornerPin, clip: OverlayClip) => CornerPin): void {
  // Defaults lie under the clip's own values, so `change` gets a full pin even where the overlay
  // has none yet. What it returns replaces the whole pin: a field it leaves out is gone.
  editClip((item) => {
    const clip = item as OverlayClip;
    clip.pin = change({ ...defaultPin(), ...clip.pin }, clip);
  });
}

export function pinSection(shown: Inspected): TemplateResult {
  const clip = shown.item as OverlayClip;
  const pin = { ...defaultPin(), ...clip.pin };
  // The track is one flat list with `ROW` values for each frame: a time, then x and y of the four
  // corners.
  const moments = pin.trk ? valuesOf(pin.trk).length / ROW : 0;
  const turnOn = (event: Event) => {
    const { checked: on } = event.target as HTMLInputElement;
    // Corners from an earlier use come back when the pin is switched on again; only a pin without
    // `p` gets fresh ones.
    editPin((old, now) => ({ ...old, on, p: old.p ?? cornersNow(now, shown) }));
  };
  // Leaves out `trk`, `from` and `off` and fixes the corners where they lie at the shown moment,
  // so the picture doesn't jump. Without corners for that moment the old `p` stays.
  const untrack = () =>
    editPin(({ on, feather, p }, now) => ({ on, feather, p: pinCornersAt(now, shown.local) ?? p }));
  const reset = () => editPin(({ on, feather }, now) => ({ on, feather, p: cornersNow(now, shown) }));
  return html`<p class="hint">Put this clip onto a screen, a sign or a wall in perspective. Drag the four corners on the picture.</p>
    <label class="check"><input type="checkbox" id="vPinOn" .checked=${pin.on} @change=${turnOn}>Corner pin</label>
    ${
      pin.on
        ? html`${sliderField('pin.feather', 'Soft edge', 0, 0.1, 0.002, pin.feather, `${(100 * pin.feather).toFixed(1)}%`)}
      <div class="btnrow">
        <button class="btn" id="vPinTrack" @click=${async () => (await follow()).trackPinCorners(clip)}>${icon('target')}Follow the movement</button>
        ${moments > 0 ? html`<button class="btn" id="vPinUntrack" @click=${untrack}>Stop following</button>` : nothing}
        <button class="btn" id="vPinReset" @click=${reset}>Reset corners</button>
      </div>
      <p class="hint">The corners decide where it lies: position, size, crop, effects and mask wait until you switch this off.</p>
      ${
        moments > 0
          ? html`<p class="hint">Tracked through ${moments} frames. Dragging a corner adjusts the whole track.</p>`
          : nothing
      }`
        : nothing
    }`;
}
