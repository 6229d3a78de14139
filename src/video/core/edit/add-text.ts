/** New titles and shapes. */
import { freeLane } from '../items';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import type { TextItem } from '../types';
import { defaultTextXf, nextItemId, normItem, VX } from '../vx';
import { typeInText } from './type-in-text';

const TITLE_SECONDS = 3;

/** Adds a title at the playhead and selects it for typing. */
export function vAddText(more: Partial<TextItem> = {}): void {
  edit(() => {
    // Settled first, because the search for a free lane needs both: a usual title at 10 seconds
    // asks for room from 10 to 13.
    const start = more.start ?? VX.time;
    const dur = more.dur ?? TITLE_SECONDS;
    // What stands after `more` wins over it: the id is always new, and a wanted lane is only
    // handed to `freeLane`.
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
  // Runs after the edit, when the title is in the project and selected. Shapes and stickers skip
  // it.
  if (!more.shape && !more.sticker) typeInText('replaces');
}
