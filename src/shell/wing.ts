/**
 * Rooms that nobody has opened yet aren't loaded. `main.ts` takes only the rows of such a wing (its views, tools, file
 * takers and links); the rest comes together at the first use of any of them.
 */
import { nothing, render } from 'lit-html';
import { VIEW_SECTIONS, type ViewKey } from './current-view';
import { byId } from './dom';
import { type Later, later } from './later';
import { type View, views } from './views';

/** What the file of a wing exports, beside what its rows call. */
export interface Wing {
  /** The wing's own load list, in order. */
  install(): void | Promise<void>;
  /** What completes the rows of its views, once it is installed. */
  readonly views: Readonly<Partial<Record<ViewKey, Omit<View, 'id' | 'order' | 'wing'>>>>;
}

/** `const music = wing(() => import('./wing'))`: whoever calls `music()` gets what that file exports, installed. */
export function wing<W extends Wing>(load: () => Promise<W>): Later<W> {
  return later(load, async (loaded) => {
    await loaded.install();
    for (const [id, content] of Object.entries(loaded.views)) {
      const row = views.find(id);
      if (!row) throw new Error(`The view "${id}" comes with a wing, but has no row.`);
      Object.assign(row, content, { wing: undefined });
      render(row.markup?.() ?? nothing, byId(VIEW_SECTIONS[row.id]));
    }
  });
}
