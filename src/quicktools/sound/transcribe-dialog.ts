/** The speech of a recording or film as text that can be changed, copied and saved. */
import './sound.css';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import {
  chooseSpeechModel,
  chosenSpeechModel,
  DEVICE_MODELS,
  pcm16k,
  type SpeechModel,
  speechChoice,
  speechFailureText,
  type TimedWord,
  transcribe,
} from '../../audio/dsp';
import {
  counted,
  type DialogHandle,
  formatTime,
  isCancel,
  lacksAi,
  openDialog,
  pickFiles,
  queryAll,
  saveBlob,
} from '../../shell';
import { copyButton, fileBaseName, qtChips, qtDropZone, qtInfo, qtRow } from '../frame';
import { decodeToolSound, QT_SOUND_ACCEPT, secondsOf, toolSoundProblem } from './files';
import { cuesToSrt, transcriptCues, transcriptText } from './spans';

const SPEECH_LANGUAGES = [
  ['', 'Detect it'],
  ['en', 'English'],
  ['nl', 'Dutch'],
  ['de', 'German'],
  ['fr', 'French'],
  ['es', 'Spanish'],
  ['pt', 'Portuguese'],
  ['it', 'Italian'],
  ['pl', 'Polish'],
  ['tr', 'Turkish'],
  ['ru', 'Russian'],
  ['ar', 'Arabic'],
  ['hi', 'Hindi'],
  ['ja', 'Japanese'],
  ['ko', 'Korean'],
  ['zh', 'Chinese'],
] as const;

type Engine = 'cloud' | 'local';

const ENGINES = [
  ['cloud', 'Most accurate (Whisper large, free)'],
  ['local', 'Private, on this device (slower)'],
] as const;
const NOTES: Readonly<Record<Engine, string>> = {
  cloud:
    'The sound is sent to our server to be read, and is not kept. Choose “Private” to keep everything on your device.',
  local:
    'Nothing leaves your device. The first time, the speech model downloads once (a few hundred MB) and is kept for next time.',
};
/**
 * What `transcribe` is given for each engine, and what is remembered as the user's choice.
 */
const MODELS: Readonly<Record<Engine, SpeechModel>> = { cloud: 'cloud', local: DEVICE_MODELS.small };

/**
 * A file goes from `take` to `run`, by way of the question if the user still has to agree to
 * sending it. `run` lets `listen` fill `words` and shows the sentence it returns. Everything on
 * screen is drawn from the variables below, so a change to them shows only after `draw`.
 */
