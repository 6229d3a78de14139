const NAMED = 3;

/** A few by their names, or else two and how many more. */
export function namedFiles(names: readonly string[]): string {
  const named = names.slice(0, names.length > NAMED ? NAMED - 1 : NAMED).map((name) => `“${name}”`);
  const more = names.length - named.length;
  return new Intl.ListFormat('en-GB').format(more > 0 ? [...named, `${more} more files`] : named);
}
