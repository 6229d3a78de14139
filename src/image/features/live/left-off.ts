/** Where the open design has left its room, as its record keeps it: work goes on from there. */
import * as v from 'valibot';
import { type DesignDocument, sharedPart } from '../../core';
import { IMC } from './collab';
import { Clashes, readShared } from './messages';
import type { Origin } from './shared-copy';

const Version = v.object({ id: v.string(), design: v.looseObject({}) });
const Left = v.object({
  ...Version.entries,
  clashes: Clashes,
  flight: v.optional(Version),
  past: v.optional(v.array(v.string())),
});

/** As the record has it, until there is a connection. */
let left: unknown = null;
export function noteLeft(origin: unknown): void {
  left = origin;
}

export function takeOrigin(doc: DesignDocument): Origin | null {
  const known = sharedPart(doc);
  const read = ({ id, design }: v.InferOutput<typeof Version>) => ({ id, design: readShared(design, known) });
  try {
    const { flight, clashes, past, ...seen } = v.parse(Left, left);
    return { ...read(seen), clashes, past, flight: flight && read(flight) };
  } catch {
    return null;
  } finally {
    left = null;
  }
}

export function originToKeep(doc: DesignDocument): unknown {
  if (!doc.room) return undefined;
  return (doc.room === IMC.code ? IMC.copy?.origin : left) ?? undefined;
}
