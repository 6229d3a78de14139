/** What an effect is: a record that the rack, the effect dialog, batch processing and the tools all read. */
import type { Channels, SampleRange } from '../types';

export type ParamValue = number | string | boolean;

/** Settings by parameter id. `preview` is set while the dialog lets the user listen. */
export type EffectValues = Readonly<Record<string, ParamValue | undefined>>;

interface ParamBase {
  id: string;
  label: string;
  /** Whether the control shows with these settings; always when absent. */
  shown?(values: EffectValues): boolean;
}

export interface RangeParam extends ParamBase {
  type: 'range';
  value: number;
  min: number;
  max: number;
  step: number;
  unit?: string;
  /** The read-out of a positive value starts with a plus. */
  signed?: boolean;
  /** Writes the read-out in place of number and unit. */
  fmt?(value: number): string;
}

export interface SelectParam extends ParamBase {
  type: 'select';
  value: string;
  options: readonly (readonly [value: string, label: string])[];
}

export interface CheckParam extends ParamBase {
  type: 'check';
  value: boolean;
}

export type EffectParam = RangeParam | SelectParam | CheckParam;

export const FX_GROUPS = [
  'Clean up',
  'Volume',
  'Tone',
  'Space',
  'Time & pitch',
  'Music',
  'Creative',
  'Other',
] as const;

export type EffectGroup = (typeof FX_GROUPS)[number];

/** What belongs to one run alone, so that two runs at a time never share it. */
export interface EffectJob {
  /** Aborted when nobody waits for the result any more. */
  signal?: AbortSignal;
  /** The spectrum of a stretch of noise that the user has shown, for effects that take one. */
  noise?: Float32Array;
  /** What the sound is called, for effects that make further ones of it. */
  name?: string;
  /** What has to be written under a work with it, and with those. */
  credits?: readonly string[];
  /** Set by the run: says what it did, or why it changed nothing. */
  msg?: string;
  /** Set by a run that cuts sound out: what is left of it, end to end in the result. */
  kept?: readonly SampleRange[];
}

/**
 * Gives new channels, or nothing when there was nothing to change. The channels given are never changed: they may
 * be the clip's own. The result may be longer or shorter and have another number of channels.
 */
export type EffectRun = (
  channels: Channels,
  sampleRate: number,
  values: EffectValues,
  progress?: (fraction: number) => void,
  job?: EffectJob,
) => Channels | null | Promise<Channels | null>;

export interface EffectDef {
  label: string;
  desc: string;
  group: EffectGroup;
  /** Takes long: shows how far it is, and the preview waits longer after a change. */
  heavy?: boolean;
  /** Has no dialog: applied at once. */
  direct?: boolean;
  /** Always works on the whole clip. */
  whole?: boolean;
  /** Its dialog lets the user show a stretch of noise. */
  learnsNoise?: boolean;
  params?: readonly EffectParam[];
  /** A preset need not name every parameter. */
  presets?: readonly (readonly [name: string, values: Readonly<Record<string, ParamValue>>])[];
  /** A line about the sound that the effect is going to work on. */
  info?(channels: Channels, sampleRate: number, signal?: AbortSignal): Promise<string>;
  run?: EffectRun;
  /** Shows the effect's own window in place of the effect dialog. */
  open?(): void;
}
