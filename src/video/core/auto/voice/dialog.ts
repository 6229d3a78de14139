/** Asks for a text and a voice, lets the voice be tried, and makes the speech. */
import { html, nothing } from 'lit-html';
import * as v from 'valibot';
import { audioBufferOf, getAudioContext, masterOutput } from '../../../../audio/dsp';
import {
  type Choice,
  cancelled,
  type DialogHandle,
  fieldRow,
  fmtPercent,
  isCancel,
  openDialog,
  optionsHtml,
  queryAll,
  readSetting,
  showProgressModal,
  showToast,
  writeSetting,
} from '../../../../shell';
import { type TtsResult, ttsMake } from './make-speech';
import { SAMPLE_SENTENCES } from './sample-sentences';
import { ttsChunks } from './speech-text';
import { engineOf, speakSentence, TTS_LANGS, ttsProgress, type Utterance, voicesFor } from './voices';

const SETTING = 'velmoran.tts';
/**
 * Characters of the text that are remembered for next time; the speech is still made from all of
 * it.
 */
const MOST_KEPT = 4000;
const SPEEDS: readonly Choice[] = [
  [0.85, 'Slower'],
  [1, 'Normal'],
  [1.12, 'A bit faster'],
  [1.25, 'Fast'],
];

/**
 * Each field has its own fallback, so one damaged value doesn't cost the others. The speed is a
 * string because it comes from a select element; it becomes a number only when speech is made.
 */
const Settings = v.object({
  lang: v.fallback(v.string(), 'en'),
  text: v.fallback(v.string(), ''),
  voice: v.fallback(v.string(), ''),
  speed: v.fallback(v.string(), '1'),
  caps: v.fallback(v.boolean(), false),
});
export type TtsSettings = v.InferOutput<typeof Settings>;

export interface TtsDialogOptions {
  title: string;
  /** The primary button. */
  cta: string;
  /** Offers to add the text as captions, too. */
  caps?: boolean;
  /**
   * Runs only once the speech exists: neither after cancelling nor after a failure.
   */
  onDone(result: TtsResult, settings: TtsSettings): unknown;
}

/**
 * The empty string means that the language has no voice, so there is no engine to ask.
 */
const isOneSpeed = (voice: string) => voice !== '' && Boolean(engineOf(voice).oneSpeed);

/** The choices of last time, as far as they are still offered. */
function remembered(): TtsSettings {
  // The voice isn't checked here, since keepVoice does that before the dialog opens.
  const settings = readSetting(SETTING, Settings, { lang: 'en', text: '', voice: '', speed: '1', caps: false });
  if (voicesFor(settings.lang).length === 0) settings.lang = 'en';
  // Compared as strings: a stored "1.12" stays, while "1.1" matches no choice and becomes "1".
  if (!SPEEDS.some(([speed]) => String(speed) === settings.speed)) settings.speed = '1';
  return settings;
}

