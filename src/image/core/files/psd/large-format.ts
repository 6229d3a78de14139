const MOST_SIDE = 30_000;

/** The first version of the format holds smaller pages only. */
export const needsLargeFormat = ({ w, h }: { w: number; h: number }) => Math.max(w, h) > MOST_SIDE;
