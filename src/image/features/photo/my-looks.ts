/** Looks that the user has saved: they stand behind the others, wherever looks are offered. */
import { html } from 'lit-html';
import * as v from 'valibot';
import { hintText, icon, promptText, readSetting, showToast, writeSetting } from '../../../shell';
import {
  allLayers,
  DEFAULT_ADJ,
  editDesign,
  hasAdjust,
  IM,
  isPixelLayer,
  PHOTO_LOOKS,
  type PhotoAdjust,
  type PixelLayer,
  photoAdjust,
  type RightSection,
  refreshPanels,
  renderPagesStrip,
  toastWithUndo,
} from '../../core';

const KEY = 'velmoran.looks';
/**
 * Holds for typing and for reading: a stored look with a longer name is skipped.
 */
const LONGEST_NAME = 30;
const storedLook = v.tuple([v.pipe(v.string(), v.nonEmpty(), v.maxLength(LONGEST_NAME)), photoAdjust]);

const myLooks = () => PHOTO_LOOKS.filter(([, , whose]) => whose === 'mine');

/**
 * An own look of the same name is replaced where it stands; otherwise the new one goes to the end,
 * where `splice` finds nothing to remove. Looks that aren't `mine` never match, even with an equal
 * name.
 */
function putLook(name: string, adj: PhotoAdjust): void {
  const at = PHOTO_LOOKS.findIndex(([other, , whose]) => whose === 'mine' && other === name);
  PHOTO_LOOKS.splice(at < 0 ? PHOTO_LOOKS.length : at, 1, [name, adj, 'mine']);
}

export function readMyLooks(): void {
  // Each look is checked by itself, so a damaged one is skipped and the others still load. Reading
  // again makes no duplicates, as `putLook` replaces by name.
  for (const look of readSetting(KEY, v.array(v.unknown()), [])) {
    const read = v.safeParse(storedLook, look);
    if (read.success) putLook(read.output[0], read.output[1] as PhotoAdjust);
  }
}

/**
 * Zero, false, an empty text and an empty list count as unset, so a look holds only what was
 * really changed.
 */
const hasValue = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value));

async function saveMyLook({ adj }: PixelLayer): Promise<void> {
  // A deep copy, so the look shares no lists or objects with the photo.
  const look = structuredClone(
    Object.fromEntries(Object.entries(adj ?? {}).filter(([, value]) => hasValue(value))),
  ) as PhotoAdjust;
  if (!hasAdjust(look)) {
    showToast('Change some adjustments or filters first, then save them as a look.');
    return;
  }
  // Another tab may have saved some since.
  readMyLooks();
  // With two own looks the suggestion is “My look 3”.
  const usual = `My look ${myLooks().length + 1}`;
  const typed = await promptText('Save this look', usual, {
    ...{ id: 'imLkN', label: 'Name', longest: LONGEST_NAME, mayBeEmpty: true },
    hint: hintText(
      'It shows up with the other looks, so you can put it on any photo with one click, or on a whole folder with Edit many photos.',
    ),
  });
  // Null ends it without saving, while an empty answer takes the suggested name.
  if (typed === null) return;
  const name = typed || usual;
  putLook(name, look);
  // Writes pairs without the mark `mine`, the form that `storedLook` expects. The whole list is
  // written, which is why looks from other tabs are read in first.
  const isKept = writeSetting(
    KEY,
    myLooks().map(([other, own]) => [other, own]),
  );
  refreshPanels();
  if (isKept) showToast(`Saved “${name}”.`);
  else showToast(`“${name}” can be used until you close this page: this browser couldn't keep it.`, 'warn');
}

function useLookOnAll(photo: PixelLayer): void {
  // Without an open design the list is empty, and the message below is shown.
  const others = (IM.doc ? allLayers(IM.doc) : []).filter(isPixelLayer).filter((other) => other !== photo);
  if (others.length === 0) {
    showToast('There are no other photos in this design.');
    return;
  }
  editDesign(() => {
    // Replaces what the other photo had, as fields that the source lacks go back to their
    // defaults. Each photo gets its own copy, so later changes to one don't reach the rest.
    for (const other of others) other.adj = { ...DEFAULT_ADJ, ...structuredClone(photo.adj) };
  });
  renderPagesStrip();
  toastWithUndo(`Used on ${others.length} more photo${others.length > 1 ? 's' : ''}.`);
}

export const LOOK_ACTIONS: RightSection = {
  id: 'my looks',
  // Right below the looks.
  order: 410,
  // `body` treats the layer as a pixel layer without checking, and relies on this condition.
  when: ({ layer }) => isPixelLayer(layer ?? undefined),
  body: ({ layer }) => html`<div class="btnrow fill">
    <button class="btn" data-im24="save" title="Keep these adjustments and filters as a look you can use again"
      @click=${() => saveMyLook(layer as PixelLayer)}>${icon('star')}Save as my look</button>
    <button class="btn" data-im24="all" title="Give every photo in this design the same adjustments"
      @click=${() => useLookOnAll(layer as PixelLayer)}>Use on all photos</button></div>`,
};
