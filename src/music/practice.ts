/** The beat maker, the metronome and the tuner, brought to life. */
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
} from '../shell';
import { bmStop, bmTogglePlay } from './beat/beat-view';
import { bmRender_offline, hitsOfBeat, playBeatStep } from './beat/playback';
import { presetBeat } from './beat/presets';
import { BM, bmLoadSaved } from './beat/state';
import { beatHits, playBeat } from './keys/operations';
import { ksStepSeconds } from './keys/state';
import { loadMetronome, MT } from './metronome/metronome';
import { mtSetTempo, mtStop, mtTap, mtToggle } from './metronome/metronome-view';
import { TN } from './tuner/listen';
import { tnStop } from './tuner/tuner-view';

/**
 * Keyed first by the id of a view's element, then by the name that `shortcutKey` gives the pressed
 * key.
 */
const KEYS: Readonly<Record<string, Readonly<Record<string, () => void>>>> = {
  'view-beats': { ' ': bmTogglePlay },
  'view-metro': {
    ' ': mtToggle,
    t: mtTap,
    arrowup: () => mtSetTempo(MT.bpm + 1),
    arrowdown: () => mtSetTempo(MT.bpm - 1),
  },
};

function pressKey(event: KeyboardEvent): void {
  // Leaves the key alone when something covers the page, when it belongs to a browser shortcut, or
  // when another handler has already dealt with it.
  if (isCovered() || event.ctrlKey || event.metaKey || event.defaultPrevented) return;
  if (isTyping(event.target) || belongsToControl(event)) return;
  for (const [view, keys] of Object.entries(KEYS)) {
    // Only a view that is showing answers, so the space bar can start the beat maker in one and
    // the metronome in another.
    const run = byId(view).hidden ? undefined : keys[shortcutKey(event)];
    if (!run) continue;
    // Reached only for a key that has an action here; others keep their usual effect. Without it
    // the space bar would also scroll the page.
    event.preventDefault();
    run();
  }
}

export function installPractice(): void {
  // The preset fills the beat maker only when no saved pattern was loaded, so it can't overwrite
  // the user's own.
  if (!bmLoadSaved()) Object.assign(BM, presetBeat('Hip-hop'));
  loadMetronome();
  // The step length comes from the song's state rather than the beat maker's, so a beat played
  // along with a song follows the song.
  playBeat.provide((context, destination, step, time) =>
    playBeatStep(context, destination, step, time, ksStepSeconds()),
  );
  // Hands over the function, not its result, so the hits are worked out from the pattern as it is
  // when asked.
  beatHits.extend('the beat maker', () => hitsOfBeat);
  players.add(
    { id: 'beats', staysIn: (view) => view === 'beats', stop: bmStop },
    // People practise to it, so it goes on while they play something.
    {
      id: 'metro',
      accompanies: true,
      staysIn: (view) => ['music', 'beats', 'keys', 'metro', 'tuner'].includes(view),
      stop: mtStop,
    },
    { id: 'tuner', staysIn: (view) => view === 'tuner', stop: tnStop },
  );
  // `BM`, `MT` and `TN` are passed as the live objects, not as copies: whoever reads them there
  // sees the current state, and a change made there acts here.
  publish('__velmoran', { BM, MT, TN, bmRender_offline });
  for (const view of Object.keys(KEYS)) giveKeysBack(byId(view));
  listen(document, 'keydown', pressKey);
}
