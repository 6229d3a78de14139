/** Adjustment layers of Photoshop files in terms of our sliders, and back. */
import type { AdjustmentLayer } from 'ag-psd';
import { clamp } from '../../../../shell';
import { DEFAULT_ADJ } from '../../content/photo';
import type { AdjustKey, PhotoAdjust } from '../../types';
import { rgbFromPsd } from './colours';

/**
 * Holds just the sliders that an adjustment speaks of; psdAdjustmentToAdj fills in the rest from
 * the defaults.
 */
type Values = Partial<Record<AdjustKey, number>>;

/** A warming filter, which is what Photoshop begins with. */
const USUAL_FILTER = { r: 236, g: 138, b: 0 };
const USUAL_DENSITY = 25;

/**
 * Reads a curve at three inputs and turns its steepness into contrast and its middle into
 * brightness. Fewer than two points give null, as there is no line to measure.
 */
function fromCurve(points: readonly { input: number; output: number }[] | undefined): Values | null {
  const sorted = (points ?? []).toSorted((a, b) => a.input - b.input);
  if (sorted.length < 2) return null;
  const at = (x: number) => {
    const next = sorted.findIndex(({ input }) => input >= x);
    // Covers both ends with one index: 0 takes the first point for inputs at or before it, and -1,
    // when no point is far enough right, takes the last.
    if (next <= 0) return sorted.at(next)!.output;
    const [from, to] = [sorted[next - 1]!, sorted[next]!];
    return from.output + ((x - from.input) / (to.input - from.input)) * (to.output - from.output);
  };
  // With points (64, 32) and (192, 224) the slope is 192 / 128 = 1.5, so contrast is 50; the
  // middle stays at 128, so brightness is 0.
  return { con: ((at(192) - at(64)) / 128 - 1) * 100, bri: (at(128) - 128) / 1.28 };
}

function valuesOf(adjustment: AdjustmentLayer): Values | null {
  switch (adjustment.type) {
    case 'brightness/contrast':
      return { bri: (adjustment.brightness ?? 0) / 1.5, con: (adjustment.contrast ?? 0) * 0.6 };
    case 'exposure':
      return { exp: (adjustment.exposure ?? 0) * 50 };
    case 'hue/saturation': {
      const { hue = 0, saturation = 0, lightness = 0 } = adjustment.master ?? {};
      return { hue, sat: saturation, bri: lightness * 0.6 };
    }
    case 'vibrance':
      return { vib: adjustment.vibrance ?? 0, sat: adjustment.saturation ?? 0 };
    case 'black & white':
      return { gray: 100 };
    case 'invert':
      return { inv: 100 };
    case 'photo filter': {
      const { r, b } = adjustment.color ? rgbFromPsd(adjustment.color) : USUAL_FILTER;
      // Red above blue counts as warm, anything else as cool. Without colour and density this
      // gives 25 * 1.6 = 40.
      return { temp: (r > b ? 1 : -1) * (adjustment.density ?? USUAL_DENSITY) * 1.6 };
    }
    case 'color balance': {
      const { cyanRed = 0, magentaGreen = 0, yellowBlue = 0 } = adjustment.midtones ?? {};
      return { temp: (cyanRed - yellowBlue) * 0.6, tint: magentaGreen * 0.6 };
    }
    case 'levels': {
      const [channel] = adjustment.channels ?? [];
      const { shadowInput = 0, highlightInput = 255, shadowOutput = 0, highlightOutput = 255 } = channel ?? {};
      // The divisor is at least 1, so equal or crossed inputs can't divide by zero or flip the
      // sign.
      const slope = (highlightOutput - shadowOutput) / Math.max(1, highlightInput - shadowInput);
      const lighter = (shadowOutput + highlightOutput - shadowInput - highlightInput) / 2;
      const midtone = channel?.midtoneInput ?? 1;
      // A shadow input of 51 with the rest as usual gives a slope of 255 / 204 = 1.25 and a shift
      // of -25.5: contrast 25, brightness about -20.
      return { con: (slope - 1) * 100, bri: lighter / 1.28 + (midtone - 1) * 45 };
    }
    case 'curves':
      return fromCurve(adjustment.channels?.[0]);
    default:
      return null;
  }
}

/** None for what no slider does. */
export function psdAdjustmentToAdj(adjustment: AdjustmentLayer): PhotoAdjust | null {
  const values = valuesOf(adjustment);
  if (!values) return null;
  const limited = Object.entries(values).map(([key, value]) => {
    // Hue is an angle and reaches 180 either way, the others 100. An exposure of 3 comes as 150
    // and is cut to 100; NaN becomes 0.
    const most = key === 'hue' ? 180 : 100;
    // Without "+ 0", a slider would stand at "-0".
    return [key, clamp(Math.round(value) || 0, -most, most) + 0];
  });
  return { ...DEFAULT_ADJ, ...(Object.fromEntries(limited) as Values) };
}

/** One for each kind of change, with what is added to the layer's name. */
export function adjToPsd(adj: PhotoAdjust): [suffix: string, adjustment: AdjustmentLayer][] {
  const { bri = 0, con = 0, exp = 0, hue = 0, sat = 0, vib = 0, gray = 0, inv = 0, temp = 0, tint = 0 } = adj;
  // Rounds before it limits, and turns -0 into 0. Contrast is divided by 0.6 below, so slider
  // values beyond 60 all end at 100.
  const upTo = (most: number, value: number) => clamp(Math.round(value), -most, most) + 0;
  // Temperature is split between two axes so that reading gives it back: 60 is written as cyanRed
  // 50 and yellowBlue -50, and (50 + 50) * 0.6 is 60 again.
  const all: [isOn: unknown, suffix: string, adjustment: AdjustmentLayer][] = [
    [
      bri || con,
      '',
      {
        type: 'brightness/contrast',
        brightness: upTo(150, bri * 1.5),
        contrast: upTo(100, con / 0.6),
        useLegacy: false,
      },
    ],
    [exp, ' exposure', { type: 'exposure', exposure: exp / 50, offset: 0, gamma: 1 }],
    [hue || sat, ' hue', { type: 'hue/saturation', master: { hue, saturation: sat, lightness: 0 } }],
    [vib, ' vibrance', { type: 'vibrance', vibrance: vib, saturation: 0 }],
    [gray >= 50, ' black & white', { type: 'black & white' }],
    [inv >= 50, ' invert', { type: 'invert' }],
    [
      temp || tint,
      ' colour',
      {
        type: 'color balance',
        midtones: {
          cyanRed: upTo(100, temp / 1.2),
          magentaGreen: upTo(100, tint / 0.6),
          yellowBlue: upTo(100, -temp / 1.2),
        },
        preserveLuminosity: true,
      },
    ],
  ];
  // A slider at 0 is falsy and its entry drops out, so untouched settings give an empty list.
  // Black & white and invert have no strength here: 49 is left out, 50 counts in full.
  return all.filter(([isOn]) => isOn).map(([, suffix, adjustment]) => [suffix, adjustment]);
}
