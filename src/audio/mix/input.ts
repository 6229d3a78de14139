/** The multitrack's keys, its ruler and its wheel. */
import { byId, isCovered, isTyping, listen } from '../../shell';
import { goToStart } from './commands';
import { playFrom, toggleMixPlay } from './playback';
import { mxRecToggle } from './recording';
import { isMixShown } from './refresh';
import { MX } from './state';
import { mixXToSample, mixZoomFit, scrollMix, zoomMix } from './timeline';

const WHEEL_ZOOM = 0.012;

const KEYS: Readonly<Record<string, () => unknown>> = {
  ' ': toggleMixPlay,
  r: mxRecToggle,
  R: mxRecToggle,
  Home: goToStart,
  '+': () => zoomMix(0.5),
  '=': () => zoomMix(0.5),
  '-': () => zoomMix(2),
  '0': () => mixZoomFit(),
};

/** A slider keeps the key that moves it to its start. */
function belongsToField(event: KeyboardEvent): boolean {
  return isTyping(event.target) || (event.key === 'Home' && event.target instanceof HTMLInputElement);
}

function onMixKey(event: KeyboardEvent): void {
  const act = KEYS[event.key];
  if (!act || !isMixShown() || isCovered() || event.ctrlKey || event.metaKey || belongsToField(event)) return;
  event.preventDefault();
  // A key that is held down would start and stop over and over.
  if (!event.repeat) void act();
}

/** Over a lane or the ruler: with Ctrl it zooms around the pointer, else it scrolls. */
function onMixWheel(event: WheelEvent): void {
  const over = event.target;
  if (!(over instanceof HTMLCanvasElement) || MX.tracks.length === 0) return;
  event.preventDefault();
  const { deltaX, deltaY } = event;
  if (event.ctrlKey || event.metaKey) {
    zoomMix(Math.exp(deltaY * WHEEL_ZOOM), event.clientX - over.getBoundingClientRect().left);
  } else {
    scrollMix(Math.abs(deltaX) > Math.abs(deltaY) ? deltaX : deltaY);
  }
}

export function installMixInput(): void {
  listen(document, 'keydown', onMixKey);
  listen(byId('mix'), 'wheel', onMixWheel, { passive: false });
  listen(byId('mRuler'), 'click', (event) => {
    playFrom(mixXToSample(event.clientX - byId('mRuler').getBoundingClientRect().left));
  });
}
