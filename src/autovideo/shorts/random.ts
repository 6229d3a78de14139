/** One of a list, each as likely as the others. */
export const pickRandom = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)]!;

/** Another title than the last time. */
export const another = (titles: readonly string[], recent: readonly string[]): string =>
  pickRandom(titles.filter((title) => title !== recent.at(-1)));

export function shuffled<T>(list: readonly T[]): T[] {
  const mixed = [...list];
  for (let i = mixed.length - 1; i > 0; i--) {
    const j = Math.floor(Math.random() * (i + 1));
    [mixed[i], mixed[j]] = [mixed[j]!, mixed[i]!];
  }
  return mixed;
}
