/** New titles and markers. */
import { html } from 'lit-html';
import { type DialogHandle, openDialog } from '../../../shell';
import { freeLane } from '../items';
import { renderTimeline } from '../operations';
import { vSaveSoon } from '../project/autosave';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import type { TextItem } from '../types';
import { chapterKey, defaultTextXf, nextItemId, normItem, VX } from '../vx';

const TITLE_SECONDS = 3;
/** Two markers closer than this are one. */
const SAME_MARKER = 0.02;
/** The inspector needs a moment to show the text box. */
const FOCUS_MS = 50;

export function addText(more: Partial<TextItem> = {}): void {
  edit(() => {
    const start = more.start ?? VX.time;
    const dur = more.dur ?? TITLE_SECONDS;
    // The order matters: `more` replaces the usual looks above it, but not the id, which is always
    // new. Its lane only goes to `freeLane`, and its `xf` is laid over the defaults, so that a
    // partial one is enough.
    const item = normItem(
      {
        text: 'Your title',
        font: 'display',
        size: 'l',
        color: '#ffffff',
        style: 'shadow',
        pos: 'middle',
        align: 'center',
        anim: 'fade',
        ...more,
        id: nextItemId(),
        start,
        dur,
        lane: freeLane('text', start, start + dur, more.lane ?? 0),
        xf: { ...defaultTextXf(), ...more.xf },
      },
      'text',
    );
    VX.texts.push(item);
    vSelect({ kind: 'text', id: item.id });
  });
  if (more.shape || more.sticker) return;
  setTimeout(() => {
    const box = document.getElementById('vpText');
    // If the box isn't there by now, the title simply stays selected, with its text unchanged.
    if (!(box instanceof HTMLTextAreaElement || box instanceof HTMLInputElement)) return;
    box.focus({ preventScroll: true });
    // With all of the text selected, the first key typed replaces it.
    box.select();
  }, FOCUS_MS);
}

export function addMarker(): void {
  edit(() => {
    // With a marker at 5 seconds, nothing is added at 5.01, but one is at 5.03.
    if (VX.markers.some((marker) => Math.abs(marker - VX.time) < SAME_MARKER)) return;
    // Kept in order of time, since `renameMarker` finds a marker by its index. Without the
    // comparison, numbers would be sorted as text, with 10 before 9.
    VX.markers = [...VX.markers, VX.time].sort((a, b) => a - b);
  });
}

export function renameMarker(index: number): void {
  const marker = VX.markers[index];
  // Compared with undefined, because a marker at 0 seconds is a real one.
  if (marker === undefined) return;
  // Names hang on a key made from the marker's time, not on its index, so a marker added before
  // this one doesn't shift them.
  const key = chapterKey(marker);
  // Uses `dialog`, which is declared further down; that works because it runs only on a click or
  // Enter, when the dialog exists.
  const save = () => {
    const name = dialog.ov.querySelector<HTMLInputElement>('#mkN')?.value.trim();
    // A name of nothing but spaces counts as empty and removes the entry; the field then shows its
    // placeholder again, "Marker 2" for index 1.
    if (name) VX.chapters[key] = name;
    else delete VX.chapters[key];
    dialog.close();
    // The name is changed outside `edit`, so drawing and saving are asked for here.
    renderTimeline();
    vSaveSoon();
  };
  const dialog: DialogHandle = openDialog({
    title: 'Name this marker',
    width: 380,
    body: html`<div class="field"><div class="frow"><label for="mkN">Name</label></div>
      <input id="mkN" maxlength="60" placeholder=${`Marker ${index + 1}`} .value=${VX.chapters[key] ?? ''}
        @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && save()}></div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      { label: 'Save', cls: 'primary', onClick: save },
    ],
  });
  const field = dialog.ov.querySelector<HTMLInputElement>('#mkN');
  field?.focus();
  field?.select();
}
