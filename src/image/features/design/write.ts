/** Writes the words of a text anew, or in another language. */
import { html, type TemplateResult } from 'lit-html';
import { type AiReply, confirmDialog, isCancel, noAiNote, optionsHtml, showToast } from '../../../shell';
import {
  editDesign,
  endTyping,
  followLayer,
  IM,
  type RightSection,
  renderRightPanel,
  type TextLayer,
  tellGone,
  toastWithUndo,
  writeAnew,
} from '../../core';
import { designAiText } from './ai-words';

/**
 * For each action the label of its button, then the instruction that goes into the prompt. The
 * buttons stand in the order of these entries.
 */
const ACTIONS = {
  rewrite: ['Rewrite', 'Rewrite it in a fresh way with the same meaning and about the same length.'],
  shorter: ['Shorter', 'Make it clearly shorter, keep the key message.'],
  longer: ['Longer', 'Make it a bit longer and more vivid, but keep it suitable for a design.'],
  punchy: ['Punchier', 'Make it punchier and more exciting, like great ad copy.'],
  friendly: ['Friendlier', 'Make it warmer and friendlier.'],
  formal: ['More formal', 'Make it more formal and professional.'],
  fix: ['Fix spelling', 'Fix spelling, grammar and punctuation only. Change nothing else.'],
  caps: ['Headline', 'Turn it into a short catchy headline of at most 6 words.'],
} as const;

/**
 * Translating is no entry above, as its instruction depends on the chosen language; it has a
 * button of its own beside the list.
 */
type WriteAction = keyof typeof ACTIONS | 'translate';

const AI_WRITE_ACTIONS = Object.entries(ACTIONS).map(([key, [label]]) => [key as WriteAction, label] as const);

const AI_LANGUAGES = [
  ...['English', 'Dutch', 'German', 'French', 'Spanish', 'Italian', 'Portuguese', 'Turkish', 'Polish'],
  ...['Arabic', 'Japanese', 'Chinese', 'Korean', 'Hindi', 'Russian', 'Ukrainian', 'Swedish', 'Indonesian'],
] as const;

/**
 * Takes a plain string, else the field "text", else the first value there is. A number becomes its
 * digits, while an object, a list or nothing at all becomes an empty string, which imAiWrite turns
 * into an error.
 */
function textIn(reply: AiReply): string {
  const text = typeof reply === 'string' ? reply : (reply['text'] ?? Object.values(reply)[0]);
  return String(typeof text === 'object' ? '' : (text ?? '')).trim();
}

/** Around all of a text. Those around some of its words belong to it. */
const QUOTES = /^["“”]([^"“”]*)["“”]$/;

/**
 * Gives back words that are never empty, or throws. The language counts only for translating.
 */
export async function imAiWrite(
  { text }: Pick<TextLayer, 'text'>,
  action: WriteAction,
  language: string,
): Promise<string> {
  const task =
    action === 'translate' ? `Translate it into ${language}. Keep the tone.` : (ACTIONS[action]?.[1] ?? '');
  const system = `You edit text for graphic designs. ${task} Keep line breaks where they make sense. Reply with only the new text, no quotes, no explanation.`;
  const reply = textIn(await designAiText(system, text, 400, action === 'fix' ? 0.1 : 0.8));
  // Quotes around the whole reply go, unless the text had them itself: “Big sale” becomes Big
  // sale, but “Yes” or “No” stays, since the pattern allows no quotes in between.
  const written = QUOTES.test(text.trim()) ? reply : reply.replace(QUOTES, '$1');
  if (!written) throw new Error('The AI gave no text back. Try again.');
  return written;
}

/** What is being written, for the button that says so. */
let working: { readonly id: string; readonly action: WriteAction } | null = null;

/**
 * The first language of the list until one is chosen. It is read at the click, so a new choice
 * counts without drawing the panel again.
 */
const language = () => IM.aiLang ?? AI_LANGUAGES[0];

/**
 * Only one text is written at a time: working is set before the first wait, and further calls
 * return at once. The layer may change or go during each wait, so current is asked again after it.
 */
async function write(layer: TextLayer, action: WriteAction): Promise<void> {
  if (working) return;
  const { text: asked } = layer;
  const current = followLayer(layer);
  working = { id: layer.id, action };
  renderRightPanel();
  try {
    const written = await imAiWrite(layer, action, language());
    const before = current();
    if (before?.type !== 'text') {
      tellGone('text');
      return;
    }
    // Compared with the words that were sent, so that changes made during the wait are replaced
    // only with consent.
    const isSame = before.text === asked;
    const question = 'You changed it while the AI was writing. This takes the place of your changes:';
    if (!isSame && !(await confirmDialog('Use the new text?', `${question} “${written}”`, 'Use it'))) return;
    // The question was another wait, so the layer found before it may be out of date.
    const text = current();
    if (text?.type !== 'text') return;
    editDesign((doc) => writeAnew(text, written, doc));
    endTyping();
    toastWithUndo('Changed.');
  } catch (error) {
    // A cancelled request ends without a message.
    if (!isCancel(error)) showToast((error as Error).message, 'warn');
  } finally {
    // Runs after the early returns too. If working stayed set, every button would remain disabled
    // and each later call would be refused.
    working = null;
    renderRightPanel();
  }
}

function writing(layer: TextLayer): TemplateResult {
  const button = (action: WriteAction, label: string, style: string) => {
    // All the buttons are disabled while any text is being written, but the dots appear only on
    // the one for this action and this layer.
    const isAtWork = working?.action === action && working.id === layer.id;
    return html`<button class=${style} data-aw=${action} ?disabled=${working !== null || !layer.text.trim()}
      @click=${() => write(layer, action)}>${isAtWork ? '…' : label}</button>`;
  };
  const choose = ({ target }: Event) => {
    IM.aiLang = (target as HTMLSelectElement).value;
  };
  return html`${noAiNote('text')}<div class="chips">${AI_WRITE_ACTIONS.map(([action, label]) => button(action, label, 'chip'))}</div>
    <div class="idlang"><select id="imAiLang" aria-label="Language" @change=${choose}>${optionsHtml(
      AI_LANGUAGES.map((name) => [name, name] as const),
      language(),
    )}</select>${button('translate', 'Translate', 'btn')}</div>`;
}

export const WRITE: RightSection = {
  id: 'write',
  order: 250,
  title: 'Write with AI',
  // Lets only text layers through, which the cast in body relies on.
  when: ({ layer, tool }) => layer?.type === 'text' && tool === 'move',
  body: ({ layer }) => writing(layer as TextLayer),
};
