/** New titles and shapes. */
import { freeLane } from '../items';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import type { TextItem } from '../types';
import { openSheet } from '../view/sheet';
import { defaultTextXf, nextItemId, normItem, VX } from '../vx';

const TITLE_SECONDS = 3;
/** The inspector needs a moment to show the text box. */
const FOCUS_MS = 50;

/** Adds a title at the playhead and selects it for typing. */
export function vAddText(more: Partial<TextItem> = {}): void {
  edit(() => {
    const start = more.start ?? VX.time;
    const dur = more.dur ?? TITLE_SECONDS;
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
    if (!(box instanceof HTMLTextAreaElement || box instanceof HTMLInputElement)) return;
    // On a phone the settings are put away.
    if (!box.checkVisibility()) openSheet('vprops');
    box.focus({ preventScroll: true });
    box.select();
    // The settings may still be scrolled to where the last clip was changed.
    const settings = document.getElementById('vProps');
    if (settings) settings.scrollTop = 0;
  }, FOCUS_MS);
}
