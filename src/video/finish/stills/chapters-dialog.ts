/*
 * Lists the chapters with a field for each name, and gives the list out as text to copy or save.
 * The list is made once on opening; typing changes those same objects as well as `VX.chapters`, so
 * both buttons give the newest names.
 */
import { html, nothing } from 'lit-html';
import { formatClock, openDialog, saveBlob, showToast, waitMs } from '../../../shell';
import { endGesture, takeSnapshot, VX, vRefresh, vSaveSoon } from '../../core';
import { type Chapter, chapterList, chapterText, chapterWarning } from './chapters';

const COPIED_MS = 1500;

/**
 * The button's label tells of success for a moment. When the clipboard refuses, the label stays
 * and a toast points to the other button.
 */
async function copy(text: string, button: HTMLElement): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    showToast('Copy blocked here. Use Save as text.', 'warn');
    return;
  }
  button.textContent = 'Copied';
  await waitMs(COPIED_MS);
  button.textContent = 'Copy';
}

/** All names that are typed while it is open are one step to undo. */
export function vChapters(): void {
  // Must be taken before the first name is typed, since `onClose` hands it to `endGesture` as the
  // state to go back to.
  const before = takeSnapshot();
  const chapters = chapterList();
  const warning = chapterWarning(chapters);
  const rename = (chapter: Chapter, name: string) => {
    chapter.name = name;
    // An emptied name is kept as an empty string, for which `chapterList` next time picks a name
    // itself.
    VX.chapters[chapter.key] = name;
    vSaveSoon();
  };
  const row = (chapter: Chapter, i: number) => html`<label class="chap"><time>${formatClock(chapter.t)}</time>
    <input type="text" aria-label="Chapter ${i + 1} name" .value=${chapter.name}
      @input=${(event: Event) => rename(chapter, (event.target as HTMLInputElement).value)}></label>`;
  openDialog({
    title: 'YouTube chapters',
    width: 480,
    sub: 'Each marker starts a chapter. Paste the list into your YouTube description.',
    body: html`<div id="chList">${chapters.map(row)}</div>
      ${warning ? html`<p id="chWarn" class="note warn">${warning}</p>` : nothing}`,
    buttons: [
      {
        label: 'Save as text',
        cls: 'left ghost',
        onClick: () => void saveBlob('Chapters.txt', new Blob([chapterText(chapters)], { type: 'text/plain' })),
      },
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Copy',
        cls: 'primary',
        id: 'chCopy',
        onClick: (_, __, button) => void copy(chapterText(chapters), button),
      },
    ],
    onClose() {
      if (endGesture(before)) vRefresh();
    },
  });
}
