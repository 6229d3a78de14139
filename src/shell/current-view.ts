/** The views of the page, and which one shows. */
import type { Close } from '../base';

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
