/** Choosing a style for a new song, or describing it to the site's AI. */
import { html } from 'lit-html';
import * as v from 'valibot';
import { NOTE_NAMES } from '../../../audio/dsp';
import {
  aiText,
  byId,
  clamp,
  closeDialog,
  type DialogHandle,
  icon,
  isCancel,
  noAiNote,
  openDialog,
  parseAiJson,
  showToast,
} from '../../../shell';
import { KS, SCALE_LABELS } from '../state';
import { ksStartSong, type SongStart } from './start-song';
import { isSongStyle, SONG_STYLES, type SongStyleKey } from './styles';

/** As the model writes them. */
const KEYS = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'Ab', 'A', 'Bb', 'B'];

/**
 * The styles and keys come from the same tables that readSongIdea checks against, so the model is
 * offered what the reader accepts.
 */
const SYSTEM = `You are a music producer. Somebody describes a song; choose what fits it best. Reply with JSON only: {"style": one of ${Object.keys(
  SONG_STYLES,
)
  .map((key) => `"${key}"`)
  .join(', ')}, "bpm": a number, "key": one of ${KEYS.map((key) => `"${key}"`).join(
  ', ',
)}, "scale": "major" or "minor", "title": a short song title}`;

/**
 * A value of the wrong type counts as left out, so one bad field doesn't cost the whole answer.
 */
const text = v.fallback(v.optional(v.string()), undefined);
/**
 * A tempo may come as text: "120" becomes 120, while "fast" becomes NaN, fails the finite check
 * and counts as left out.
 */
const answerSchema = v.object({
  style: text,
  key: text,
  scale: text,
  title: text,
  bpm: v.fallback(v.optional(v.pipe(v.unknown(), v.transform(Number), v.finite())), undefined),
});

const anyKey = () => Math.floor(Math.random() * 12);

/** What an answer of the model comes to. What it left out or made up is as in the style. */
export function readSongIdea(reply: unknown): { style: SongStyleKey; start: SongStart } | null {
  const answer = v.safeParse(answerSchema, parseAiJson(reply));
  // Each field has its own fallback, so this is reached only when the reply isn't an object at
  // all.
  if (!answer.success) return null;
  const { key, scale = '', title, bpm } = answer.output;
  const style = isSongStyle(answer.output.style) ? answer.output.style : 'pop';
  // The place in the list is the key's number: "Eb" gives 3. A key that isn't spelled as in the
  // list gives -1, and so a random one.
  const at = KEYS.indexOf(key ?? '');
  return {
    style,
    start: {
      key: at < 0 ? anyKey() : at,
      bpm: clamp(Math.round(bpm ?? SONG_STYLES[style].bpm), 60, 180),
      scale: /minor/i.test(scale) ? 'minor' : /major/i.test(scale) ? 'major' : SONG_STYLES[style].scale,
      title: title?.trim(),
    },
  };
}

/**
 * What the dialog remembers lives in this call, so it outlasts each redrawing and starts afresh
 * with the next opening.
 */
export function ksStartSongDialog(): void {
  let keepsKey = false;
  let isThinking = false;
  const thinking = new AbortController();

  const start = (style: SongStyleKey, options: SongStart) => {
    closeDialog();
    void ksStartSong(style, options);
  };
  const describe = async () => {
    const field = byId<HTMLInputElement>('ksAiQ');
    const prompt = field.value.trim();
    // The disabled button doesn't stop Enter in the field, so a second request has to be turned
    // away here.
    if (isThinking) return;
    if (!prompt) {
      field.focus();
      return;
    }
    isThinking = true;
    // The dialog is declared further down, which works because this runs only on a press, after
    // openDialog has returned.
    dialog.update();
    let wasCancelled = false;
    // A failed request becomes null, just as a reply without a usable idea does; only the flag
    // tells a cancelled one apart, which gets no message.
    const idea = await aiText(SYSTEM, prompt, 120, 0.6, thinking.signal).then(readSongIdea, (error) => {
      wasCancelled = isCancel(error);
      return null;
    });
    // Whoever has closed the dialog wants no song any more.
    if (thinking.signal.aborted) return;
    if (idea) {
      start(idea.style, idea.start);
      return;
    }
    isThinking = false;
    dialog.update();
    if (!wasCancelled) showToast("Couldn't reach the AI. Pick a style instead.", 'warn');
  };
  const onKey = (event: KeyboardEvent) => {
    // While an input method is composing, Enter confirms the characters and must not send the
    // description.
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    void describe();
  };

  // It runs again at each update to show the button's state. The field and the checkbox have no
  // bound value, so what was typed or ticked stays.
  const body = () => html`
    <p class="muted">Pick a style and get drums, bass, chords and a melody that fit together. Every note can be changed afterwards.</p>
    <div class="ksstyles">${Object.entries(SONG_STYLES).map(
      ([key, { name, bpm, scale }]) => html`<button @click=${() =>
        start(key as SongStyleKey, keepsKey ? {} : { key: anyKey() })}>
        <b>${name}</b><small>${bpm} BPM · ${SCALE_LABELS[scale]}</small></button>`,
    )}</div>
    <h4>Or describe the song</h4>${noAiNote('text')}
    <div class="ksask">
      <input id="ksAiQ" aria-label="Describe the song" autocomplete="off" maxlength="300"
        placeholder="A dreamy song for a rainy night drive" @keydown=${onKey}>
      <button class="btn" id="ksAiGo" ?disabled=${isThinking} @click=${() => void describe()}>${icon('fx_ainr')}${
        isThinking ? 'Thinking…' : 'Make it'
      }</button>
    </div>
    <label class="check"><input type="checkbox" id="ksKeepKey" @change=${(event: Event) => {
      keepsKey = (event.target as HTMLInputElement).checked;
    }}>Keep the current key (${NOTE_NAMES[KS.key]})</label>`;
  const dialog: DialogHandle = openDialog({
    title: 'Start a song',
    width: 560,
    body,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    // Closing also ends a request under way; describe then finds the signal aborted and starts no
    // song.
    onClose: () => thinking.abort(),
  });
}
