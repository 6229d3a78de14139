/** All kinds of shorts, each as a still of what it becomes. */
import { html } from 'lit-html';
import { openDialog, query, tileKeys, yieldToEventLoop } from '../../shell';
import { vPause } from '../../video/core';
import { paintedScene } from '../painted-scenes';
import { templates } from '../templates/later';
import type { ShortsFormat } from './format';
import { SHORTS_GROUPS, shortsFormat } from './formats';
import { loadPicture } from './pictures';
import { drawShortsFrame, previewFonts, type ShortsPreview, shortsPreview } from './preview';
import './shorts.css';
import { shortsTemplate } from './template';

/** When a short shows best what it is. */
function stillTime({ stillAt = 0.85 }: ShortsFormat, { total, n }: ShortsPreview): number {
  const row = total / n;
  // With 5 rows in 20 seconds, a row takes 4: 0.85 gives 3.4, late in the first row, while 'end'
  // gives 20 - 2.5 + 2.2 = 19.7. The cap of 2.2 keeps that still at least 0.3 seconds before the
  // end.
  return stillAt === 'end' ? total - 2.5 + Math.min(2.2, row) : row * stillAt;
}

export function pickFormat(choose: (format: ShortsFormat) => void): void {
  vPause();
  // Every key in the groups needs a format, as the lookup isn't checked. The position in this flat
  // list also decides which painted scene a still gets.
  const formats = SHORTS_GROUPS.flatMap(([, keys]) => keys.map((key) => shortsFormat(key)!));
  const card = (key: string) => {
    const format = shortsFormat(key)!;
    // Runs on a click only, when `dialog` below has long been assigned.
    const open = () => {
      dialog.close();
      choose(format);
    };
    return html`<button class="vvf" data-format=${key} @click=${open}><span class="short"><canvas width="216" height="384"></canvas></span>
      <b>${format.name}</b><small>${format.blurb}</small></button>`;
  };
  const dialog = openDialog({
    title: 'Make a viral short',
    sub: 'Type your list, add clips if you like, and the whole short is made for you: the animated list, countdowns, music and sound effects. No clips? Free stock clips are found for you.',
    width: 1040,
    body: html`<div class="vvall" @keydown=${tileKeys}>${SHORTS_GROUPS.map(
      ([heading, keys]) => html`<h3 class="vvh">${heading}</h3><div class="vvg">${keys.map(card)}</div>`,
    )}</div>`,
    buttons: [
      {
        label: 'All templates',
        cls: 'left',
        onClick(close) {
          close();
          void templates.fn('vTemplates')();
        },
      },
      { label: 'Close', onClick: (close) => close() },
    ],
  });
  void drawStills(formats, dialog.ov);
}

/** One after the other, so that the dialog can be used at once. */
async function drawStills(formats: readonly ShortsFormat[], dialog: HTMLElement): Promise<void> {
  for (const [i, format] of formats.entries()) {
    const [look] = format.looks;
    const template = shortsTemplate(format, look!);
    const list = { title: format.title, cta: format.cta, items: format.items };
    const ground = await loadPicture(paintedScene(i));
    // This first layout only serves to load the fonts. Text widths depend on them, so the preview
    // is laid out again below before it is drawn.
    await previewFonts(shortsPreview(template, list));
    // Cards carry the key from their group, so a format's `k` has to equal it, or its canvas isn't
    // found.
    const canvas = query<HTMLCanvasElement>(`[data-format="${format.k}"] canvas`, dialog);
    const surface = dialog.isConnected ? canvas?.getContext('2d') : null;
    // Closing the dialog during a wait ends the whole loop, not just this still.
    if (!surface) return;
    const preview = shortsPreview(template, list);
    // Every row gets the same scene; if it failed to load, the frame falls back to a gradient.
    const pictures = format.items.map(() => ground ?? undefined);
    drawShortsFrame(surface, 216, 384, preview, stillTime(format, preview), pictures, look!);
    await yieldToEventLoop();
  }
}
