/** What is edited here on its way into the shared design, and what others do on its way to the page. */
import { listen } from '../../../shell';
import {
  beforeOthersEdit,
  type DesignDocument,
  IM,
  imDraw,
  isDesignHeld,
  movedPart,
  packedDesign,
  refreshPanels,
  renderRightPanel,
  scheduleDesignSave,
  selectedLayers,
  sharedPart,
  whileTypingRests,
} from '../../core';
import { collabIdentity, IMC, namePages, sendCollab } from './collab';
import { documentOf, showShared } from './messages';
import {
  fetchRoomBitmaps,
  isBeingPainted,
  missedFor,
  publishDesign,
  unsentFiles,
  uploadBitmaps,
} from './room-files';
import type { SharedCopy } from './shared-copy';

const PUBLISH_MS = 4000;
const PANELS_MS = 300;
/** Pictures are sent before the edit that shows them, and fetched before it is shown: but not at any price. */
const PATIENCE_MS = 3000;
/** A connection that is silent for so long has gone, whatever the browser thinks. */
const SILENCE_MS = 10_000;

/** Something may have been edited since the last look. */
let isTouched = true;
let sentAt = 0;
let heldSince: number | null = null;
let publishTimer: ReturnType<typeof setTimeout> | undefined;
let panelTimer: ReturnType<typeof setTimeout> | undefined;

export function touchDesign(): void {
  isTouched = true;
}

/** Takes in what was edited here. */
export function look(): void {
  const { copy } = IMC;
  if (!isTouched || !IM.doc || !copy || IM.doc.room !== IMC.code) return;
  isTouched = IM.drag !== null;
  // While somebody drags, the selected layers are all that changes, or nearly so. The rest is seen to at the end.
  const moved = IM.drag && movedPart(IM.doc, copy.shown, selectedLayers());
  if (!moved) namePages();
  copy.look(moved ?? sharedPart(IM.doc, copy.shown));
}

function applyRemoteDoc(copy: SharedCopy, doc: DesignDocument): void {
  const missing = fetchRoomBitmaps(copy.latest);
  if (missing.some((id) => missedFor(id) < PATIENCE_MS)) return;
  beforeOthersEdit();
  showShared(doc, copy.catchUp(), copy.takeMixed());
  // A field has all of a text: the next letter that is typed there would take away what others have written in it.
  renderRightPanel();
  imDraw();
  scheduleDesignSave();
  clearTimeout(panelTimer);
  panelTimer = setTimeout(() => {
    // Whatever is held refreshes them at its end.
    if (IM.doc && !isDesignHeld()) refreshPanels();
  }, PANELS_MS);
}

export function sendEdit(copy: SharedCopy, room: string): void {
  if (!copy.hasNews) return;
  const files = unsentFiles(copy.latest);
  if (files.some(isBeingPainted)) return;
  if (files.length > 0) {
    uploadBitmaps(room, copy.latest);
    heldSince ??= Date.now();
    if (Date.now() - heldSince < PATIENCE_MS) return;
  }
  heldSince = null;
  const edit = copy.next();
  if (!edit) return;
  const { design, ...about } = edit;
  const { head } = copy;
  const content = head ? { edit: packedDesign(design, head.design) } : { doc: documentOf(design) };
  sendCollab({ t: 'doc', from: collabIdentity().id, ...about, ...content });
  sentAt = Date.now();
  clearTimeout(publishTimer);
  publishTimer = setTimeout(() => void publishDesign(room).catch(() => {}), PUBLISH_MS);
}

let composing: EventTarget | null = null;

/** In Japanese, say, a word is put together from what is typed. A field that changes meanwhile has both in the end. */
export function watchComposing(): void {
  listen(document, 'compositionstart', ({ target }) => {
    composing = target;
  });
  listen(document, 'compositionend', () => {
    composing = null;
  });
}

/** Takes in what was edited here, and shows what others have done. */
export function meetDesign(): void {
  const { copy } = IMC;
  if (!IM.doc || !copy || IM.doc.room !== IMC.code) return;
  look();
  const isComposing = composing !== null && composing === document.activeElement;
  if (copy.latest === copy.shown || isComposing) return;
  const { doc } = IM;
  if (isDesignHeld()) whileTypingRests(() => applyRemoteDoc(copy, doc));
  else applyRemoteDoc(copy, doc);
}

/** The room should have answered by now. */
export const isAnswerLate = (copy: SharedCopy) => copy.isWaiting && Date.now() - sentAt > SILENCE_MS;

export function stopSending(): void {
  clearTimeout(publishTimer);
  heldSince = null;
}
