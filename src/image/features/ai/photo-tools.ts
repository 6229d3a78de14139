/** Another sky, another background and colours for old photos: where they are started from. */
import { html } from 'lit-html';
import { fieldRow, lacksAi, noAiNote, openDialog } from '../../../shell';
import { type DesignLayer, openPhoto, type PhotoAiTool } from '../../core';
import { imColorize, imNewBackground, imReplaceSky } from './on-demand';

/**
 * Connects the photo tools that need the cloud AI with the functions that do the work. Sky and
 * background first ask for a prompt in a shared dialog, which passes it on together with the
 * photo; colourising needs no words and starts directly. The tools are given a layer, while the
 * two exported starters take a file, open it as a photo and then go the same way.
 */
type Presets = readonly (readonly [label: string, prompt: string])[];

/**
 * The label stands on the chip; the longer text is what `run` gets, just as if the user had typed
 * it.
 */
const SKY_PRESETS: Presets = [
  ['Blue sky', 'clear bright blue sky with soft white clouds, daytime, photo'],
  ['Sunset', 'golden sunset sky with orange and pink clouds, photo'],
  ['Dramatic', 'dramatic stormy sky with dark clouds and sun rays, photo'],
  ['Night', 'night sky full of stars and the milky way, photo'],
  ['Pastel', 'soft pastel dawn sky, pink and lavender, photo'],
];

const BG_PROMPT_PRESETS: Presets = [
  ['Beach', 'sunny tropical beach with turquoise sea'],
  ['City', 'modern city street at golden hour, softly blurred'],
  ['Studio', 'clean photo studio backdrop with soft gradient light'],
  ['Forest', 'green forest with soft sunlight'],
  ['Office', 'bright modern office, softly blurred'],
];

/** One press for what is often wanted, or the user's own words. */
function promptPresetDialog(title: string, presets: Presets, run: (prompt: string) => unknown): void {
  // Its refusal comes late: the photo is cut out first, by another model.
  const disabled = lacksAi('image');
  // The chips lie in the body, where no `end` is handed to them, so they close the dialog with
  // `close`. `ov` serves to find the text field later.
  const { ov, close } = openDialog({
    title,
    width: 480,
    body: html`<div class="fields">${noAiNote('image')}<div class="chips">${presets.map(([label, prompt]) => {
      const choose = () => {
        close();
        run(prompt);
      };
      return html`<button class="chip" ?disabled=${disabled} @click=${choose}>${label}</button>`;
    })}</div>${fieldRow(
      'Or describe your own',
      html`<input id="ippQ" maxlength="1000" autocomplete="off" placeholder="e.g. a sunny beach with palm trees">`,
      'ippQ',
    )}</div>`,
    buttons: [
      { label: 'Cancel', onClick: (end) => end() },
      {
        label: 'Make it',
        cls: 'primary',
        disabled,
        onClick(end) {
          // What is typed is kept nowhere but in the field itself, so it is read before the dialog
          // ends.
          const field = ov.querySelector<HTMLInputElement>('#ippQ')!;
          const prompt = field.value.trim();
          // Returning without `end` keeps the dialog open, so a prompt of nothing but spaces never
          // reaches `run`.
          if (!prompt) {
            field.focus();
            return;
          }
          end();
          run(prompt);
        },
      },
    ],
  });
}

/**
 * The photo is fixed when the dialog opens; selecting another layer in the meantime doesn't change
 * which one is worked on.
 */
const askForSky = (photo: DesignLayer) =>
  promptPresetDialog('Replace the sky', SKY_PRESETS, (prompt) => imReplaceSky(photo, prompt));

const askForBackground = (photo: DesignLayer) =>
  promptPresetDialog('New background', BG_PROMPT_PRESETS, (prompt) => imNewBackground(photo, prompt));

/**
 * `run` of the first two returns as soon as the dialog is open, with no promise for the finished
 * picture; `imColorize` returns one for its work.
 */
export const CLOUD_TOOLS: readonly PhotoAiTool[] = [
  { id: 'bgnew', order: 300, label: 'New background', cloud: true, run: askForBackground },
  { id: 'sky', order: 800, label: 'Replace sky', cloud: true, run: askForSky },
  { id: 'color', order: 900, label: 'Colourise', cloud: true, run: imColorize },
];

/**
 * Resolves once the dialog is shown, not when the sky is done. Without a photo from `openPhoto`,
 * nothing is asked.
 */
export async function startWithSky(file: File): Promise<void> {
  const photo = await openPhoto(file);
  if (photo) askForSky(photo);
}

/**
 * Has no dialog in between, so its promise lasts until the colouring has ended.
 */
export async function startColourising(file: File): Promise<void> {
  const photo = await openPhoto(file);
  if (photo) await imColorize(photo);
}
