/** What a search has found so far. */
import type { SearchManner, StockItem } from '../stock';
import type { Finder } from './finder';

/** Another one for each question: what comes too late belongs to the one before. */
export class Results {
  found: readonly StockItem[] = [];
  isRunning = false;
  /** Why it takes long. */
  delay = '';
  /** Why there is nothing, or no more. */
  failure: unknown;
  private readonly ending = new AbortController();
  private readonly finder: Finder;

  constructor(
    search: (manner: SearchManner) => Finder,
    private readonly changed: () => void,
  ) {
    this.finder = search({
      signal: this.ending.signal,
      onWait: (text) => this.set({ delay: text }),
    });
  }

  get hasMore(): boolean {
    return this.finder.more;
  }

  /** How many there are in all, where that is known. */
  get matches(): number {
    return this.finder.matches ?? 0;
  }

  /** The next ones. After a failure it tries again. */
  readonly more = async (): Promise<void> => {
    if (this.isRunning) return;
    this.set({ isRunning: true, delay: '', failure: undefined });
    try {
      const items = await this.finder.next();
      const known = new Set(this.found.map(({ id }) => id));
      this.found = [...this.found, ...items.filter(({ id }) => !known.has(id) && known.add(id))];
    } catch (error) {
      this.failure = error;
    }
    this.set({ isRunning: false });
  };

  end(): void {
    this.ending.abort();
  }

  private set(change: Partial<Pick<Results, 'isRunning' | 'delay' | 'failure'>>): void {
    Object.assign(this, change);
    if (!this.ending.signal.aborted) this.changed();
  }
}
