/** Which files of this browser lie where in a Drive. Each account has a list of its own. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../../shell';
import { GD } from './connection';

const KEY = 'velmoran.gd.media';

const ProjectLink = v.object({
  /** Of the project file in Drive. */
  id: v.string(),
  /** What that was when both sides were last the same. */
  rev: v.string(),
  /** The same of the project in this browser. */
  sign: v.string(),
  /** Drive's ids of its media, with commas between. */
  media: v.string(),
  /** When that was, in milliseconds since 1970. */
  synced: v.number(),
});
export type ProjectLink = v.InferOutput<typeof ProjectLink>;

const Links = v.object({
  /** Drive's ids by the files' keys. */
  media: v.optional(v.record(v.string(), v.string()), {}),
  /** By the ids that the projects have here. */
  projects: v.optional(v.record(v.string(), ProjectLink), {}),
});
type Links = v.InferOutput<typeof Links>;

const NONE: Links = { media: {}, projects: {} };
/** By account. Older versions kept the ids of all media right here. */
const All = v.record(v.string(), v.union([v.string(), v.fallback(Links, NONE)]));

export function driveLinks(): Links {
  const all = readSetting(KEY, All, {});
  const own = all[GD.email];
  const { media, projects } = typeof own === 'object' ? own : NONE;
  const older = Object.entries(all).filter((entry): entry is [string, string] => typeof entry[1] === 'string');
  return { media: { ...Object.fromEntries(older), ...media }, projects };
}

function change(make: (links: Links) => Links): void {
  writeSetting(KEY, { ...readSetting(KEY, All, {}), [GD.email]: make(driveLinks()) });
}

export function linkMedia(key: string, id: string): void {
  change((links) => ({ ...links, media: { ...links.media, [key]: id } }));
}

export function linkProject(pid: string, link: ProjectLink): void {
  change((links) => ({ ...links, projects: { ...links.projects, [pid]: link } }));
}

export function unlinkProject(pid: string): void {
  change(({ media, projects: { [pid]: _, ...projects } }) => ({ media, projects }));
}

/** "beach.mp4|1048576|1767225600000" */
export function mediaKey({ name, size, lastModified }: File): string {
  return `${name}|${size}|${lastModified || 0}`;
}

const LONGEST_NOTE = 110;

/** The key as Drive notes it with the file: a note takes so many bytes, and most alphabets have two or three a letter. */
export function noteOf(key: string): string {
  const bytes = new TextEncoder().encode(key).subarray(0, LONGEST_NOTE);
  // What is left of a letter that was cut in two is dropped.
  return new TextDecoder().decode(bytes, { stream: true });
}
