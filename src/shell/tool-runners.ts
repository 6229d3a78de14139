/**
 * What can be started by name: from the start page, the tool search or an address with "?tool=". A tool is
 * offered once its owner has added a row here.
 */
import type { ViewKey } from './current-view';
import { go } from './router';
import { type Row, table } from './table';
import { isBuilt } from './views';

export interface ToolRunner extends Row {
  /** Reached by links alone. All others need a line in `find/tool-index.ts`, by which people find them. */
  readonly unlisted?: true;
  /**
   * Starts the tool. The user has just pressed something, so a file picker may open. `parameters` are those of the
   * address when a link led here.
   */
  run(parameters?: URLSearchParams): void | Promise<void>;
  /**
   * Reached by a link, nothing has been pressed yet: a dialog with these texts asks for a press first, over the
   * given view. `false` runs the tool at once.
   */
  link?: false | { title?: string; body?: string; button?: string; view?: ViewKey };
}

export const toolRunners = table<ToolRunner>('toolRunners');

/** Tools that are nothing but a view; they are offered as soon as it is built. */
const VIEW_TOOLS = ['mix', 'batch', 'beats', 'keys', 'music', 'metro', 'tuner'] as const;

/** Adds the tools that need no owner, after every room has added its own. */
export function addViewTools(): void {
  for (const view of VIEW_TOOLS) {
    if (isBuilt(view) && !toolRunners.find(view)) {
      toolRunners.add({ id: view, run: () => go(view), link: false });
    }
  }
}
