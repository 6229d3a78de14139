/** "Design it for me": some words become a plan, the plan becomes designs to pick from. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { hintText, imAiImage, isCancel, noAiNote, openDialog, showToast } from '../../../shell';
import {
  addBitmap,
  type BuiltPage,
  decodeToCanvas,
  dropBitmap,
  IM,
  imAll,
  imRender,
  imStartDoc,
  newId,
  pageReady,
  scaledCanvas,
  scheduleDesignSave,
} from '../../core';
import { buildDesignOption, type DesignOption, imDesignOptions } from './options';
import { type DesignPlan, imDesignFromPrompt } from './plan';

const EXAMPLES = [
  'Instagram post for a summer sale, 30% off everything',
  'YouTube thumbnail: I tried 10 gas station snacks',
  'Poster for a jazz night on Friday 21 March',
  'Logo for a coffee roaster called Little Bean',
  'Wedding invitation for Clara and Theo, Saturday 14 June',
];

/**
 * The longer side of a preview: a page of 1080 × 1350 is scaled by 300 / 1350, to 240 × 300.
 */
const PREVIEW_SIDE = 300;
/** Lasts only while the previews are drawn. */
const PREVIEW_PICTURE = '__aipic';
const LONGEST_NAME = 50;

interface Picture {
  readonly canvas: HTMLCanvasElement;
  readonly file: Blob;
}

/**
 * What a finished run leaves for the buttons. If `picture` is null, the plan's `image_prompt` has
 * been emptied too, so the options were built without places for photos.
 */
interface Result {
  readonly plan: DesignPlan;
  readonly options: readonly { option: DesignOption; preview: HTMLCanvasElement }[];
  readonly picture: Picture | null;
}

async function makePicture(wish: string, signal: AbortSignal): Promise<Picture> {
  const file = await imAiImage(wish, 'professional, high quality', 1, signal);
  return { file, canvas: await decodeToCanvas(file) };
}

/**
 * The picture is added before the page is built, because `buildDesignOption` looks its size up by
 * `id` to crop it. Without a picture it passes null, and no bitmap is added.
 */
function build(option: DesignOption, picture: Picture | null, id: string): BuiltPage {
  if (picture) addBitmap(picture.canvas, id, picture.file);
  return buildDesignOption(option, picture && id);
}

/**
 * Calls must not overlap, as they all use the one id `PREVIEW_PICTURE`. `run` therefore waits for
 * each preview before it starts the next.
 */
async function drawPreview(option: DesignOption, picture: Picture | null): Promise<HTMLCanvasElement> {
  const { W, H } = option;
  // Lines break where they should only once the fonts are there.
  await pageReady(buildDesignOption(option, null));
  // Built anew rather than reusing the page above, which was laid out before its fonts were there.
  const page = build(option, picture, PREVIEW_PICTURE);
  const scale = PREVIEW_SIDE / Math.max(W, H);
  const canvas = scaledCanvas({ w: W, h: H }, scale);
  imRender(canvas.getContext('2d')!, { w: W, h: H, ...page }, { scale, full: true });
  // The canvas already holds the pixels, so the shared id can be given up for the next preview.
  dropBitmap(PREVIEW_PICTURE);
  return canvas;
}

async function useOption(option: DesignOption, { plan, picture }: Result): Promise<void> {
  const { W, H } = option;
  // Nothing is added or replaced unless the new document was really started.
  if (!(await imStartDoc(W, H, plan.title.slice(0, LONGEST_NAME))) || !IM.doc) return;
  // A new id, since the one of the previews is dropped after each drawing and the document has to
  // keep its picture.
  Object.assign(IM.doc, build(option, picture, newId('b')));
  imAll();
  scheduleDesignSave();
  showToast(hintText('Here it is. Click anything to change it.'));
}

/**
 * The state lives in this closure for as long as the dialog is open, and `update` draws it again.
 * One `AbortController` serves all runs, so closing the dialog ends whatever is under way.
 */
