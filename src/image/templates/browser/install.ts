/** Where people look for a template, and what happens when they take one. */
import { html } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import {
  imUseTemplate,
  leftSections,
  leftTabs,
  renderTemplatesPanel,
  showDesignEditor,
  startSections,
  tplThumb,
} from '../../core';
import { TemplateFinder } from './finder';
import { watchOpenings } from './photos-first';
import { drawThumb } from './thumb';
import { useTemplate } from './use';

const isNarrow = () => innerWidth <= 560;
/**
 * Measured anew at each call, so a resized window counts the next time. Narrow windows begin with
 * 8 cards and add 16, others begin with 18 and add 36.
 */
const tplPageSize = () => (isNarrow() ? 8 : 18);

/** Letters would be ragged on canvases that are much larger than the cards. */
const CARD = { width: 440, mostHeight: 880, longerSideInTab: 220 };

export function installTemplateBrowser(): void {
  const start = new TemplateFinder({
    ids: {
      ...{ form: 'imTplSF', field: 'imTplQh', chips: 'imTplCats' },
      ...{ note: 'imTplNote26', grid: 'imTplHome', more: 'imTplMoreB' },
    },
    title: 'Templates',
    hint: () => 'Search templates, e.g. birthday, sale, menu',
    limit: 'tplLim',
    first: tplPageSize,
    more: () => 2 * tplPageSize(),
    moreLabel: 'Show more templates',
    isWhole: true,
    scrolls: 'imStart',
    // The width is 440 unless that makes the canvas too high. A page of 1080 × 1920 gets 440 ×
    // 782; one of 1000 × 3000 would be 1320 high, so it is held at 880 and its width shrinks to
    // 293.
    canvasSize(w, h) {
      const height = Math.min(CARD.mostHeight, Math.round((CARD.width * h) / w));
      return [Math.round((height * w) / h), height];
    },
    columns: () => (isNarrow() ? [140, 10, 2] : [190, 14, 6]),
    tellsSize: true,
  });
  const tab = new TemplateFinder({
    ids: {
      ...{ form: 'imTplF', field: 'imTplQ', chips: 'imTplKinds' },
      ...{ note: 'imTplNote', grid: 'imTplTab', more: 'imTplPanelMore' },
    },
    title: '',
    // Until the catalogue is there the count is empty, which would leave two spaces in a row.
    hint: (count) => `Search ${count} templates`.replace('  ', ' '),
    limit: 'tplPanelLim',
    first: () => 40,
    more: () => 60,
    moreLabel: 'Show more',
    isWhole: false,
    scrolls: 'imLeft',
    // Here the longer side is always 220: 1080 × 1920 becomes 124 × 220.
    canvasSize(w, h) {
      const factor = CARD.longerSideInTab / Math.max(w, h);
      return [Math.round(w * factor), Math.round(h * factor)];
    },
    columns: () => [90, 8, 3],
    tellsSize: false,
  });

  // Only openings that begin after this are waited for by the drawing of cards.
  watchOpenings();
  tplThumb.provide(drawThumb);
  imUseTemplate.provide(useTemplate);
  // Both places share this one entry; `home` tells which finder draws.
  renderTemplatesPanel.provide((into, { home = false } = {}) => (home ? start : tab).show(into));
  // The tab's element while it is on the page. lit calls the ref with undefined when the element
  // goes, which clears this, so nothing is drawn into a removed box.
  let inTab: HTMLElement | undefined;
  leftTabs.add({ id: 'templates', order: 0, icon: 'tpl', label: 'Templates' });
  leftSections.add({
    id: 'templates',
    tab: 'templates',
    order: 100,
    // A new function each time, so that it is called each time.
    body: () =>
      html`<div class="imtplbox" ${ref((into) => {
        inTab = into as HTMLElement | undefined;
        if (inTab) renderTemplatesPanel(inTab);
      })}></div>`,
  });
  startSections.add({
    id: 'templates',
    order: 400,
    body: () =>
      html`<section id="imSecTpl" class="imtplbox" ${ref(
        (into) => into && renderTemplatesPanel(into as HTMLElement, { home: true }),
      )}></section>`,
  });
  // On the start screen, something else may have been looked for.
  showDesignEditor.extend('templates of both places', (next) => (isOn) => {
    // The editor is switched first, then the tab catches up with the words and category it shares
    // with the start screen.
    next(isOn);
    if (isOn && inTab) renderTemplatesPanel(inTab);
  });
}
