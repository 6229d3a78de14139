/*
 * Connects the song tools with the page: installing supplies the drawing, the tempo, a player that
 * others can stop, and the listeners. Keys and resizing count only while the music view shows, and
 * everything works on the one shared `SG`.
 */
import { songTempo } from '../../audio/mix';
import {
  belongsToControl,
  byId,
  giveKeysBack,
  isCovered,
  isTyping,
  listen,
  players,
  publish,
  shortcutKey,
} from '../../shell';
import { sgOpenFile, sgSet } from './open';
import { drawSong } from './operations';
import { sgPause, sgTogglePlay } from './player';
import { sgProcessed } from './processed';
import { drawSongView } from './song-view';
import { SG } from './state';

function pressKey(event: KeyboardEvent): void {
  if (byId('view-music').hidden || isCovered() || event.ctrlKey || event.metaKey) return;
  if (isTyping(event.target) || belongsToControl(event)) return;
  const target = { ' ': 'sgPlay', l: 'sgLoop' }[shortcutKey(event)];
  // Other keys have no entry and keep their usual effect.
  if (!target || !SG.ch) return;
  event.preventDefault();
  // Looping goes through its button, so the key does nothing while that button is disabled.
  if (target === 'sgPlay') sgTogglePlay();
  else byId(target).click();
}

export function installSongTools(): void {
  drawSong.provide(drawSongView);
  songTempo.extend('the open song', () => () => SG.bpm ?? 0);
  players.add({ id: 'music', staysIn: (view) => view === 'music', stop: () => SG.playing && sgPause() });
  publish('__velmoran', { SG, sgSet, sgProcessed, sgOpenFile });
  giveKeysBack(byId('view-music'));
  listen(document, 'keydown', pressKey);
  listen(window, 'resize', () => !byId('view-music').hidden && drawSong());
}