export function qtTranscribe(): void {
  // A remembered model other than the cloud one counts as local.
  let engine: Engine = chosenSpeechModel() === 'cloud' ? 'cloud' : 'local';
  let lang = '';
  let file: File | null = null;
  let running: AbortController | null = null;
  /** The file waits until somebody has said where it may be read. */
  let isAsking = false;
  let words: readonly TimedWord[] = [];
  let withTimes = false;
  let text = '';
  let status = '';
  let share = 0;
  let dialog: DialogHandle | null = null;

  // Does nothing once the dialog is closed, so late callbacks may still call it.
  const draw = () => dialog?.update();
  // With an empty `said` the last status stays, and only the bar moves.
  const tell = (done: number, said: string) => {
    share = done;
    if (said) status = said;
    draw();
  };
  /** What was corrected by hand, with times and without. */
  const corrected = new Map<boolean, string>();
  // A correction made in this view wins over the text made from `words`.
  const write = () => {
    text = corrected.get(withTimes) ?? transcriptText(words, withTimes);
    draw();
  };
  // Read from the page, because what is typed isn't copied into `text`.
  const box = () => queryAll<HTMLTextAreaElement>('#qtText', dialog!.ov)[0]!;

  /** What can be said of the file in the end, its words being in `words`. */
  const listen = async (given: File, signal: AbortSignal): Promise<string> => {
    let samples: Float32Array;
    let seconds: number;
    try {
      const sound = await decodeToolSound(given, {
        // Opening takes the bar from 2 to 5 percent and recognition takes it from there to 100:
        // half opened is 0.02 + 0.03 × 0.5 = 0.035, half recognised 0.05 + 0.95 × 0.5 = 0.525.
        progress: (done) => tell(0.02 + 0.03 * done, ''),
        signal,
      });
      seconds = secondsOf(sound);
      samples = await pcm16k(sound, signal);
    } catch (error) {
      // Failures are returned as the sentence to show, and `words` stays empty. A cancelled
      // opening ends here too, but `run` drops the sentence then.
      return toolSoundProblem(given, error);
    }
    try {
      // Language and engine are read only now, so a change made while the file was being opened
      // still counts.
      const heard = await transcribe(samples, {
        lang,
        model: MODELS[engine],
        signal,
        // Progress that arrives after cancelling must not change the status.
        onProg: (done, said) => {
          if (!signal.aborted) tell(0.05 + 0.95 * done, said);
        },
      });
      // Without the blank ones, an empty list means that nothing was said.
      words = heard.filter(({ w }) => w.trim());
    } catch (error) {
      if (isCancel(error)) return 'Stopped.';
      return speechFailureText(error);
    }
    if (words.length === 0) return 'No speech found in this file.';
    return [fileBaseName(given), formatTime(seconds, 0), counted(words.length, 'word')].join(' · ');
  };
  // Empties the words and corrections of the file before first, and `write` clears the text box
  // with them. Only one runs at a time: `take` turns files away while `running` is set.
  const run = async (given: File) => {
    running = new AbortController();
    const { signal } = running;
    isAsking = false;
    words = [];
    corrected.clear();
    write();
    tell(0.02, 'Opening the file…');
    const said = await listen(given, signal);
    // Nobody waits for it any more.
    if (signal.aborted) return;
    // Cleared before the drawing below, which then leaves out the bar and enables the buttons if
    // there are words.
    running = null;
    tell(words.length > 0 ? 1 : 0, said);
    write();
  };
  const take = (given: File | undefined) => {
    // Also reached without a file, when nothing was picked.
    if (!given || running) return;
    file = given;
    // The cloud engine alone isn't enough: unless `speechChoice` says cloud as well, the file
    // waits for an answer.
    isAsking = engine === 'cloud' && speechChoice() !== 'cloud';
    if (isAsking) draw();
    else void run(given);
  };
  // Serves the chips as well as the two answers, so choosing a chip while the question is open
  // answers it. With a result on screen it only sets the engine for the next file.
  const choose = (how: Engine) => {
    engine = how;
    chooseSpeechModel(MODELS[how]);
    if (isAsking) void run(file!);
    else draw();
  };

  const copy = copyButton(box, draw);
  const save = (ending: 'srt' | 'txt', content: string) =>
    void saveBlob(`${fileBaseName(file!)}.${ending}`, new Blob([content], { type: 'text/plain' }));

  const question = () => html`<div class="qtheard">${qtInfo(fileBaseName(file!))}
    <p>May its sound be sent to our server to be read?</p>
    <div class="btnrow"><button class="btn primary" id="qtSend" @click=${() => choose('cloud')}>Send it</button>
      <button class="btn" id="qtKeep" @click=${() => choose('local')}>Read it on this device</button></div></div>`;
  // Before the view changes, a text that differs from the one written is kept under the old value
  // of `withTimes`. Each view therefore has its own corrections: one made with times isn't seen
  // without them. An untouched text isn't kept and is made from `words` again. Redrawing for
  // progress leaves typing alone, as lit-html sets the value only when `text` has changed.
  const result = () => html`<div class="qtheard">
    <p id="qtStatus" role="status">${status}</p>
    ${
      running
        ? html`<div class="bar" role="progressbar" aria-label="Progress" aria-valuenow=${Math.round(100 * share)}>
            <i style="width:${Math.round(100 * share)}%"></i></div>`
        : nothing
    }
    <label class="check"><input type="checkbox" id="qtTimes" .checked=${live(withTimes)} @change=${(
      event: Event,
    ) => {
      if (box().value !== text) corrected.set(withTimes, box().value);
      withTimes = (event.target as HTMLInputElement).checked;
      write();
    }}> Show times</label>
    <textarea id="qtText" class="qttext" aria-label="Transcript" spellcheck="true" .value=${text}></textarea></div>`;

  // Shows one of three things below the choices: the drop zone without a file, the question while
  // it is open, and otherwise the result.
  const body = () => html`<div class="qt">
    ${qtRow(
      'Language',
      html`<select id="qtLang" aria-label="Spoken language" @change=${(event: Event) => {
        lang = (event.target as HTMLSelectElement).value;
      }}>${SPEECH_LANGUAGES.map(([code, label]) => html`<option value=${code}>${label}</option>`)}</select>`,
      'qtLang',
    )}
    ${lacksAi('transcribe') ? nothing : qtRow('How', qtChips('How', ENGINES, engine, choose))}
    <p class="muted" id="qtWhere">${NOTES[engine]}</p>
    ${
      file
        ? isAsking
          ? question()
          : result()
        : qtDropZone({
            label: 'Choose an audio or video file',
            sub: 'MP3, WAV, M4A, MP4, MOV, WebM… or drop it here.',
            accept: QT_SOUND_ACCEPT,
            take: ([first]) => take(first),
          })
    }
  </div>`;

  dialog = openDialog({
    title: 'Transcribe audio to text',
    sub: 'Turn interviews, voice notes, lectures, podcasts and videos into text you can copy, edit and save.',
    width: 640,
    takeFiles: ([first]) => take(first),
    lasting: () => running !== null || words.length > 0,
    body,
    buttons: () => {
      // Copying and saving wait until recognition has ended with at least one word.
      const disabled = running !== null || words.length === 0;
      return [
        {
          label: 'Another file',
          cls: 'left',
          onClick: async () => take((await pickFiles({ accept: QT_SOUND_ACCEPT, multiple: false }))[0]),
        },
        { label: 'Close', onClick: (close) => close() },
        {
          label: 'Subtitles (.srt)',
          disabled,
          // Cues need the time of each word, which the text box doesn't have, so they are made
          // from `words`; the .txt file takes the box as it stands.
          onClick: () => save('srt', cuesToSrt(transcriptCues(words))),
        },
        { label: 'Save .txt', disabled, onClick: () => save('txt', box().value) },
        copy(disabled),
      ];
    },
    onClose: () => {
      // Set first, so that nothing is drawn while the work is being cancelled.
      dialog = null;
      running?.abort();
    },
  });
}
