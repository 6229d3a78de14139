/** Writes down what is said in the video's clips, as captions. */
import { html } from 'lit-html';
import {
  type CaptionStyleMode,
  captionsFromWords,
  chooseSpeechModel,
  chosenSpeechModel,
  DEVICE_MODELS,
  LANG_CODES,
  type SpeechModel,
  speechFailureText,
  speechModels,
  type TimedWord,
} from '../../../../audio/dsp';
import {
  type Choice,
  cancelled,
  embeddedHost,
  fieldRow,
  isCancel,
  lacksAi,
  openDialog,
  optionsHtml,
  showProgressModal,
  showToast,
} from '../../../../shell';
import { vPause } from '../../operations';
import { vDuration } from '../../time';
import { VX } from '../../vx';
import { noSpeechText, timelineWords } from '../listen';
import { addAndTell, addLines } from './add-captions';
import { isPortrait } from './caption-items';

const STYLES: readonly Choice[] = [
  ['words', 'Word by word, spoken word highlighted'],
  ['lines', 'Full lines'],
];
/**
 * The value stays the key of `LANG_CODES` as written; only the label gets a capital, so a key
 * `german` would read `German`.
 */
const LANGUAGES: readonly Choice[] = [
  ['', 'Detect automatically'],
  ...Object.keys(LANG_CODES).map((name): Choice => [name, name[0]!.toUpperCase() + name.slice(1)]),
];
const ACCURACIES: readonly Choice[] = [
  ['cloud', 'Best: large model on our servers (free daily allowance)'],
  [DEVICE_MODELS.small, 'Good: on this device (about 250 MB download)'],
  [DEVICE_MODELS.base, 'Fast: on this device (about 80 MB download)'],
];

interface CaptionSettings {
  style: CaptionStyleMode;
  lang: string;
  model: SpeechModel;
}

/**
 * The settings live in one object while the dialog is open: each select writes its value there,
 * and nothing acts on them until "Create captions" is pressed. Cancel simply drops them.
 */
export function autoCaptionsDialog(): void {
  vPause();
  const settings: CaptionSettings = {
    style: isPortrait(VX.aspect) ? 'words' : 'lines',
    lang: '',
    model: chosenSpeechModel(),
  };
  const select = (id: string, label: string, key: keyof CaptionSettings, choices: readonly Choice[]) => {
    // A select yields plain strings and the computed key escapes the type check, so each list of
    // choices may hold only values that its setting allows.
    const change = (event: Event) =>
      Object.assign(settings, { [key]: (event.target as HTMLSelectElement).value });
    return fieldRow(
      label,
      html`<select id=${id} @change=${change}>${optionsHtml(choices, settings[key])}</select>`,
      id,
    );
  };
  // Only models that `speechModels` offers at this moment are listed, in the order of
  // `ACCURACIES`.
  const offered = new Map(speechModels());
  const accuracies = ACCURACIES.filter(([model]) => offered.has(model as SpeechModel));
  openDialog({
    title: 'Auto captions',
    width: 460,
    body: html`
      ${select('acStyle', 'Style', 'style', STYLES)}
      ${select('acLang', 'Language', 'lang', LANGUAGES)}
      ${select('acModel', 'Accuracy', 'model', accuracies)}
      <p id="acNote" class="hint">${lacksAi('transcribe') ? '' : 'Best sends the sound to our servers to be written down and keeps nothing. '}The device options download once and never upload your audio.</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Create captions',
        cls: 'primary',
        onClick(close) {
          // The model is stored only here, so cancelling leaves the earlier choice in place.
          chooseSpeechModel(settings.model);
          close();
          void createCaptions(settings);
        },
      },
    ],
  });
}

async function createCaptions({ style, lang, model }: CaptionSettings): Promise<void> {
  const stopping = new AbortController();
  const { signal } = stopping;
  // The abort carries `cancelled()` as its reason, so that work which gives up on the signal can
  // fail with an error that `isCancel` knows.
  const progress = showProgressModal('Creating captions', () => stopping.abort(cancelled()));
  const tell = (fraction: number, text: string) => {
    // After a cancel, progress that is still on its way is dropped.
    if (!signal.aborted) progress.set(fraction, text);
  };
  const length = vDuration();
  let words: TimedWord[];
  try {
    tell(0.02, 'Preparing the sound…');
    // Listening fills the bar from 0.02 to 0.93: half done shows 0.02 + 0.91 × 0.5 = 0.475.
    words = await timelineWords(lang, model, (fraction, text) => tell(0.02 + 0.91 * fraction, text), {
      signal,
    });
  } catch (error) {
    // Cancelling is tested first: otherwise, in an embedded host, someone who stopped the work
    // would be told that captions don't work there.
    if (signal.aborted || isCancel(error)) showToast('Captions cancelled.');
    else if (embeddedHost) {
      showToast('Auto captions work on the Velmoran website. Here, import an .srt file instead.', 'warn');
    } else showToast(speechFailureText(error), 'warn');
    return;
  } finally {
    // This runs even when the catch returns, so the modal goes on success, failure and cancel
    // alike.
    progress.close();
  }
  const lines = captionsFromWords(words, 0, length, style);
  if (lines.length === 0) {
    showToast(noSpeechText(), 'warn');
    return;
  }
  addAndTell(() => addLines(lines, style), `${lines.length} captions created. Check them and fix any words.`);
}
