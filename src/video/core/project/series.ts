/**
 * Long rows of numbers, such as one for each frame of a clip, lie beside the items, which name them by id: so undo steps
 * stay small, however long a film is. No row is ever changed. Whoever measures anew keeps a new one.
 */
import { type Row, table } from '../../../shell';
import type { Series, SeriesId, VideoDocument } from '../types';
import { VX } from '../vx';

const IDS = /s-[0-9a-f]{32}/g;

/** The rows that a text names: a snapshot, or anything else as JSON. */
export function seriesIn(text: string): ReadonlySet<SeriesId> {
  return new Set(text.match(IDS) as SeriesId[] | null);
}

/** The text with other names for these rows. */
export function renameSeries(text: string, ids: ReadonlyMap<string, SeriesId>): string {
  return text.replace(IDS, (id) => ids.get(id) ?? id);
}

export function newSeriesId(): SeriesId {
  return `s-${crypto.randomUUID().replaceAll('-', '')}`;
}

/** Puts a row beside the open project. It stays as long as an item or an undo step names it. */
export function keepSeries(values: Float32Array): SeriesId {
  const id = newSeriesId();
  VX.series = new Map([...VX.series, [id, values]]);
  return id;
}

/** The numbers themselves; none when the row got lost. */
export function valuesOf(series: Series, project: VideoDocument = VX): ArrayLike<number> {
  return typeof series === 'string' ? (project.series.get(series) ?? []) : series;
}

/** Copies of items that outlive an edit or a change of project, a clipboard say: what they name must stay. */
export interface SeriesHolder extends Row {
  held(): unknown;
}

export const seriesHolders = table<SeriesHolder>('seriesHolders');

/** Lets go of the rows that neither these texts nor any holder name. */
export function keepOnlySeries(among: Iterable<SeriesId>, named: (id: SeriesId) => boolean): void {
  const unnamed = [...among].filter((id) => VX.series.has(id) && !named(id));
  if (unnamed.length === 0) return;
  const held = seriesIn(JSON.stringify(seriesHolders.rows().map((holder) => holder.held())));
  const gone = new Set(unnamed.filter((id) => !held.has(id)));
  // A new map: what is being drawn or written just now has the old one.
  if (gone.size > 0) VX.series = new Map([...VX.series].filter(([id]) => !gone.has(id)));
}
