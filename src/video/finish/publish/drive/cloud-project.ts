/** A project as it lies in Drive: one JSON file, and its media beside it. */

import * as v from 'valibot';
import { bytesToBase64 } from '../../../../audio/dsp';
import { sha256Text } from '../../../../shell';
import {
  describeProject,
  mediaId,
  type ProjectIndexEntry,
  readProject,
  type SavedMedia,
  type SavedVideoProject,
  type SeriesId,
} from '../../../core';

const FORMAT = 'velmoran-cloud';

const CloudMedia = v.object({
  id: mediaId,
  name: v.optional(v.string(), ''),
  fname: v.optional(v.string(), ''),
  type: v.optional(v.string(), ''),
  driveId: v.string(),
});
export type CloudMedia = v.InferOutput<typeof CloudMedia>;

export const CloudProject = v.looseObject({
  format: v.literal(FORMAT),
  version: v.literal(1),
  /** Ids of projects begin with this letter; others would be keys of something else. */
  pid: v.pipe(v.string(), v.regex(/^p[a-z0-9]{1,40}$/)),
  name: v.fallback(v.string(), ''),
  media: v.array(CloudMedia),
  /** Long rows of numbers, as 32-bit floats in base64. */
  series: v.optional(v.record(v.string(), v.string()), {}),
  updated: v.fallback(v.number(), 0),
  thumb: v.fallback(v.nullable(v.pipe(v.string(), v.startsWith('data:image/'))), null),
  dur: v.fallback(v.number(), 0),
});
export type CloudProject = v.InferOutput<typeof CloudProject>;

export const fileOf = ({ file, name }: SavedMedia): File =>
  file instanceof File ? file : new File([file], name || 'media', { type: file.type, lastModified: 0 });

function encodeSeries(series: SavedVideoProject['series'] = {}) {
  const rows = Object.entries(series).map(([id, values]) => {
    return [id, bytesToBase64(new Uint8Array(values.buffer, values.byteOffset, values.byteLength))];
  });
  return Object.fromEntries(rows) as Record<SeriesId, string>;
}

const decoded = (text: string) => new Blob([Uint8Array.from(atob(text), (char) => char.charCodeAt(0))]);

/** `places` has Drive's ids in the order of the project's media. */
export function toCloud(
  record: SavedVideoProject,
  { id: pid, updated, thumb, dur, aspect }: ProjectIndexEntry,
  places: readonly string[],
): Blob {
  const media = record.media.map((saved, i): CloudMedia => {
    const file = fileOf(saved);
    return { id: saved.id, name: saved.name, fname: file.name, type: file.type, driveId: places[i]! };
  });
  const project = {
    format: FORMAT,
    version: 1,
    pid,
    ...describeProject(record),
    series: encodeSeries(record.series),
    media,
    updated,
    thumb: thumb ?? null,
    dur: dur ?? 0,
    aspect,
  };
  return new Blob([JSON.stringify(project)], { type: 'application/json' });
}

/** The project with the files that `fetchMedia` gets for it. */
export function fromCloud(
  project: CloudProject,
  fetchMedia: (media: CloudMedia, index: number) => Promise<File>,
): Promise<SavedVideoProject> {
  const rows = Object.entries(project.series).map(([id, text]) => [id, decoded(text)] as const);
  return readProject(project, rows, async () => {
    const saved: SavedMedia[] = [];
    for (const [i, media] of project.media.entries()) {
      const { id, name, fname } = media;
      saved.push({
        id: id as SavedMedia['id'],
        file: await fetchMedia(media, i),
        name: name || fname || 'media',
      });
    }
    return saved;
  });
}

/** The same for equal work: what the user would miss of a project. */
export async function signOf(record: SavedVideoProject): Promise<string> {
  const media = record.media.map(({ id, name, file }) => [id, name, file.size]);
  // The next free id depends on what else was open.
  return sha256Text(JSON.stringify([{ ...describeProject(record), nextId: 0 }, media]));
}
