/**
 * Rooms that nobody has opened yet aren't loaded. `main.ts` takes only the rows of such a wing (its views, tools, file
 * takers and links); the rest comes together at the first use of any of them.
 */
import { nothing, render } from 'lit-html';
import { byId } from '../base';
import { askForAi } from './ai/offered';
import { VIEW_SECTIONS, type ViewKey } from './current-view';
import { type Later, later } from './later';
import { type Row, table } from './table';
import { type View, views } from './views';

/** What the file of a wing exports, beside what its rows call. */
export interface Wing {
  /** The wing's own load list, in order. */
  install(): void | Promise<void>;
  /** What completes the rows of its views, once it is installed. */
  readonly views: Readonly<Partial<Record<ViewKey, Omit<View, 'id' | 'order' | 'wing'>>>>;
}

/** What a room brings to an editor that is a wing of another room. */
export interface WingPart extends Row {
  /** The editor's view. */
  readonly wing: ViewKey;
  load(): Promise<{ install(): void | Promise<void> }>;
}

/**
 * Parts are loaded together with their wing, and installed after it, before its first view is entered: so the rows that
 * they add are there when the editor reads its first project.
 */
export const wingParts = table<WingPart>('wingParts');

/** `const music = wing(() => import('./wing'))`: whoever calls `music()` gets what that file exports, installed. */
export function wing<W extends Wing>(load: () => Promise<W>): Later<W> {
  let parts: readonly Awaited<ReturnType<WingPart['load']>>[] = [];
  const withParts = async () => {
    const brought = wingParts.rows().filter((part) => views.find(part.wing)?.wing === own);
    const [loaded, , ...others] = await Promise.all([
      load(),
      askForAi(),
      ...brought.map((part) => part.load()),
    ]);
    parts = others;
    return loaded;
  };
  const own: Later<W> = later(withParts, async (loaded) => {
    await loaded.install();
    for (const part of parts) await part.install();
    for (const [id, content] of Object.entries(loaded.views)) {
      const row = views.find(id);
      if (!row) throw new Error(`The view "${id}" comes with a wing, but has no row.`);
      Object.assign(row, content, { wing: undefined });
      render(row.markup?.() ?? nothing, byId(VIEW_SECTIONS[row.id]));
    }
  });
  return own;
}

/**
 * Loads an editor without showing it, so that what it offers can be called. An editor that needs another one gets it
 * `quietly`: when that can't be had, it says so in its own place.
 */
export async function loadView(view: ViewKey, { quietly = false } = {}): Promise<void> {
  const editor = views.find(view)?.wing;
  await (quietly ? editor?.quietly() : editor?.());
}
