/** Where the open design has left its room, as its record keeps it: work goes on from there. */
import * as v from 'valibot';
import { type DesignDocument, packedDesign, sharedPart, unpackedDesign } from '../../core';
import { IMC } from './collab';
import { Clashes, readShared } from './messages';
import type { Origin, SharedVersion } from './shared-copy';

const Version = v.object({ id: v.string(), design: v.looseObject({}) });
const Left = v.object({
  ...Version.entries,
  clashes: Clashes,
  sent: v.optional(v.array(Version)),
  next: v.optional(v.string()),
  past: v.optional(v.array(v.string())),
  /** As earlier versions have kept what was on its way. */
  flight: v.optional(Version),
});

/** As the record has it, until there is a connection. */
let left: unknown = null;
export function noteLeft(origin: unknown): void {
  left = origin;
}

export function takeOrigin(doc: DesignDocument): Origin | null {
  const known = sharedPart(doc);
  const read = ({ id, design }: v.InferOutput<typeof Version>) => ({
    id,
    design: readShared(unpackedDesign(design, known), known),
  });
  try {
    const { flight, sent = flight ? [flight] : [], ...rest } = v.parse(Left, left);
    return { ...rest, ...read(rest), sent: sent.map(read) };
  } catch {
    return null;
  } finally {
    left = null;
  }
}

/** What is the same in the document isn't kept twice: a closing page has little room. */
export function originToKeep(doc: DesignDocument): unknown {
  const { copy, code } = IMC;
  if (!doc.room) return undefined;
  if (doc.room !== code || !copy) return left ?? undefined;
  const { origin } = copy;
  if (!origin) return undefined;
  const kept = sharedPart(doc, copy.shown);
  const pack = ({ id, design }: SharedVersion) => ({ id, design: packedDesign(design, kept) });
  return { ...origin, ...pack(origin), sent: origin.sent?.map(pack) };
}
