/** The buttons of the video editor. */
import { type Row, table } from '../../../shell';

/**
 * Where a button stands: the tabs over the file bar, the project's buttons, history and help, its export button, the bar
 * for adding things, its far end, the transport, the tools of the picture, the bar for editing, the timeline's zoom. "apart"
 * shows no button but keeps it for the tool search.
 */
export type ToolPlace =
  | 'tabs'
  | 'project'
  | 'history'
  | 'export'
  | 'add'
  | 'check'
  | 'transport'
  | 'picture'
  | 'edit'
  | 'zoom'
  | 'apart';

/** The menus in the bar for adding things, which hold what is used less often. */
export type ToolMenu = 'uxmCreate' | 'uxmSound' | 'uxmSmart';

type Press = ((button: HTMLElement) => unknown) & { readonly provided?: boolean };

export interface VideoTool extends Row {
  /** The button's element id. */
  readonly id: string;
  readonly place: ToolPlace;
  readonly menu?: ToolMenu;
  readonly icon: string | (() => string);
  /** Beside the icon; without one the button is square and called by its title. */
  readonly label?: string;
  /** The label may go when the window gets narrow. */
  readonly optional?: boolean;
  readonly title: string;
  /** What a square button is called, when its title doesn't say it. */
  name?(): string;
  /** A line stands before the button. */
  readonly line?: boolean;
  readonly cls?: string;
  /** An operation as it is shows the button only once somebody provides it. */
  readonly press: Press;
  /** An operation that `press` needs, if it isn't one itself. */
  readonly needs?: { readonly provided: boolean };
  /** Can't be pressed while the project is empty, or while nothing is selected. */
  readonly on?: 'content' | 'selection';
  enabled?(): boolean;
  /** For switches. */
  pressed?(): boolean;
  /** Its place and name among the main actions of a phone. */
  readonly dock?: readonly [order: number, label: string];
}

export const videoTools = table<VideoTool>('videoTools');
