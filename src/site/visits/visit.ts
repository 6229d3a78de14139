/** One visit, as the site's owner gets to know of it: how long, how far, and what was done. Nobody's name, nobody's files. */

const LONGEST_GAP_MS = 30_000;
const ONCE_IN_MS = 1000;
const MOST_ACTIONS = 30;
const MOST = { query: 400, referrer: 600, label: 120, search: 60 };

export type ActionKind = 'out' | 'play' | 'search' | 'form';

/** What is sent. The names are those of the statistics. */
export interface VisitBeacon {
  i: string;
  p: string;
  q: string;
  r: string;
  e: number;
  d: number;
  s: number;
  a: readonly (readonly [ActionKind, string])[];
  w: number;
  l: string;
  x: 0 | 1;
  b: 0 | 1;
  m: 0 | 1;
  g: 0 | 1;
}

export type Surroundings = Omit<VisitBeacon, 'i' | 'e' | 'd' | 's' | 'a' | 'x'>;

/** The code of a room lets everybody write into it. */
const withoutRooms = (address: string) => address.replace(/([?&]edit=)[^&#]*/gi, '$1');

export const shortSearch = (text: string) => text.trim().toLowerCase().slice(0, MOST.search);

export class Visit {
  private readonly id: string;
  private mark: number;
  private handled = Number.NEGATIVE_INFINITY;
  private engaged = 0;
  private depth = 0;
  private hasActed = false;
  private wasVisible = false;
  private readonly actions: [ActionKind, string][] = [];
  private search = '';
  private lastSent = '';

  constructor(
    private readonly began: number,
    private isVisible: boolean,
  ) {
    const random = Array.from({ length: 8 }, () => Math.floor(36 * Math.random()).toString(36)).join('');
    this.id = random + began.toString(36).slice(-6);
    this.mark = began;
    this.wasVisible = isVisible;
  }

  private addTime(now: number): void {
    if (this.isVisible) this.engaged += Math.min(LONGEST_GAP_MS, now - this.mark);
    this.mark = now;
  }

  /** @param isMove Moving the mouse alone tells of nobody. */
  activity(now: number, isMove: boolean): void {
    if (!isMove) this.hasActed = true;
    if (now - this.handled < ONCE_IN_MS) return;
    this.handled = now;
    this.addTime(now);
  }

  reach(percent: number): void {
    this.depth = Math.max(this.depth, percent);
  }

  act(kind: ActionKind, label: string): void {
    if (this.actions.length < MOST_ACTIONS) this.actions.push([kind, label.slice(0, MOST.label)]);
  }

  /** It counts once the visitor leaves it at that. */
  typeSearch(text: string): void {
    const search = shortSearch(text);
    if (search.length > 1) this.search = search;
  }

  submitSearch(text: string): void {
    this.search = '';
    this.act('search', shortSearch(text));
  }

  show(now: number): void {
    this.isVisible = true;
    this.wasVisible = true;
    this.mark = now;
  }

  /** What there is to send when the page is hidden or left; `null` when nothing is new. */
  hide(now: number, around: Surroundings): VisitBeacon | null {
    this.addTime(now);
    this.isVisible = false;
    if (!this.wasVisible) return null;
    if (this.search) this.submitSearch(this.search);
    const { engaged, depth, actions } = this;
    const x = this.hasActed ? 1 : 0;
    const key = [Math.round(engaged / 1000), depth, actions.length, x].join();
    if (key === this.lastSent) return null;
    this.lastSent = key;
    return {
      ...around,
      q: withoutRooms(around.q).slice(0, MOST.query),
      r: withoutRooms(around.r).slice(0, MOST.referrer),
      i: this.id,
      e: Math.round(engaged),
      d: Math.round(now - this.began),
      s: depth,
      a: actions,
      x,
    };
  }
}
