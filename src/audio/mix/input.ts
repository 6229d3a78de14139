/** The multitrack's keys, its ruler and its wheel. */
import {
  belongsToControl,
  byId,
  clamp,
  giveKeysBack,
  isCovered,
  isSaveKey,
  isTyping,
  listen,
  listenToPinch,
  scrollTurn,
  shortcutKey,
  zoomTurn,
} from '../../shell';
import { chooseMixFiles, goToStart } from './commands';
import { redoMix, undoMix } from './history';
import { dropLaneDrag } from './lane-pointer';
import { exportMix } from './mixdown';
import { mixPosition, playFrom, toggleMixPlay } from './playback';
import { mxRecToggle } from './recording';
import { isMixShown } from './refresh';
import { MX, mixLength, mixRate } from './state';
import { mixXToSample, mixZoomFit, scrollMix, zoomMix } from './timeline';

/**
 * Scales the wheel's turn inside an exponent, so turning back by the same amount cancels the zoom.
 * A turn of 10 gives exp(0.12), about 1.13 times the samples per pixel.
 */
const WHEEL_ZOOM = 0.012;

const WITH_CTRL: Readonly<Record<string, (event: KeyboardEvent) => unknown>> = {
  z: ({ shiftKey }) => (shiftKey ? redoMix() : undoMix()),
  y: redoMix,
  s: exportMix,
  o: chooseMixFiles,
};

/**
 * Looked up by the exact event.key, so a letter needs both its cases to work with Shift or Caps
 * Lock.
 */
const KEYS: Readonly<Record<string, (event: KeyboardEvent) => unknown>> = {
  ' ': toggleMixPlay,
  r: mxRecToggle,
  R: mxRecToggle,
  Home: goToStart,
  '+': () => zoomMix(0.5),
  '=': () => zoomMix(0.5),
  '-': () => zoomMix(2),
  '0': () => mixZoomFit(),
};

function onMixKey(event: KeyboardEvent): void {
  if (!isMixShown() || isCovered()) return;
  // The save shortcut gets through even from a text field; every other key is left to the field or
  // control that has the focus.
  if (!isSaveKey(event) && (isTyping(event.target) || belongsToControl(event))) return;
  const withCtrl = event.ctrlKey || event.metaKey;
  const act = withCtrl ? WITH_CTRL[shortcutKey(event)] : KEYS[event.key];
  if (!act) return;
  // This comes before the check for repeats, so a held key doesn't fall through to the browser,
  // for example to scroll the page.
  event.preventDefault();
  // A key that is held down would start and stop over and over.
  if (!event.repeat) void act(event);
}

/** How far the arrow keys move the cursor, in seconds; with Shift the larger one. */
const STEP = 1;
const BIG_STEP = 10;

function onRulerKey(event: KeyboardEvent): void {
  const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (!direction || event.ctrlKey || event.metaKey || event.altKey) return;
  event.preventDefault();
  // Seconds become samples here: at a rate of 48000, Shift with the left arrow gives -480000.
  const by = direction * (event.shiftKey ? BIG_STEP : STEP) * mixRate();
  playFrom(clamp(mixPosition() + by, 0, mixLength()));
}

/** Over a lane or the ruler: with Ctrl it zooms around the pointer, else it scrolls. */
function onMixWheel(event: WheelEvent): void {
  const over = event.target;
  if (!(over instanceof HTMLCanvasElement) || MX.tracks.length === 0) return;
  event.preventDefault();
  if (event.ctrlKey || event.metaKey) {
    zoomMix(Math.exp(zoomTurn(event) * WHEEL_ZOOM), event.clientX - over.getBoundingClientRect().left);
  } else {
    scrollMix(scrollTurn(event));
  }
}

export function installMixInput(): void {
  listen(document, 'keydown', onMixKey);
  // The handler calls preventDefault, which a passive listener isn't allowed to do.
  listen(byId('mix'), 'wheel', onMixWheel, { passive: false });
  listenToPinch(
    byId('mix'),
    (factor, clientX) => {
      // The first finger may have begun a drag, so its clip is put back before the scale changes.
      // Spreading the fingers gives a factor above 1, while zoomMix takes less than 1 to zoom in,
      // hence the inverse.
      dropLaneDrag();
      zoomMix(1 / factor, clientX - byId('mRuler').getBoundingClientRect().left);
    },
    'canvas',
  );
  giveKeysBack(byId('view-mix'));
  listen(byId('mRuler'), 'keydown', onRulerKey);
  listen(byId('mRuler'), 'click', (event) => {
    playFrom(mixXToSample(event.clientX - byId('mRuler').getBoundingClientRect().left));
  });
}
