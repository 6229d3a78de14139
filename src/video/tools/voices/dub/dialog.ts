/** "Dub into another language". */
import { html } from 'lit-html';
import {
  type Choice,
  lacksAi,
  openDialog,
  selectRow,
  showToast,
  tickRow,
  writeSetting,
} from '../../../../shell';
import { isClipHeard, VX, vPause } from '../../../core';
import { languageName, TRANSLATE_LANGS } from '../../captions';
import { dubRun } from './run';
import { DUB_SETTING, type DubSettings, lastDub, withVoice } from './settings';
import { DUB_VOICES } from './voices';

const ORIGINALS: readonly Choice[] = [
  ['mute', 'Turn it off'],
  ['quiet', 'Keep it very quiet'],
];
/**
 * Taken from the voices and not from the translation languages, because a dub can only be spoken
 * where a voice exists.
 */
const TARGETS = Object.keys(DUB_VOICES).map((code): Choice => [code, languageName(code)]);

function whereItIsDone(): string {
  // Each step that has online AI adds its word, so with both it reads "written down and
  // translated". With neither the list is empty and the other sentence is shown.
  const away = [...(lacksAi('transcribe') ? [] : ['written down']), ...(lacksAi('text') ? [] : ['translated'])];
  return away.length > 0
    ? `The speech is ${away.join(' and ')} on our servers for the best result, and nothing is kept. The new voice is made on this device.`
    : 'All of it is done on this device. No sound leaves it.';
}

export function vDub(): void {
  if (!VX.v1.some((clip) => isClipHeard(clip))) {
    showToast('Add a video where someone talks first.');
    return;
  }
  vPause();
  let settings = lastDub();
  // Serves the settings picked from a list; caps is left out because it is a boolean with a tick
  // row.
  const select = (
    id: string,
    label: string,
    key: Exclude<keyof DubSettings, 'caps'>,
    choices: readonly Choice[],
  ) =>
    selectRow(id, label, choices, settings[key], (value) => {
      // A new language may not have the chosen voice: going from es to de replaces an es voice
      // with the first German one. The redraw then fills the voice list for the new language.
      settings = withVoice({ ...settings, [key]: value });
      dialog.update();
    });
  const dialog = openDialog({
    title: 'Dub into another language',
    width: 520,
    // A function, so that every update reads the current settings. Ticking the captions changes
    // them in place without a redraw, as no other row depends on it.
    body: () => html`
      <div class="cols">${select('dbFrom', 'Spoken in', 'from', TRANSLATE_LANGS)}
        ${select('dbTo', 'Dub into', 'to', TARGETS)}</div>
      ${select('dbVoice', 'Voice', 'voice', DUB_VOICES[settings.to] ?? [])}
      ${select('dbOrig', 'Original voice', 'orig', ORIGINALS)}
      ${tickRow('dbCaps', 'Add captions in the new language', settings.caps, (caps) => {
        settings.caps = caps;
      })}
      <p class="hint">${whereItIsDone()}</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Dub my video',
        cls: 'primary',
        onClick(close) {
          // Returns before close, so the dialog stays open for another choice.
          if (settings.from === settings.to) {
            showToast('Pick a different language to dub into.');
            return;
          }
          // Saved only when a dub starts; Cancel leaves the remembered choices as they were.
          writeSetting(DUB_SETTING, settings);
          close();
          // Not awaited: dubRun shows its own progress and turns failures into messages.
          void dubRun(settings);
        },
      },
    ],
  });
}
