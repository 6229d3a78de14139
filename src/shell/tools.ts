/**
 * What can be started by name: from the start page, the tool search or an address with "?tool=". A tool is
 * offered once its owner has added a row here.
 */
import { type Row, table } from './table';
import type { ViewKey } from './views';

export interface ToolRunner extends Row {
  /** Starts the tool. The user has just pressed something, so a file picker may open. */
  run(): void | Promise<void>;
  /**
   * Reached by a link, nothing has been pressed yet: a dialog with these texts asks for a press first, over the
   * given view. `false` runs the tool at once.
   */
  link?: false | { title?: string; body?: string; button?: string; view?: ViewKey };
}

export const toolRunners = table<ToolRunner>('toolRunners');
