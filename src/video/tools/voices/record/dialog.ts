/** "Record": the screen, the camera, or both. */
import { html, nothing } from 'lit-html';
import {
  type Choice,
  embeddedHost,
  openDialog,
  SITE_HOST,
  selectRow,
  showToast,
  tickRow,
  writeSetting,
} from '../../../../shell';
import { vPause } from '../../../core';
import { recordScreenCamera } from './record';
import { canRecordScreen, canRecordScreenSound, lastRecording, RECORD_SETTING } from './settings';

/**
 * The camera has to stay last: where the screen can't be recorded, the dialog keeps just the last
 * entry with `slice(-1)`.
 */
const SOURCES: readonly Choice[] = [
  ['both', 'Screen and camera'],
  ['screen', 'Screen only'],
  ['cam', 'Camera only'],
];
const SHAPES: readonly Choice[] = [
  ['circle', 'Circle'],
  ['rounded', 'Rounded box'],
];
/**
 * `placeRecording` reads the two letters apart: `t` at the front puts the camera at the top, `l`
 * at the end puts it on the left, and anything else means bottom or right.
 */
const CORNERS: readonly Choice[] = [
  ['br', 'Bottom right'],
  ['bl', 'Bottom left'],
  ['tr', 'Top right'],
  ['tl', 'Top left'],
];

export function vRecord(): void {
  if (!navigator.mediaDevices?.getUserMedia || !('MediaRecorder' in globalThis)) {
    showToast('This browser cannot record.', 'warn');
    return;
  }
  if (embeddedHost) {
    showToast(`Recording works on ${SITE_HOST}.`, 'warn');
    return;
  }
  vPause();
  const settings = lastRecording();
  const hasScreen = canRecordScreen();
  const select = (id: string, label: string, key: 'src' | 'shape' | 'corner', choices: readonly Choice[]) =>
    selectRow(id, label, choices, settings[key], (value) => {
      // The choices are written straight into `settings`. The body is drawn again because `src`
      // decides which other rows appear; the tick boxes below change no other row and skip that.
      Object.assign(settings, { [key]: value });
      dialog.update();
    });
  const check = (id: string, label: string, key: 'mic' | 'sys') =>
    tickRow(id, label, settings[key], (isOn) => {
      settings[key] = isOn;
    });
  // The rows refer to `dialog` before it is assigned; that works because their callbacks run on a
  // change, after `openDialog` has returned.
  const dialog = openDialog({
    title: 'Record',
    body: () => html`
      ${select('rcSrc', 'Record', 'src', hasScreen ? SOURCES : SOURCES.slice(-1))}
      ${check('rcMic', 'Microphone', 'mic')}
      ${canRecordScreenSound() && settings.src !== 'cam' ? check('rcSys', 'Sound from the screen (tab or computer audio)', 'sys') : nothing}
      ${
        settings.src === 'both'
          ? html`<div class="cols">${select('rcShape', 'Camera shape', 'shape', SHAPES)}
              ${select('rcCorner', 'Camera corner', 'corner', CORNERS)}</div>`
          : nothing
      }
      <p class="hint">Your recording stays on this device. The screen and camera are added as separate layers, so you can move or resize the camera afterwards.</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Start recording',
        cls: 'primary',
        onClick(close) {
          // The choices are stored on starting, not on each change, so Cancel writes nothing.
          writeSetting(RECORD_SETTING, settings);
          close();
          void recordScreenCamera(settings);
        },
      },
    ],
  });
}
