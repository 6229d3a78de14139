/** One section's search for icons: a later one overtakes an earlier one. */
import { type IconId, searchIcons } from '../../../library';
import { renderLeftPanel } from '../../core';

export class IconSearch {
  /** None before the first search, and after one that failed. */
  found: readonly IconId[] | null = null;
  /** The last search did. */
  hasFailed = false;
  private running: AbortController | null = null;

  get isBusy(): boolean {
    return this.running !== null;
  }

  /** Without words it only forgets what was found. False when it failed. */
  async run(words: string, sets: string, limit: number): Promise<boolean> {
    this.running?.abort();
    this.found = null;
    this.hasFailed = false;
    const mine = words ? new AbortController() : null;
    this.running = mine;
    renderLeftPanel();
    if (!mine) return true;
    const found = await searchIcons(words, sets, limit, mine.signal).catch(() => null);
    if (this.running !== mine) return true;
    this.running = null;
    this.found = found;
    this.hasFailed = found === null;
    renderLeftPanel();
    return !this.hasFailed;
  }
}
