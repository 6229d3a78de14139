/**
 * Edits that the store lacks as yet: the last ones before the page closes, and those that wait for a large file or for
 * room. A small setting is kept at once. It holds the project without its files, and goes when the store has all.
 */
import * as v from 'valibot';
import { readSetting, type SettingKey, writeSetting } from '../../base';
import type { Version } from './versions';

const Kept = v.nullable(
  v.object({
    /** Of the stored projects that these edits follow. */
    versions: v.array(v.nullable(v.string())),
    edits: v.looseObject({}),
  }),
);

/** One for each project: two tabs may close in the same moment. */
function settingOf(family: string, id: string): SettingKey {
  return `velmoran.last.${family}.${id}`;
}

export function keepLastMoment(family: string, id: string, versions: readonly Version[], edits: object): void {
  writeSetting(settingOf(family, id), { versions, edits });
}

/** What the store lacks of a project that it holds in this version. */
export function lastMomentOf(family: string, id: string, version: Version): object | null {
  const kept = readSetting(settingOf(family, id), Kept, null);
  return kept?.versions.includes(version) ? kept.edits : null;
}

/** Called when the store has the project in this version. A save that began earlier may lack the last edits. */
export function forgetLastMoment(family: string, id: string, version: Version): void {
  const kept = readSetting(settingOf(family, id), Kept, null);
  if (kept && !kept.versions.includes(version)) dropLastMoment(family, id);
}

export function dropLastMoment(family: string, id: string): void {
  try {
    localStorage.removeItem(settingOf(family, id));
  } catch {
    // Without settings there is none.
  }
}
