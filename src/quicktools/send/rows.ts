/** "Send to" in every editor, and the way back. */
import './send.css';
import { html, type TemplateResult } from 'lit-html';
import { sendToMixer } from '../../audio/dsp';
import {
  icon,
  later,
  listen,
  onRoute,
  publish,
  type ViewKey,
  type ViewPlace,
  viewParts,
  wingParts,
} from '../../shell';
import { endStaleLink, redrawLink, showReturnBar, stLink } from './link';
import { ST_DEST, ST_MAKE } from './tables';
import { type EditorKey, ST_EDITOR_VIEWS } from './types';

const bar = later(() => import('./return-bar'));
const dialog = later(() => import('./dialog'));
const mix = later(() => import('./editors/mix'));
const sending = later(() => import('./send'));

/**
 * Places without an entry here get no button. Both buttons carry data-stsend with the editor's
 * key, which is all that the click listener below goes by.
 */
const MARKUP: Partial<Record<ViewPlace, (editor: EditorKey) => TemplateResult>> = {
  export: (editor) =>
    html`<button class="btn" data-stsend=${editor} title="Send to another editor">${icon('sendto')}<span class="lbl">Send to</span></button>`,
  dock: (editor) => html`<button data-stsend=${editor}>${icon('sendto')}Send to</button>`,
};

/**
 * Adds one part for each place in MARKUP, so the song editor gets send-song-export and
 * send-song-dock, both in the view called music.
 */
function addButtons(editor: EditorKey, view: ViewKey): void {
  for (const [place, button] of Object.entries(MARKUP) as [
    ViewPlace,
    (editor: EditorKey) => TemplateResult,
  ][]) {
    viewParts.add({
      id: `send-${editor}-${place}`,
      view,
      place,
      // Runs at each drawing of the button, which makes it a moment to notice that the linked
      // editor has changed. The check waits in a microtask until the code that is drawing now has
      // run to its end.
      markup() {
        // An editor that has opened something else is drawn anew.
        if (stLink.ret?.src === editor) queueMicrotask(endStaleLink);
        return button(editor);
      },
    });
  }
}

export function addSendRows(): void {
  for (const [editor, view] of Object.entries(ST_EDITOR_VIEWS) as [EditorKey, ViewKey][]) {
    addButtons(editor, view);
  }
  wingParts.add(
    { id: 'sending clips', wing: 'audio', load: () => import('./editors/audio') },
    { id: 'sending tracks', wing: 'mix', load: () => import('./editors/mix') },
    { id: 'sent media', wing: 'video', load: () => import('./in-video') },
    { id: 'designs to send', wing: 'image', load: () => import('./in-image') },
  );
  // One sound with a `from` is enough to send the whole batch to receiveAgain. It gets `next` as
  // well, so that it can still add sounds in the usual way.
  sendToMixer.extend('sent again', (next) => async (sounds) => {
    if (sounds.some(({ from }) => from)) await mix.fn('receiveAgain')(sounds, next);
    else await next(sounds);
  });
  // One listener on the document serves buttons that are drawn later or drawn anew, too. A click
  // may land on the icon or the label, so closest looks upwards for the button.
  listen(document, 'click', (event) => {
    const button = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-stsend]') : null;
    if (!button?.dataset['stsend']) return;
    event.preventDefault();
    void dialog.fn('stOpenDialog')(button.dataset['stsend']);
  });
  // return-bar imports from link, and an import the other way would make a circle, so the drawing
  // is handed over here.
  showReturnBar.provide(bar.fn('drawReturnBar'));
  onRoute(redrawLink);
  publish('__studio', { stSend: sending.fn('stSend'), ST_DEST, ST_MAKE });
}
