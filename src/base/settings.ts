/** Small settings that stay on this device, as JSON. Those of the community begin with "wzcm.", the chat's with "wzchat.". */
import * as v from 'valibot';

export type SettingKey = `velmoran.${string}` | `wzcm.${string}` | `wzchat.${string}`;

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

/** One that is kept as plain text, not JSON; empty when there is none, or settings are blocked. */
export function readPlainSetting(key: SettingKey): string {
  try {
    return localStorage.getItem(key) ?? '';
  } catch {
    return '';
  }
}

/** Where settings are blocked, it isn't kept. */
export function writePlainSetting(key: SettingKey, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // Then it holds for this page at most.
  }
}
