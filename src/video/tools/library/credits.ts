/** Music that is free for a credit: the lines are kept with the project, and shown where it is exported. */
import { html, type TemplateResult } from 'lit-html';
import { showToast } from '../../../shell';
import { VX } from '../../core';

/** One line each. Belongs into the edit that brings the music. */
export function addMusicCredit(credit = ''): void {
  if (credit) VX.credits = [...new Set([...(VX.credits ?? []), ...credit.split('\n')])];
}

async function copy(text: string, told: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    showToast(told);
  } catch {
    showToast("The browser didn't allow copying. Select the text in the export dialog instead.", 'warn');
  }
}

export function tellOfCredit(credit: string): void {
  showToast(
    'Added. This track needs a credit in your video description; Velmoran shows it when you export.',
    '',
    { label: 'Copy credit', fn: () => void copy(credit, 'Credit copied') },
  );
}

const MOST_ROWS = 5;

/** For the export dialog. */
export function creditsNote(): TemplateResult | null {
  const credits = (VX.credits ?? []).filter(Boolean);
  if (credits.length === 0) return null;
  const text = ['Music:', ...credits].join('\n');
  return html`<div class="field" id="veCredits">
    <div class="frow"><label for="veCreditText">Credits for your description</label>
      <button class="btn" @click=${() => void copy(text, 'Credits copied')}>Copy credits</button></div>
    <textarea id="veCreditText" readonly rows=${Math.min(MOST_ROWS, credits.length + 1)} .value=${text}></textarea>
  </div>`;
}
