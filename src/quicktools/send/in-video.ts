/** What the video editor tells of media that other editors sent. */
import { html, nothing } from 'lit-html';
import * as v from 'valibot';
import { icon } from '../../shell';
import { type MediaRecord, mediaFields, mediaNotes, renderBin } from '../../video/core';
import { openSourceEditor } from './edit-in';
import { editorName } from './editors/library';
import { type EditorKey, isEditor, ST_EDITOR_LABELS } from './types';
import { offerUsedVersions } from './versions';

/**
 * Media from a source that isn't listed here is judged by its kind instead.
 */
const SOURCES: readonly EditorKey[] = ['beats', 'keys', 'mix', 'song', 'image'];

function editorFor({ from, kind, missing }: MediaRecord): EditorKey | null {
  if (missing) return null;
  if (from && isEditor(from.src) && SOURCES.includes(from.src)) return from.src;
  // Sound that was imported without a known source opens in `audio`, while something sent from
  // `mix` has gone back there by the line above. A video without such a source has no editor, so
  // it gets no button.
  return ({ audio: 'audio', image: 'image', video: null } as const)[kind];
}

function note(media: MediaRecord) {
  const { from } = media;
  const editor = editorFor(media);
  // With an origin but no editor, as for sent media that is missing, only the "from" part is
  // drawn. `called` is null then, which does no harm because the title is used in the button
  // alone.
  if (!from && !editor) return null;
  const called = editor === 'image' ? 'Image editor' : editor && ST_EDITOR_LABELS[editor];
  const title = `Opens it in ${editor === 'image' ? 'the Image editor' : called}. Press Update when you're done and the video changes with it.`;
  return html`${from ? html`<span class="stfrom">from ${editorName(from.src)}</span>` : nothing}${
    editor
      ? html`<button class="stedit" data-stedit=${editor} title=${title} aria-label="Edit in ${called}: ${media.name}"
          @click=${(event: Event) => {
            event.stopPropagation();
            void openSourceEditor(editor, media);
          }}>${icon('link')}Edit in ${called}</button>`
      : nothing
  }`;
}

export function install(): void {
  // `importSent` fills these three from the item that was sent; the note and the choice of the
  // editor need only `src`.
  mediaFields.add({ id: 'from', schema: v.object({ key: v.string(), src: v.string(), name: v.string() }) });
  mediaFields.add({ id: 'openedAs', schema: v.string() });
  mediaNotes.add({ id: 'from', markup: note });
  // The offer comes before `next`, so the bin is drawn after it has run.
  renderBin.extend('versions that were sent', (next) => () => {
    offerUsedVersions();
    next();
  });
}
