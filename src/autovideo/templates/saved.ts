/** The user's own templates. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../shell';
import { readTemplate } from './read-template';
import type { VideoTemplate } from './record';

const SETTING = 'velmoran.templates';

/**
 * As they are stored: another tab may have changed them, and another version of the program may read what this one can't.
 * So each change begins with this list, and concerns a single record.
 */
const stored = () => readSetting(SETTING, v.array(v.unknown()), []);

/** The newest first. What can't be read is left out, but stays stored. */
export function tplSavedList(): VideoTemplate[] {
  return stored().flatMap((raw) => readTemplate(raw) ?? []);
}

/** `false` when the browser has no room for it. */
export const keepTemplate = (template: VideoTemplate) => writeSetting(SETTING, [template, ...stored()]);

/** Answers what brings it back to its place. */
export function forgetTemplate(template: VideoTemplate): () => void {
  const records = stored();
  const place = records.findIndex((raw) => (raw as VideoTemplate | null)?.id === template.id);
  if (place < 0) return () => {};
  writeSetting(SETTING, records.toSpliced(place, 1));
  return () => void writeSetting(SETTING, stored().toSpliced(place, 0, records[place]));
}

export const newTemplateId = () => `t${Date.now().toString(36)}`;
