/** Writes what a control says into the selected item. */
import { clamp, showToast } from '../../../shell';
import { changePace } from '../edit/pace';
import { redrawSoon } from '../playhead';
import { type Inspected, TEXT_FONTS } from '../tables';
import { setAnimatedProp, setKf } from '../time';
import type { AnyItem, KeyframeProp, Keyframes, TextItem, TextTransform, TimelineClip } from '../types';
import { defaultEffects, defaultMask } from '../vx';
import { getPath, setPath } from './fields';
import { WORD_COLOUR } from './texts';

/**
 * Turns a control into a typed value and stores that in the selected item. `readControl` knows the
 * control, `writeValue` knows the item, and the property path links them. `writeValue` tries its
 * cases in a fixed order and stops at the first that fits: animated transform, existing keyframes,
 * values with side effects, pace, and last a plain write. Moving a case changes which paths reach
 * the later ones.
 */
export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/**
 * The mask's place is keyed as `mx` and `my`, because `x` and `y` belong to the transform.
 */
const KF_PROPS: Readonly<Record<string, KeyframeProp>> = {
  'xf.x': 'x',
  'xf.y': 'y',
  'xf.scale': 'scale',
  'xf.rot': 'rot',
  'xf.opacity': 'opacity',
  'mask.x': 'mx',
  'mask.y': 'my',
};

/** Lists whose choices are numbers. */
const NUMERIC: readonly string[] = ['speed', 'fadeIn', 'fadeOut'];

/**
 * Matches whole paths only: `speed`, `rev`, and `ramp.a` to `ramp.c`.
 */
const PACE = /^(speed|rev|ramp\.[abc])$/;

/** Records that items may lack until one of their values is changed. */
const WHOLE: Readonly<Record<string, () => object>> = {
  mask: defaultMask,
  efx: defaultEffects,
  // A function, so that each item gets a record of its own.
  eq: () => ({ lo: 0, mid: 0, hi: 0 }),
};

/** None while a number isn't one; else within the control's limits. */
export function readControl(control: Control): unknown {
  const path = control.dataset['p'] ?? '';
  if (control instanceof HTMLInputElement) {
    if (control.type === 'checkbox') return control.checked;
    if (control.type === 'number' || control.type === 'range') {
      // `Number('')` is 0, so without this test a field emptied for retyping would count as 0.
      const value = control.value.trim() === '' ? Number.NaN : Number(control.value);
      if (!Number.isFinite(value)) return undefined;
      // A limit that isn't set reads as an empty text, which must mean no limit rather than 0.
      // With a maximum of 2.5, an entry of 9 becomes 2.5.
      const limit = (text: string, none: number) => (text === '' ? none : Number(text));
      return clamp(value, limit(control.min, -Infinity), limit(control.max, Infinity));
    }
  }
  if (NUMERIC.includes(path)) return Number(control.value);
  return path === 'fx.lut' ? control.value || null : control.value;
}

async function useFont(text: TextItem, id: string): Promise<void> {
  text.font = id;
  const font = TEXT_FONTS.find(id);
  // The weight goes with the font; one left from the font before would be wrong for the new one.
  if (font?.weight === undefined) delete text.weight;
  else text.weight = font.weight;
  try {
    // The item has its new font already; the redraw waits until it is loaded. If loading fails,
    // the choice stays and only a warning shows.
    await font?.load?.();
    redrawSoon();
  } catch {
    showToast(`The font “${font?.label}” couldn't be loaded.`, 'warn');
  }
}

/** Values that bring something else with them. */
const SPECIAL: Readonly<Record<string, (item: AnyItem, value: never) => void>> = {
  text(item, value: string) {
    const text = item as TextItem;
    // The times belong to the words as they were spoken.
    if (text.text !== value) delete text.words;
    text.text = value;
  },
  font: (item, value: string) => void useFont(item as TextItem, value),
  kwOn(item, value: boolean) {
    (item as TextItem).kwc = value ? WORD_COLOUR : null;
  },
};

export function writeValue({ item, local }: Inspected, path: string, value: unknown): void {
  if (!item) return;
  const [first = '', second] = path.split('.');
  const prop = KF_PROPS[path];
  if (prop && first === 'xf') {
    setAnimatedProp(item as TimelineClip, prop as keyof TextTransform, value as number, local);
    return;
  }
  // Reached by mask paths only, as `xf` has returned above. Without keyframes for this property
  // the value is written plainly further down.
  if (prop && (item as { kf?: Keyframes }).kf?.[prop]?.length) {
    setKf(item as TimelineClip, prop, local, value as number);
    return;
  }
  const special = SPECIAL[path];
  if (special) {
    special(item, value as never);
    return;
  }
  if (PACE.test(path)) {
    // The write is passed as a function, so that `changePace` can work around it.
    changePace(item as TimelineClip, () => setPath(item, path, value));
    return;
  }
  const whole = WHOLE[first];
  // Completes the record first, with existing values winning over the defaults. Setting `eq.mid`
  // to 2 on an item without `eq` gives `{ lo: 0, mid: 2, hi: 0 }`.
  if (whole && second) setPath(item, first, { ...whole(), ...(getPath(item, first) as object | undefined) });
  setPath(item, path, value);
  // Once a single value is changed, the item no longer has a named look. The LUT and its strength
  // don't count as such a change.
  if (first === 'fx' && second !== 'lut' && second !== 'lutMix') setPath(item, 'fx.look', 'custom');
}
