/** Small settings that stay on this device, as JSON. Those of the community begin with "wzcm.". */
import * as v from 'valibot';

export type SettingKey = `velmoran.${string}` | `wzcm.${string}`;

/** What is stored, read through its schema; the default when it is missing, unreadable or of another shape. */
export function readSetting<S extends v.GenericSchema>(
  key: SettingKey,
  schema: S,
  fallback: v.InferOutput<S>,
): v.InferOutput<S> {
  try {
    const text = localStorage.getItem(key);
    if (text === null) return fallback;
    const read = v.safeParse(schema, JSON.parse(text));
    return read.success ? read.output : fallback;
  } catch {
    return fallback;
  }
}

/** Tells whether it could be kept: settings may be blocked or full. */
export function writeSetting(key: SettingKey, value: unknown): boolean {
  try {
    localStorage.setItem(key, JSON.stringify(value));
    return true;
  } catch {
    return false;
  }
}
