/** The keys of the clip maker. */
import {
  belongsToControl,
  byId,
  isCovered,
  isTyping,
  listen,
  query,
  shortcutKey,
  showToast,
  takeOffer,
} from '../../shell';
import { previewTime, seekPreview, togglePreview } from './preview';
import { ckSaveSoon } from './saved';
import { ckRenderList, ckSelect } from './select';
import { CK } from './state';

const FRAME = 1 / 30;

/** Selects the next clip in the order of time, or the one before. */
function step(way: 1 | -1): void {
  // Sorted as a copy, so the list itself keeps its order.
  const sorted = CK.clips.toSorted((a, b) => a.s - b.s);
  const at = sorted.findIndex(({ id }) => id === CK.sel);
  // With nothing selected, both ways lead to the first clip. Past either end there is no entry,
  // and the selection stays.
  const next = at < 0 ? sorted[0] : sorted[at + way];
  if (!next) return;
  ckSelect(next.id);
  query('.ckcard.cur')?.scrollIntoView({ block: 'nearest' });
}

export function deleteClip(): void {
  const at = CK.clips.findIndex(({ id }) => id === CK.sel);
  // The check for -1 matters: `splice(-1, 1)` would take out the last clip.
  const [clip] = at < 0 ? [] : CK.clips.splice(at, 1);
  if (!clip) return;
  const { media } = CK;
  // After the removal, the same index holds the following clip. If the last of three goes, the
  // second is selected; if none is left, nothing is.
  ckSelect((CK.clips[at] ?? CK.clips.at(-1))?.id ?? null);
  ckRenderList();
  ckSaveSoon();
  const undo = () => {
    // Once another video is open, the clip would land in the wrong list.
    if (CK.media !== media) return;
    CK.clips.splice(at, 0, clip);
    ckSelect(clip.id);
    ckRenderList();
    ckSaveSoon();
  };
  showToast('Clip deleted', '', { label: 'Undo', fn: undo });
}

const KEYS: Readonly<Record<string, (event: KeyboardEvent) => unknown>> = {
  ' ': () => togglePreview(),
  ArrowDown: () => step(1),
  ArrowUp: () => step(-1),
  ArrowLeft: ({ shiftKey }) => seekPreview(previewTime() - (shiftKey ? 1 : FRAME)),
  ArrowRight: ({ shiftKey }) => seekPreview(previewTime() + (shiftKey ? 1 : FRAME)),
  Delete: deleteClip,
  Backspace: deleteClip,
};

export function installKeys(): void {
  listen(document, 'keydown', (event) => {
    if (byId('view-clips').hidden || isCovered() || isTyping(event.target)) return;
    // Leaves here in any case, so that combinations such as Ctrl with an arrow aren't taken for
    // the plain key.
    if (event.ctrlKey || event.metaKey) {
      // There is no history here, only what the last message offers.
      if (shortcutKey(event) === 'z' && !event.shiftKey && takeOffer('Undo')) event.preventDefault();
      return;
    }
    const run = KEYS[event.key];
    if (!run || event.altKey || !CK.media) return;
    if (belongsToControl(event)) return;
    // Only now is the key surely used; before this, the browser keeps its own action, such as
    // scrolling.
    event.preventDefault();
    run(event);
  });
}
