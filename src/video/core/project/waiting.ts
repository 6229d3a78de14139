/**
 * Finished videos that couldn't be opened: the open one can't be stored, and the user didn't want to lose it. They may have
 * taken minutes to make, so they stay at hand over the editor.
 */
import { html, type TemplateResult } from 'lit-html';
import { currentView, icon, listen, showToast } from '../../../shell';
import { vRefresh } from '../operations';

interface Waiting {
  readonly name: string;
  answer(isWanted: boolean): void;
}

let waiting: readonly Waiting[] = [];

/** Completes when the user opens the video after all: `false` when they don't want it. */
export function isStillWanted(name: string): Promise<boolean> {
  return new Promise((resolve) => {
    const one: Waiting = {
      name,
      answer(isWanted) {
        waiting = waiting.filter((other) => other !== one);
        vRefresh();
        resolve(isWanted);
      },
    };
    waiting = [...waiting, one];
    vRefresh();
    if (currentView() !== 'video') showToast(`“${name}” is kept in the video editor.`, 'tip');
  });
}

export const waitingVideos = (): TemplateResult[] =>
  waiting.map(
    ({ name, answer }) => html`<div class="note box failed" role="status">
      <span>“${name}” is ready. Export or save the open video, then open this one.</span>
      <button class="btn" @click=${() => answer(true)}>Open it</button>
      <button class="btn ghost icon" title="Discard it" aria-label="Discard it" @click=${() => answer(false)}>${icon('x')}</button>
    </div>`,
  );

export function keepWaitingVideos(): void {
  listen(window, 'beforeunload', (event) => {
    if (waiting.length > 0) event.preventDefault();
  });
}
