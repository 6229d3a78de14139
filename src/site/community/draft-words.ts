/** What people type for something that they share. It is kept until that is shared, whatever happens to the window. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../base';
import type { ShareDraft } from './drafts';

const KEPT = 'wzcm.typed';
const Words = v.object({ about: v.string(), title: v.string(), desc: v.string(), tags: v.string() });

export const LONGEST_TITLE = 60;
const GENERIC = /^(?:(?:Beat|Song) \d+ BPM|Design|Mix|Untitled|Colour look)$/;

/** A name that the program gave says nothing to others. */
const suggestedTitle = (name: string) => (GENERIC.test(name) ? '' : name.slice(0, LONGEST_TITLE));

const aboutOf = ({ kind, name }: ShareDraft) => suggestedTitle(name) || kind;

export const readWords = () => readSetting(KEPT, v.nullable(Words), null);
export const forgetWords = () => void writeSetting(KEPT, null);

export function keepWords(draft: ShareDraft): void {
  const { desc = '', tags = '', title = '' } = draft;
  writeSetting(KEPT, { about: aboutOf(draft), title, desc, tags });
}

/** The form for something begins with its name, or with what was typed when it was last there. */
export function beginForm(made: ShareDraft): ShareDraft {
  const kept = readWords();
  if (kept?.about !== aboutOf(made)) return { ...made, title: suggestedTitle(made.name) };
  const { desc, tags, title } = kept;
  return { ...made, title, desc, tags };
}
