/** Results of several sources as one list. */
interface Found {
  readonly id: string;
}

/** Adds the first of each list, then the second of each, and so on; none twice. */
export function mixed<T extends Found>(before: readonly T[], lists: readonly (readonly T[])[]): T[] {
  const longest = Math.max(0, ...lists.map((list) => list.length));
  const places = Array.from({ length: longest }, (_, place) => place);
  const added = places.flatMap((place) => lists.flatMap((list) => list[place] ?? []));
  const all = new Map(before.map((item) => [item.id, item]));
  for (const item of added) if (!all.has(item.id)) all.set(item.id, item);
  return [...all.values()];
}