export function openDesignDialog(prompt = ''): void {
  const asked = new AbortController();
  let status = '';
  let isRunning = false;
  let result: Result | null = null;
  let last = { wish: '', round: 0 };

  const box = () => ov.querySelector<HTMLTextAreaElement>('#idWish')!;
  const show = (text: string) => {
    status = text;
    update();
  };

  const run = async () => {
    const wish = box().value.trim();
    // The disabled button isn't enough: Enter in the text field gets here as well.
    if (isRunning) return;
    if (!wish) {
      box().focus();
      return;
    }
    const { signal } = asked;
    isRunning = true;
    result = null;
    show('Planning the design…');
    try {
      let plan = await imDesignFromPrompt(wish, signal);
      show(plan.image_prompt ? 'Making the picture…' : 'Laying it out…');
      let picture: Picture | null = null;
      let missing = '';
      if (plan.image_prompt) {
        // A failed picture doesn't end the run; the designs are made without one and the reason is
        // shown with them. Only when the dialog was closed does `throwIfAborted` pass the failure
        // on to the outer `catch`.
        picture = await makePicture(plan.image_prompt, signal).catch((error: Error) => {
          signal.throwIfAborted();
          missing = `Without a picture this time. ${isCancel(error) ? '' : error.message}`;
          return null;
        });
      }
      // Empty places for photos would make poor designs.
      if (!picture) plan = { ...plan, image_prompt: '' };
      // The same wish again counts up, 0, 1, 2, which gives other combinations of layout, palette
      // and fonts; a different wish starts at 0. A plan that fails never gets here and so uses up
      // no round.
      last = { wish, round: wish === last.wish ? last.round + 1 : 0 };
      const options = imDesignOptions(plan, undefined, last.round);
      const drawn: Result['options'][number][] = [];
      for (const option of options) {
        drawn.push({ option, preview: await drawPreview(option, picture) });
        // Drawing a preview doesn't take the signal, so it is checked between them.
        signal.throwIfAborted();
      }
      result = { plan, options: drawn, picture };
      status = missing;
    } catch (error) {
      // The dialog is gone, so there is nothing left to tell or redraw.
      if (signal.aborted) return;
      status = isCancel(error) ? '' : (error as Error).message || "Couldn't make that design.";
    } finally {
      // Must come before the last `update`, or the buttons would be drawn disabled and stay so.
      isRunning = false;
    }
    update();
  };

  const choices = (made: Result): TemplateResult => {
    // Closing aborts the signal, which does no harm here: the run is over, and `useOption` works
    // with what it was handed.
    const choose = (option: DesignOption) => {
      close();
      void useOption(option, made);
    };
    // The previews are finished canvases, so `ref` puts them into their buttons. It may also be
    // called without an element, hence the `?.`.
    return html`<div class="idpick">${made.options.map(
      ({ option, preview }) =>
        html`<button title="Use this design" aria-label="Use this design" @click=${() => choose(option)}
          ${ref((button) => button?.replaceChildren(preview))}></button>`,
    )}</div>
    <p class="note">${made.plan.format || made.options[0]?.option.fmt}. Pick one to edit it, or press Design it again for new ideas.</p>`;
  };

  const tryExample = (example: string) => {
    if (isRunning) return;
    box().value = example;
    void run();
  };
  const examples = () =>
    html`<div class="chips idtry">${EXAMPLES.map(
      (example) =>
        html`<button class="chip" ?disabled=${isRunning} @click=${() => tryExample(example)}>${example}</button>`,
    )}</div>`;
  const pressed = (event: KeyboardEvent) => {
    // Shift+Enter still makes a new line, and the Enter that confirms a word in an input method
    // must not start a run.
    if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return;
    event.preventDefault();
    void run();
  };

  const { ov, close, update } = openDialog({
    title: 'Design it for me',
    width: 720,
    sub: 'Say what it is for, and any details like dates, prices or names. You get several designs to pick from, all fully editable.',
    body: () => html`${noAiNote('text')}<textarea id="idWish" rows="3" aria-label="What it is for" .defaultValue=${prompt} @keydown=${pressed}
        placeholder="Instagram post for my bakery's grand opening this Saturday at 9, first 50 customers get a free croissant"></textarea>
      ${result ? nothing : examples()}
      <div id="idOut" role="status">${status ? html`<p class="muted">${status}</p>` : nothing}</div>
      ${result ? choices(result) : nothing}`,
    buttons: () => [
      { label: 'Close', onClick: (end) => end() },
      { label: 'Design it', cls: 'primary', id: 'idGo', disabled: isRunning, onClick: () => void run() },
    ],
    onClose: () => asked.abort(),
  });
  // Only now, since `run` needs `ov` and `update`, which don't exist before `openDialog` has
  // returned.
  if (prompt) void run();
}
