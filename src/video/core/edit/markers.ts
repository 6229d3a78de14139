/** Markers, and the titles that make chapters of them. */
import { promptText } from '../../../shell';
import { moveMix } from '../operations';
import { edit } from '../project/undo';
import type { VideoDocument } from '../types';
import { chapterKey, VX } from '../vx';

/** Two markers closer than this are one. */
const SAME_MARKER = 0.02;

export function vMarker(): void {
  edit(() => {
    if (VX.markers.some((marker) => Math.abs(marker - VX.time) < SAME_MARKER)) return false;
    VX.markers = [...VX.markers, VX.time].sort((a, b) => a - b);
  });
}

/** The title goes with it, or the next marker at this time would have it. */
export function removeMarker(index: number): void {
  edit(() => {
    const marker = VX.markers[index];
    if (marker === undefined) return false;
    VX.markers = VX.markers.filter((_, i) => i !== index);
    delete VX.chapters[chapterKey(marker)];
  });
}

/** Asks for the title of a marker, by its place in the list. */
export async function vRenameMarker(index: number): Promise<void> {
  const marker = VX.markers[index];
  if (marker === undefined) return;
  const key = chapterKey(marker);
  const name = await promptText('Name this marker', VX.chapters[key] ?? '', {
    label: 'Name',
    id: 'mkN',
    placeholder: `Marker ${index + 1}`,
    longest: 60,
    mayBeEmpty: true,
  });
  if (name === null || !VX.markers.includes(marker)) return;
  edit(() => {
    if (name === (VX.chapters[key] ?? '')) return false;
    if (name) VX.chapters[key] = name;
    else delete VX.chapters[key];
  });
}

/**
 * Markers, their titles, the chosen range and recorded moves of the mixer stand where their moments lie once parts of the
 * timeline have gone.
 */
export function moveMarkers(after: (t: number) => number, project: VideoDocument, isReordered = false): void {
  // Titles know their marker only by its rounded time, which would end up beside it.
  const exact = new Map(project.markers.map((marker) => [chapterKey(marker), marker]));
  // Where a scene has gone, the next one's title counts.
  const titles = Object.entries(project.chapters)
    .map(([key, title]) => [exact.get(key) ?? Number(key), title] as const)
    .sort(([one], [other]) => one - other);
  project.chapters = Object.fromEntries(titles.map(([marker, title]) => [chapterKey(after(marker)), title]));
  project.markers = [...new Set(project.markers.map(after))].sort((a, b) => a - b);
  // A range that was chosen, and faders over the whole video, belong to no single clip.
  if (isReordered) return;
  if (project.inPt !== null) project.inPt = after(project.inPt);
  if (project.outPt !== null) project.outPt = after(project.outPt);
  moveMix(after, project);
}
