/** The user's own templates. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../shell';
import { readTemplate } from './read-template';
import type { VideoTemplate } from './record';

const SETTING = 'velmoran.templates';

/** The newest first. What can't be read any more is left out. */
export function tplSavedList(): VideoTemplate[] {
  return readSetting(SETTING, v.array(v.unknown()), []).flatMap((raw) => readTemplate(raw) ?? []);
}

/** `false` when the browser has no room for them. */
export function tplSavedStore(list: readonly VideoTemplate[]): boolean {
  return writeSetting(SETTING, list);
}

export const newTemplateId = () => `t${Date.now().toString(36)}`;
