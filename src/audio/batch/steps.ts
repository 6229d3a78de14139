/** What can be done to every file, in the order in which it is done. */
import { dbToGain } from '../../shell';
import { applyExportFades, type Channels, type EffectId, type EffectValues, FX, noteCopied } from '../dsp';

type Progress = (fraction: number) => void;
type Options = readonly (readonly [value: string, label: string])[];

export interface BatchStep {
  readonly id: string;
  readonly label: string;
  /** The choices of its one setting, and the first of them to be chosen. */
  readonly options?: Options;
  readonly value?: string;
  /** The effect behind it; the step is offered when that is there. */
  readonly effect?: EffectId;
  /** Gives nothing when there was nothing to do. */
  run(ch: Channels, sr: number, value: string, progress?: Progress): Promise<Channels | null> | Channels | null;
}

/** An effect as a step. It gets no noise sample: what the editor has learned belongs to the clip that is open there. */
function effectStep(
  effect: EffectId,
  label: string,
  value: string,
  options: Options,
  settings: (value: string) => EffectValues,
): BatchStep {
  return {
    id: effect,
    label,
    value,
    options: options.length > 0 ? options : undefined,
    effect,
    run: (ch, sr, chosen, progress) => FX[effect]?.run?.(ch, sr, settings(chosen), progress) ?? null,
  };
}

const LIGHT_TO_STRONG = (light: string, medium: string, strong: string): Options => [
  [light, 'Light'],
  [medium, 'Medium'],
  [strong, 'Strong'],
];

const seconds = (label: string, ...values: string[]): Options =>
  values.map((value) => [value, `${label}${value} s`]);

export const BATCH_STEPS: readonly BatchStep[] = [
  { id: 'trim', label: 'Trim silence at start and end', run: (ch, sr) => trimSilenceEnds(ch, sr) },
  effectStep(
    'ainr',
    'AI noise removal (speech)',
    '100',
    [
      ['60', 'Light'],
      ['85', 'Medium'],
      ['100', 'Full'],
    ],
    (str) => ({ str }),
  ),
  effectStep('nr', 'Remove background noise', '18', LIGHT_TO_STRONG('12', '18', '24'), (reduce) => ({
    reduce,
    sens: 2.5,
  })),
  effectStep(
    'declick',
    'Remove clicks',
    'medium',
    [
      ['low', 'Low'],
      ['medium', 'Medium'],
      ['high', 'High'],
    ],
    (sens) => ({ sens }),
  ),
  effectStep(
    'hum',
    'Remove hum',
    'auto',
    [
      ['auto', 'Find it'],
      ['50', '50 Hz'],
      ['60', '60 Hz'],
    ],
    (freq) => ({ freq, harm: 6 }),
  ),
  effectStep('deess', 'De-ess (soften S sounds)', '8', LIGHT_TO_STRONG('5', '8', '12'), (reduce) => ({
    freq: '5500',
    reduce,
  })),
  effectStep('gate', 'Noise gate (quiet between words)', '30', LIGHT_TO_STRONG('18', '30', '50'), (reduce) => ({
    thr: 'auto',
    reduce,
    hold: 150,
  })),
  effectStep('enhance', 'Enhance voice', 'medium', LIGHT_TO_STRONG('light', 'medium', 'strong'), (str) => ({
    str,
    target: '-16',
  })),
  effectStep(
    'vocal',
    'Remove vocals (AI)',
    'best',
    [
      ['best', 'Best'],
      ['fast', 'Fast'],
    ],
    (quality) => ({ keep: 'inst', quality }),
  ),
  {
    id: 'silence',
    label: 'Shorten long pauses',
    value: '1',
    options: seconds('Over ', '0.5', '1', '2'),
    effect: 'silence',
    async run(ch, sr, min, progress) {
      const shorter = await FX.silence?.run?.(ch, sr, { thr: -40, min, keep: 0.25 }, progress);
      // Of a recording that is quiet all through, only one sample would be left.
      return shorter?.[0] && shorter[0].length > 1 ? shorter : null;
    },
  },
  effectStep('mono', 'Convert to mono', '', [], () => ({})),
  {
    id: 'fades',
    label: 'Fade in and out',
    value: '1',
    options: seconds('', '0.5', '1', '2', '3'),
    run: (ch, sr, length) => applyExportFades(ch, sr, true, true, Number(length)),
  },
  effectStep(
    'loud',
    'Match loudness',
    '-14',
    [
      ['-14', '−14 LUFS'],
      ['-16', '−16 LUFS'],
      ['-23', '−23 LUFS'],
    ],
    (target) => ({ target, limit: true }),
  ),
  effectStep('normalize', 'Normalize peaks to −1 dB', '', [], () => ({ peak: -1, indep: false })),
];

/** The steps whose work is there. */
export function offeredSteps(): readonly BatchStep[] {
  return BATCH_STEPS.filter(({ effect }) => !effect || FX[effect]);
}

/** Runs one step; channels that it has nothing to do for come back as they are. */
export async function bxStep(
  id: string,
  setting: string,
  ch: Channels,
  sr: number,
  progress?: Progress,
): Promise<Channels> {
  const step = BATCH_STEPS.find((known) => known.id === id);
  return (await step?.run(ch, sr, setting, progress)) ?? ch;
}

const SILENCE = dbToGain(-50);
/** What stays before the first and after the last sound, in seconds. */
const REST = 0.1;

export function trimSilenceEnds(ch: Channels, sr: number): Channels {
  const length = ch[0]?.length ?? 0;
  const heard = (i: number) => ch.some((channel) => Math.abs(channel[i]!) > SILENCE);
  let first = 0;
  while (first < length && !heard(first)) first++;
  if (first === length) return ch;
  let last = length - 1;
  while (!heard(last)) last--;
  const rest = Math.round(REST * sr);
  const kept = ch.map((channel) =>
    channel.subarray(Math.max(0, first - rest), Math.min(length, last + 1 + rest)),
  );
  noteCopied(kept, ch);
  return kept;
}
