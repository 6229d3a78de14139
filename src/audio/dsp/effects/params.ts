/** Short forms for the settings of effects. */
import type { CheckParam, ParamValue, RangeParam, SelectParam } from './types';

/** A slider; `from`, `to` and `step` are in the unit. */
export function range(
  id: string,
  label: string,
  value: number,
  [min, max, step]: readonly [from: number, to: number, step: number],
  unit = '',
  more: Pick<RangeParam, 'signed' | 'fmt'> = {},
): RangeParam {
  return { id, label, type: 'range', value, min, max, step, unit, ...more };
}

/** A slider whose positive values show their plus. */
export function signed(...given: Parameters<typeof range>): RangeParam {
  return { ...range(...given), signed: true };
}

export function choice(id: string, label: string, value: string, options: SelectParam['options']): SelectParam {
  return { id, label, type: 'select', value, options };
}

export function check(id: string, label: string, value: boolean): CheckParam {
  return { id, label, type: 'check', value };
}

/** Presets as a table: the ids once, then a row of values for each name. */
export function presets(
  ids: readonly string[],
  rows: Readonly<Record<string, readonly ParamValue[]>>,
): readonly (readonly [name: string, values: Record<string, ParamValue>])[] {
  return Object.entries(rows).map(([name, values]) => [
    name,
    Object.fromEntries(ids.map((id, i) => [id, values[i]!])),
  ]);
}

/** Settings come as numbers from sliders and as text from lists. */
export function num(value: ParamValue | undefined): number {
  return Number(value);
}
