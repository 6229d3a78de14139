/*
 * Gives `showAiLimitNotice` its dialog, and uses the time kept in `AI_BUDGET` to show one for a
 * burst of refusals.
 */
import { html } from 'lit-html';
import { openDialog } from '../dialog';
import { AI_BUDGET, aiBudgetMessage, showAiLimitNotice } from './budget';

/** Several requests are refused at about the same time. */
const NOTICE_MS = 4000;

export function installLimitNotice(): void {
  showAiLimitNotice.provide((refusal) => {
    const now = Date.now();
    // A suppressed refusal leaves `shown` alone, so the wait counts from the last dialog and not
    // from the last refusal.
    if (now - AI_BUDGET.shown < NOTICE_MS) return;
    AI_BUDGET.shown = now;
    openDialog({
      title: 'Free AI limit reached',
      width: 440,
      body: html`<p>${aiBudgetMessage(refusal)}</p>
        <p class="hint">Velmoran keeps AI free by sharing a daily amount between everyone. Tools that run on your device, like captions, voices, background removal and stems, have no limit.</p>`,
      buttons: [{ label: 'OK', cls: 'primary', onClick: (close) => close() }],
    });
  });
}
