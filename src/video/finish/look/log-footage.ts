/** Cameras' flat "log" recordings brought to normal colour, by a table that is computed when it is needed. */
import type { TemplateResult } from 'lit-html';
import { clamp, luma, selectRow, showToast } from '../../../shell';
import { type CubeLut, editClip, type Inspected, lutOf, type TimelineClip, VX } from '../../core';

/** From a recorded value, 0 to 1, to light. */
type ToLight = (e: number) => number;

/** Each camera maker's published curve, turned round. */
export const LOG_CURVES: Readonly<Record<string, readonly [label: string, toLight: ToLight]>> = {
  slog3: [
    'Sony S-Log3',
    (e) =>
      e >= 171.2102946929 / 1023
        ? 10 ** ((1023 * e - 420) / 261.5) * 0.19 - 0.01
        : ((1023 * e - 95) * 0.01125) / (171.2102946929 - 95),
  ],
  vlog: [
    'Panasonic V-Log',
    (e) => (e < 0.181 ? (e - 0.125) / 5.6 : 10 ** ((e - 0.598206) / 0.241514) - 0.00873),
  ],
  logc3: [
    'ARRI LogC3',
    (e) =>
      e > 5.367655 * 0.010591 + 0.092809
        ? (10 ** ((e - 0.385537) / 0.24719) - 0.052272) / 5.555556
        : (e - 0.092809) / 5.367655,
  ],
  clog3: [
    'Canon C-Log3',
    (e) => {
      // Black is recorded at about 0.125, so lower values give light below zero: 0 comes to about
      // -0.082. bakeLogLut raises such results to 0.
      if (e < 0.097465473) return -(10 ** ((0.12783901 - e) / 0.36726845) - 1) / 14.98325;
      if (e <= 0.15277891) return (e - 0.12512219) / 1.9754798;
      return (10 ** ((e - 0.12240537) / 0.36726845) - 1) / 14.98325;
    },
  ],
  flog: [
    'Fujifilm F-Log',
    (e) =>
      e >= 0.100537775223865
        ? (10 ** ((e - 0.790453) / 0.344676) - 0.009468) / 0.555556
        : (e - 0.092864) / 8.735631,
  ],
  nlog: [
    'Nikon N-Log',
    (e) => (e < 452 / 1023 ? ((1023 * e) / 650) ** 3 - 0.0075 : Math.exp((1023 * e - 619) / 150)),
  ],
  alog: [
    'Apple Log (iPhone)',
    (e) => {
      // The lower part takes a square root, which would be NaN for a value below 0; such values
      // get the light of 0 instead.
      if (e >= 0.2086) return 2 ** ((e - 0.69336945) / 0.08550479) - 0.00964052;
      return e >= 0 ? Math.sqrt(e / 47.28711236) - 0.05641088 : -0.05641088;
    },
  ],
  dlog: [
    'DJI D-Log M (close match)',
    (e) => (e < 0.14 ? (e - 0.0929) / 6.025 : (10 ** (3.89616 * e - 2.27752) - 0.0108) / 0.9892),
  ],
};

/**
 * Marks the tables made here, in VX.luts as well as in a clip's fx.lut, so that they can be told
 * from any other table the clip may use.
 */
const PREFIX = 'log:';
/**
 * Steps along each side of the cube: 33 places lie 1/32 apart, and 33 cubed times three colours
 * makes 107,811 values.
 */
const EDGE = 33;
/** Log footage looks pale even in its right place. */
const MORE_COLOUR = 1.18;

/** Highlights roll off as on film; then the curve that screens expect. */
function shown(light: number): number {
  // Light below zero counts as black, which also keeps the power below from giving NaN. Light 1
  // becomes 0.85, then about 0.77 on the film curve and 0.89 on the screen, so brighter light
  // still has room.
  const x = Math.max(light, 0) * 0.85;
  const film = Math.max(0, (x * (2.51 * x + 0.03)) / (x * (2.43 * x + 0.59) + 0.14));
  const coded = film < 0.0031308 ? 12.92 * film : 1.055 * film ** (1 / 2.4) - 0.055;
  return clamp(coded, 0, 1);
}

/**
 * The key must be one of LOG_CURVES; another one throws.
 */
export function bakeLogLut(key: string): Omit<CubeLut, 'name'> {
  const toLight = LOG_CURVES[key]![1];
  // All three colours share one curve, so it is worked out 33 times and not for each place in the
  // cube.
  const lights = Array.from({ length: EDGE }, (_, i) => Math.max(0, toLight(i / (EDGE - 1))));
  const values = new Float32Array(EDGE ** 3 * 3);
  let at = 0;
  // Red runs fastest and blue slowest, and lutOf gets the values in this order: red 1, green 2,
  // blue 0 starts at 3 * (1 + 2 * 33) = 201.
  for (const b of lights) {
    for (const g of lights) {
      for (const r of lights) {
        const grey = luma(r, g, b);
        // Colour is strengthened in light, before the film curve: with grey 0.4, a light of 0.5
        // becomes 0.518.
        for (const light of [r, g, b]) values[at++] = shown(grey + (light - grey) * MORE_COLOUR);
      }
    }
  }
  return lutOf(values, EDGE);
}

function setLogLut(key: string): void {
  const label = LOG_CURVES[key]?.[0];
  const done = editClip(({ fx }) => {
    if (label) {
      // Computed at the first choice of a camera and then kept for every clip that uses it.
      VX.luts[PREFIX + key] ??= { name: `${label} to Rec.709`, ...bakeLogLut(key) };
      Object.assign(fx, { lut: PREFIX + key, lutMix: 1 });
    } else if (fx.lut?.startsWith(PREFIX)) {
      // 'Normal' has an empty key and so no label. It takes away only a table made here; any other
      // stays on the clip.
      fx.lut = null;
    }
  });
  if (done && label) {
    showToast(`${label} footage now shows normal colour (Rec.709). Grade on top as usual.`);
  }
}

export function footageField({ item }: Inspected): TemplateResult {
  const { lut } = (item as TimelineClip).fx;
  // 'log:vlog' selects 'vlog'; a clip with another table, or none, shows as Normal.
  const chosen = lut?.startsWith(PREFIX) ? lut.slice(PREFIX.length) : '';
  const cameras = Object.entries(LOG_CURVES).map(([key, [label]]) => [key, label] as const);
  return selectRow('vLogSel', 'Camera footage', [['', 'Normal (Rec.709)'], ...cameras], chosen, setLogLut);
}
