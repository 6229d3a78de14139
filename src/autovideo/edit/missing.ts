/** What had to be left out of a video. The rest of it is done all the same. */

export interface Missing {
  /** "captions", as it follows "without". */
  what: string;
  /** No whole sentence. */
  why: string;
}

const lists = new Intl.ListFormat('en');

/** "without captions and B-roll (no speech was found)"; what has the same reason stands together. */
export function withoutText(missing: readonly Missing[]): string {
  const reasons = [...new Set(missing.map(({ why }) => why))];
  const parts = reasons.map((reason) => {
    // Many videos may lack the same.
    const things = new Set(missing.filter(({ why }) => why === reason).map(({ what }) => what));
    return `without ${lists.format(things)} (${reason})`;
  });
  return lists.format(parts);
}
