/** What rooms show in the editor's work area in place of its own parts: a mixer, a source monitor, a page for colour. */
import type { TemplateResult } from 'lit-html';
import { type Row, type SearchedPage, table } from '../../../shell';

/**
 * The editor's parts, by the names that they have in its grid: the bar for adding things, the files, the properties, the
 * timeline. "beside" is free: a column left of the picture, which is there when something stands in it.
 */
export type WorkArea = 'tools' | 'bin' | 'props' | 'tl' | 'beside';

export interface WorkPage extends Row {
  /** The page's element id. */
  readonly id: string;
  readonly label: string;
  /**
   * What it takes the place of. A page that covers one area is a panel there. With several it has no box of its own: its
   * children say where they stand (`grid-area: tl`), or its style sheet lays out `.work[data-pages~=…]` anew.
   */
  readonly covers: readonly WorkArea[];
  /** Drawn anew with the view's buttons. */
  markup(): TemplateResult;
  /** Runs when it shows. */
  enter?(): void;
  /** Runs while it still shows. */
  leave?(): void;
  /** The button of a page that is reached by a tab beside "Editor". */
  readonly tab?: { readonly id: string; readonly title: string };
  /** Has the tool search lead to it. */
  readonly search?: Omit<SearchedPage, 'id' | 'show'>;
}

export const workPages = table<WorkPage>('workPages');
