/*
 * Adds captions, transcript and shapes to the editor's menus, panels and inspector, and publishes
 * much the same functions for page scripts. The transcript panel and the dialogs are fetched only
 * when something first calls them, while the word list, cut plan and translation come with this
 * module. Menus, buttons and scripts share the same deferred functions.
 */
import { html } from 'lit-html';
import * as v from 'valibot';
import { later, publish, type ScriptProgress, workForScript } from '../../../shell';
import { binTabs, captionMenu, inspectorBlocks, itemFields, type TextItem, textMenu, VX } from '../../core';
import { vAddTemplate } from './add-template';
import { trEntries, wordCutPlan } from './transcript/words';
import { trRoute } from './translate/languages';
import { translateList } from './translate/translate';

const transcript = later(
  () => import('./transcript'),
  ({ installTranscriptPanel }) => installTranscriptPanel(),
);
const dialogs = later(() => import('./dialogs'));

/**
 * Passed on as a function rather than a value, so the menu can ask again whenever captions come or
 * go.
 */
const hasCaptions = () => VX.texts.some(({ cap }) => cap);

export function installCaptionTools(): void {
  binTabs.add({ id: 'vTrPanel', label: 'Transcript', render: () => void transcript.fn('vTrRender')() });
  itemFields.add({ id: 'lang2', schema: v.string() });
  textMenu.add({
    id: 'shape',
    order: 200,
    group: 'shapes',
    icon: 'frame',
    label: 'Shape…',
    run: dialogs.fn('shapeDialog'),
  });
  const vCaptionStyle = dialogs.fn('vCaptionStyle');
  const vTranslate = dialogs.fn('vTranslate');
  captionMenu.add(
    {
      id: 'style',
      order: 300,
      icon: 'text',
      label: 'Caption style…',
      enabled: hasCaptions,
      run: vCaptionStyle,
    },
    {
      id: 'translate',
      order: 400,
      icon: 'link',
      label: 'Translate captions…',
      enabled: hasCaptions,
      run: vTranslate,
    },
  );
  inspectorBlocks.add({
    id: 'caption-styles',
    sec: 'text',
    panels: ['text'],
    // Titles are texts as well, so only the caption flag tells them apart.
    shown: ({ item }) => Boolean((item as TextItem).cap),
    body: () =>
      html`<div class="btnrow"><button class="btn" @click=${() => void vCaptionStyle()}>Caption styles…</button></div>`,
  });
  publish('__velmoran', {
    trEntries,
    wordCutPlan,
    vTrRender: transcript.fn('vTrRender'),
    vTrDelete: transcript.fn('vTrDelete'),
    vRemoveFillers: transcript.fn('vRemoveFillers'),
    hesitationRanges: transcript.fn('hesitationRanges'),
    highlightCurrentWord: transcript.fn('highlightCurrentWord'),
    vCaptionStyle,
    vAddTemplate,
  });
  // rows.ts publishes an empty object under this name beforehand; the members arrive here.
  publish('__velmoranAI', { vReadSpeech: transcript.fn('vReadSpeech'), vTranslate, trRoute });
  publish('__velmoranPlus', {
    // Scripts hand over plain callbacks, while translateList wants a progress function and a
    // signal; workForScript stands between them.
    translateList: (
      lines: readonly string[],
      from: string,
      to: string,
      progress?: ScriptProgress,
      isCancelled?: () => boolean,
    ) => workForScript(progress, isCancelled, (tell, signal) => translateList(lines, from, to, tell, signal)),
  });
}
