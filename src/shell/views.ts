/** What rooms bring to the views of the page, and what plays in them. */
import type { TemplateResult } from 'lit-html';
import type { ViewKey } from './current-view';
import type { ViewHelp } from './guide/view-help';
import type { Later } from './later';
import { type Row, table } from './table';

/** What a room brings to its view. The section itself is in the page from the start. */
export interface View extends Row, ViewHelp {
  readonly id: ViewKey;
  /** What the rest of this row comes with, as long as it hasn't. */
  readonly wing?: Later<unknown>;
  /** Put into the section once, at start. */
  markup?(): TemplateResult;
  /** Runs at each visit, when the section already shows. */
  enter?(): void | Promise<void>;
}

export const views = table<View>('views');

/** Whatever plays sound or moves pictures and belongs to some views only. */
export interface Player extends Row {
  /** Whether it may go on while that view shows. */
  staysIn(view: ViewKey): boolean;
  /** Called on every way to a view where it doesn't belong, also when nothing plays. */
  stop(): void;
  /** People play to it, as to a metronome: it goes on when others start. */
  readonly accompanies?: boolean;
}

export const players = table<Player>('players');

/** For a player that starts: only one is heard at a time. */
export function stopOtherPlayers(id: string): void {
  for (const player of players.rows()) if (player.id !== id && !player.accompanies) player.stop();
}

/** Whether somebody has built the view, so that links to it may be offered. */
export function isBuilt(view: ViewKey): boolean {
  return views.find(view) !== undefined;
}