export function ttsDialog({ title, cta, caps, onDone }: TtsDialogOptions): void {
  const settings = remembered();
  const languages = Object.entries(TTS_LANGS).filter(([lang]) => voicesFor(lang).length > 0);
  // The callback reads a variable declared after it, which works because it isn't called before
  // that declaration has run.
  const preview = new VoicePreview(() => dialog?.update());
  let dialog: DialogHandle | null = null;

  // Keeps the voice among those of the chosen language, or else takes the first one, or an empty
  // string when there are none.
  const keepVoice = () => {
    const voices = voicesFor(settings.lang);
    if (!voices.some(([id]) => id === settings.voice)) settings.voice = voices[0]?.[0] ?? '';
  };
  const select = (id: string, label: string, key: 'lang' | 'voice' | 'speed', choices: readonly Choice[]) => {
    const change = (event: Event) => {
      settings[key] = (event.target as HTMLSelectElement).value;
      // Has to come before the update: after a change of language the old voice may not be in the
      // new list.
      keepVoice();
      dialog?.update();
    };
    // Only the field is disabled; the chosen speed stays in the settings and shows again with
    // another voice.
    const disabled = key === 'speed' && isOneSpeed(settings.voice);
    return fieldRow(
      label,
      html`<select id=${id} ?disabled=${disabled} @change=${change}>${optionsHtml(choices, settings[key])}</select>`,
      id,
    );
  };
  keepVoice();

  dialog = openDialog({
    title,
    width: 520,
    body: () => html`
      ${fieldRow(
        'Text',
        html`<textarea id="ttText" rows="6" placeholder="Type or paste what the voice should say." .value=${settings.text}
          @input=${(event: Event) => {
            settings.text = (event.target as HTMLTextAreaElement).value;
          }}></textarea>`,
        'ttText',
      )}
      ${select('ttLang', 'Language', 'lang', languages)}
      <div class="cols">${select('ttVoice', 'Voice', 'voice', voicesFor(settings.lang))}
        ${select('ttSpeed', 'Speed', 'speed', SPEEDS)}</div>
      ${
        caps
          ? html`<label class="check"><input type="checkbox" id="ttCaps" .checked=${settings.caps} @change=${(
              event: Event,
            ) => {
              settings.caps = (event.target as HTMLInputElement).checked;
            }}>Also add the text as captions</label>`
          : nothing
      }
      <div class="btnrow"><button class="btn" id="ttPrev" ?disabled=${preview.isBusy}
        @click=${() => preview.play(settings)}>Preview voice</button>
        <p id="ttNote" class="hint" role="status">${preview.note}</p></div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: cta,
        cls: 'primary',
        onClick(close, overlay) {
          if (!settings.text.trim()) {
            queryAll('#ttText', overlay)[0]?.focus();
            return;
          }
          // Only the stored copy is cut: of 5000 characters 4000 are remembered, but make gets the
          // settings with all 5000.
          writeSetting(SETTING, { ...settings, text: settings.text.slice(0, MOST_KEPT) });
          close();
          void make(settings, onDone);
        },
      },
    ],
    // Also keeps a preview that is still being made from playing once it is ready.
    onClose: () => preview.stop(),
  });
}

/** How much of the bar belongs to the download. */
const DOWNLOAD_PART = 0.4;
const MOST_SHOWN = 48;

const shortened = (text: string) => (text.length > MOST_SHOWN ? `${text.slice(0, MOST_SHOWN)}…` : text);

/**
 * Races the speech against the cancel button, then hands over the result. The callback is awaited
 * outside the try block, so an error in it isn't reported as a failure of the voice, and the
 * progress window is closed by then.
 */
async function make(settings: TtsSettings, onDone: TtsDialogOptions['onDone']): Promise<void> {
  let stop: (reason: unknown) => void = () => {};
  let stopped = false;
  // Downloads and long sentences can't be called off, but nobody waits for them any more.
  const cancelling = new Promise<never>((_, reject) => {
    // The executor runs at once, so the placeholder is replaced before the cancel button can call
    // it.
    stop = reject;
  });
  const progress = showProgressModal('Making the voice', () => {
    // Both are needed: the rejection ends the waiting immediately, and the flag makes the next
    // progress call throw inside ttsMake, so that it doesn't go on unseen.
    stopped = true;
    stop(cancelled());
  });
  const report = (fraction: number) => {
    progress.set(DOWNLOAD_PART * fraction, 'Downloading the voice model (one time)…');
  };
  ttsProgress.report = report;
  let result: TtsResult;
  try {
    progress.set(0.02, 'Loading the voice…');
    const making = ttsMake(settings.text, settings.voice, Number(settings.speed), (fraction, said) => {
      if (stopped) throw cancelled();
      // Continues where the download's part ends: halfway through the text the bar is at 0.4 +
      // 0.58 × 0.5 = 0.69, and it stays at 0.98 until the window closes.
      progress.set(DOWNLOAD_PART + 0.58 * fraction, `Speaking: “${shortened(said)}”`);
    });
    result = await Promise.race([making, cancelling]);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't make the voice. Check your connection and try again.", 'warn');
    return;
  } finally {
    // The slot is shared with the preview, so it is emptied only if it still holds this call's own
    // function.
    if (ttsProgress.report === report) ttsProgress.report = null;
    progress.close();
  }
  await onDone(result, settings);
}

const PREVIEW_LENGTH = 200;

/** Says a little of the text, so that a voice can be chosen by ear. */
class VoicePreview {
  note = 'The voice model downloads once and runs on this device.';
  isBusy = false;
  private source: AudioBufferSourceNode | null = null;
  /**
   * Raised by every play and stop. A call that holds an older number is out of date and may no
   * longer change the note or make a sound.
   */
  private turn = 0;

  constructor(private readonly changed: () => void) {}

  async play({ text, lang, voice, speed }: TtsSettings): Promise<void> {
    // Silences what is still playing before the new number is taken; the other way round, stop
    // would make this call out of date at once.
    this.stop();
    const mine = ++this.turn;
    const tell = (note: string, isBusy = true) => {
      if (mine !== this.turn) return;
      this.note = note;
      this.isBusy = isBusy;
      this.changed();
    };
    const report = (fraction: number) => tell(`Downloading the voice model… ${fmtPercent(fraction)}`);
    tell('Making a preview…');
    ttsProgress.report = report;
    try {
      // A text without chunks gives undefined, for which the sample sentence of the language steps
      // in, or the English one.
      const [first = SAMPLE_SENTENCES[lang] ?? SAMPLE_SENTENCES['en']!] = ttsChunks(text);
      const said = await speakSentence(first.slice(0, PREVIEW_LENGTH), voice, Number(speed));
      // Checked again because the dialog may have been closed while the sentence was being made.
      if (mine !== this.turn) return;
      this.start(said);
      tell('Playing the preview.', false);
    } catch {
      tell("Couldn't load the voice. Check your connection.", false);
    } finally {
      if (ttsProgress.report === report) ttsProgress.report = null;
    }
  }

  private start({ audio, sampling_rate: sr }: Utterance): void {
    const buffer = audioBufferOf({ ch: [audio], sr });
    // Such a node can be started only once, so each preview gets a new one.
    this.source = new AudioBufferSourceNode(getAudioContext(), { buffer });
    this.source.connect(masterOutput());
    this.source.start();
  }

  stop(): void {
    this.turn++;
    // There is no source before the first preview; one that has already ended may be stopped again
    // without an error.
    this.source?.stop();
    this.source = null;
  }
}
