/** The check before posting: a score, what it is made of, and a press for what can be mended. */
import { html, nothing } from 'lit-html';
import { icon, isCancel, openDialog, optionsHtml, showToast, withProgress } from '../../../../shell';
import { vDuration, vOpenExport, vPause } from '../../../core';
import { hearProject } from './listen';
import { isTall, type PlatformKey, POST_PLATFORMS } from './platforms';
import { checkRows, type PostCheckRow, scoreOf, verdictOf } from './rows';

/**
 * Listens to the project, then has the rows judged for one platform; `vCheck` passes them to
 * `showResult`, where each row can offer a fix. Choosing another platform closes the dialog and
 * goes through all of this again, listening included.
 */
function examine(platform: PlatformKey): Promise<PostCheckRow[]> {
  return withProgress('Checking your video', async (dialog, signal) => {
    dialog.set(0.15, 'Listening to the sound…');
    // Listening fills the bar from 0.15 to 0.55. Throwing in the callback is what stops the mixing
    // after a cancel.
    const heard = await hearProject((fraction) => {
      signal.throwIfAborted();
      dialog.set(0.15 + 0.4 * fraction);
    }).catch((error: unknown) => {
      // A cancel must get through, whatever error it caused on the way. Any other failure becomes
      // `null`, and the check goes on without the sound rows.
      signal.throwIfAborted();
      if (isCancel(error)) throw error;
      return null;
    });
    dialog.set(0.55, 'Looking at the first seconds…');
    return checkRows(platform, heard);
  });
}

export async function vCheck(platform: PlatformKey = isTall() ? 'tiktok' : 'youtube'): Promise<void> {
  if (vDuration() === 0) {
    showToast('Add a video first.');
    return;
  }
  vPause();
  try {
    showResult(platform, await examine(platform));
  } catch (error) {
    // Somebody who cancelled needs no message.
    if (!isCancel(error)) showToast("Couldn't finish the check.", 'warn');
  }
}

function showResult(platform: PlatformKey, rows: readonly PostCheckRow[]): void {
  // Counted once: a fix marks its row as done, but the score stays until the check runs again.
  const score = scoreOf(rows);
  const done = new Set<PostCheckRow>();
  const mend = async (row: PostCheckRow) => {
    // Marked before the wait, so the button can't be pressed twice while the fix runs.
    done.add(row);
    dialog.update();
    // What a fix can't do it says itself.
    const result = await Promise.resolve(row.fix?.action()).catch(() => false);
    // Only a plain `false` or a rejected promise brings the button back. A fix that returns
    // nothing, such as the one for loudness, counts as done.
    if (result !== false) return;
    done.delete(row);
    dialog.update();
  };
  const line = (row: PostCheckRow) =>
    html`<li class=${row.st}>
      <span class="mark" role="img" aria-label=${row.st === 'ok' ? 'Good' : 'To do'}>${row.st === 'ok' ? icon('check') : '!'}</span>
      <div><b>${row.title}</b><p>${row.detail}</p></div>
      ${
        row.fix
          ? html`<button class="btn" ?disabled=${done.has(row)} @click=${() => void mend(row)}>${done.has(row) ? 'Done' : row.fix.label}</button>`
          : nothing
      }
    </li>`;
  const choose = (event: Event) => {
    dialog.close();
    void vCheck((event.target as HTMLSelectElement).value as PlatformKey);
  };
  const names = Object.entries(POST_PLATFORMS).map(([key, { name }]) => [key, name] as const);
  const dialog = openDialog({
    title: 'Check before posting',
    width: 560,
    body: () => html`<div class="pchead">
        <output id="pcScore" aria-label="Score">${score}</output>
        <b id="pcVerdict">${verdictOf(score)}</b>
        <select id="pcPlat" aria-label="Where it goes" @change=${choose}>${optionsHtml(names, platform)}</select>
      </div>
      <ul class="pcrows">${rows.map(line)}</ul>`,
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Export',
        cls: 'primary',
        onClick(close) {
          close();
          void vOpenExport();
        },
      },
    ],
  });
}
