/** The views of the page, and what rooms add to them. */
import type { TemplateResult } from 'lit-html';
import type { Close } from './dom';
import type { ViewHelp } from './guide/view-help';
import type { Later } from './later';
import { type Row, table } from './table';

export const VIEW_SECTIONS = {
  image: 'view-image',
  home: 'view-home',
  audio: 'view-audio',
  mix: 'view-mix',
  batch: 'view-batch',
  video: 'view-video',
  clips: 'view-clips',
  music: 'view-music',
  beats: 'view-beats',
  metro: 'view-metro',
  tuner: 'view-tuner',
  keys: 'view-keys',
} as const;

export type ViewKey = keyof typeof VIEW_SECTIONS;

export const VIEW_NAMES: Readonly<Record<ViewKey, string>> = {
  home: 'Start page',
  audio: 'Audio editor',
  mix: 'Multitrack',
  batch: 'Batch',
  video: 'Video editor',
  clips: 'Clips',
  music: 'Song tools',
  beats: 'Beat maker',
  keys: 'Piano roll',
  metro: 'Metronome',
  tuner: 'Tuner',
  image: 'Image editor',
};

export const MUSIC_VIEWS: readonly ViewKey[] = ['music', 'beats', 'keys', 'metro', 'tuner'];

/** The entry of the top bar that a view belongs to; the start page has none. */
export function navigationKey(view: ViewKey): ViewKey | null {
  if (view === 'home') return null;
  if (view === 'mix' || view === 'batch') return 'audio';
  if (view === 'clips') return 'video';
  return MUSIC_VIEWS.includes(view) ? 'music' : view;
}

export function isViewKey(text: string): text is ViewKey {
  return Object.hasOwn(VIEW_SECTIONS, text);
}

/** The view that shows; read from the address, where an unknown word means the start page. */
export function currentView(): ViewKey {
  const fragment = location.hash.slice(1);
  return isViewKey(fragment) ? fragment : 'home';
}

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

const followers = new Set<(view: ViewKey) => void>();

/** Runs after each route, when the view shows and its entry work has begun. */
export function onRoute(run: (view: ViewKey) => void): Close {
  followers.add(run);
  return () => followers.delete(run);
}

/** For the router. */
export function tellRoute(view: ViewKey): void {
  for (const run of followers) run(view);
}
