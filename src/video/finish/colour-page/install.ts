/*
 * Registers the colour page with the editor: its buttons, the page itself, its shortcuts and a
 * button in the inspector. Most actions go through functions that are fetched by name from a
 * module imported on demand, so those names must match what installColourTools provides. Nothing
 * is registered until installColourPage runs. The handlers look up the clip and the state when
 * they are used, not at registration.
 */
import { html } from 'lit-html';
import { later, publish } from '../../../shell';
import {
  closePage,
  inspectedClip,
  inspectorBlocks,
  isPageOpen,
  togglePage,
  type VideoKey,
  VX,
  videoKeys,
  videoTools,
  workPages,
} from '../../core';
import { histCurve } from './match-curve';
import { PAGE } from './state';

/**
 * The import stands inside a function, so evaluating this line doesn't load the tools yet.
 */
const tools = later(
  () => import('./colour-tools'),
  ({ installColourTools }) => installColourTools(),
);
const matchColour = tools.fn('vColorMatch');
const enter = tools.fn('enterColourPage');
const leave = tools.fn('leaveColourPage');
const pressKey = tools.fn('pressColourKey');

function matchShown(): void {
  const clip = inspectedClip();
  if (clip) void matchColour(clip);
}

const HEADING = 'Colour page';
/**
 * A row without help is a key that the help of a row above already covers, as 'alt+p' is by 'Alt+S
 * / P / L'. Each key must be spelled as in the PRESSES table of keys.ts; one that isn't found
 * there does nothing.
 */
const KEYS: readonly (readonly [keys: string, help?: readonly [keys: string, meaning: string]])[] = [
  ['alt+s', ['Alt+S / P / L', 'Add a serial, parallel or layer node']],
  ['alt+p'],
  ['alt+l'],
  ['ctrl+d', ['Ctrl+D', 'Turn the node on or off']],
  ['delete', ['Delete', 'Delete the node']],
  ['backspace'],
  ['w', ['W', 'Compare']],
  ['shift+d', ['Shift+D', 'Bypass']],
  ['arrowup', ['Up / Down', 'Previous or next clip']],
  ['arrowdown'],
  ['escape', ['Escape', 'Back to edit']],
];

function colourKeys(): VideoKey[] {
  return KEYS.map(([key, help]) => ({
    id: `colour-${key}`,
    // Before the editor's own.
    order: -1,
    keys: [key],
    // Keys such as Delete and the arrows belong to this page only while it is open.
    when: () => isPageOpen(PAGE),
    press: () => void pressKey(key),
    ...(help && { help: [HEADING, ...help] }),
  }));
}

export function installColourPage(): void {
  videoTools.add(
    {
      id: 'vCmp',
      place: 'picture',
      order: 500,
      icon: 'compare',
      title: 'Before and after',
      name: () => 'Compare before and after',
      press: () => tools.fn('toggleCompare')(),
      on: 'content',
      pressed: () => VX.compare === true,
      dock: [1410, 'Compare'],
    },
    {
      id: 'vScopeB',
      place: 'picture',
      order: 510,
      icon: 'scope',
      title: 'Scopes',
      press: () => tools.fn('toggleScopes')(),
      on: 'content',
      pressed: () => Boolean(VX.scopes),
      dock: [1420, 'Scopes'],
    },
    {
      id: 'vColourB',
      place: 'apart',
      icon: 'drop',
      label: 'Colour page',
      title: 'Colour page: nodes, wheels, curves, scopes',
      press: () => togglePage(PAGE),
      on: 'content',
      dock: [620, 'Colour'],
    },
  );
  workPages.add({
    id: PAGE,
    label: 'Colour',
    covers: ['tools', 'bin', 'props', 'tl', 'beside'],
    tab: { id: 'vColourTab', title: 'Colour page: nodes, wheels, curves, scopes' },
    markup: () => html`<div id="cpRoot"></div>`,
    search: {
      label: 'Colour page',
      icon: 'drop',
      text: 'Grade clips with nodes, wheels, curves and scopes',
      words: 'color colour grading grade correct nodes wheels curves qualifier key window stills scopes',
    },
    // If entering fails, for instance because the import did, the page is closed again; otherwise
    // the user would be left with an empty root over the editor.
    enter: () => void enter().catch(() => closePage(PAGE)),
    leave: () => void leave(),
  });
  videoKeys.add(...colourKeys());
  inspectorBlocks.add({
    id: 'match-colour',
    sec: 'color',
    order: 100,
    panels: ['video', 'photo'],
    body: () =>
      html`<div class="btnrow"><button class="btn" @click=${matchShown}>Match colour to another clip…</button></div>`,
  });
  publish('__velmoran', { vScopes: tools.fn('vScopes') });
  publish('__velmoranExtra', { vColorMatch: matchColour, clipHist: tools.fn('clipHist'), histCurve });
}
