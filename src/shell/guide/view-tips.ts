/** One tip per view for people who see it for the first time. */
import { html, nothing, render } from 'lit-html';
import * as v from 'valibot';
import { isTouchScreen, modifierKey } from '../keys';
import { isCovered } from '../layers';
import { onRoute } from '../router';
import { readSetting, type SettingKey, writeSetting } from '../settings';
import { currentView, type ViewKey, views } from '../views';

const FIRST_MS = 2200;
const NEXT_MS = 1400;
/** While a dialog or the search lies over the view. */
const AGAIN_MS = 2500;

const settingOf = (view: ViewKey): SettingKey => `velmoran.tip.${view}`;
// "1" as it has always been kept: a text or a number, depending on who reads it.
const isSeen = (view: ViewKey) => readSetting(settingOf(view), v.unknown(), null) !== null;

let timer: ReturnType<typeof setTimeout> | undefined;
let shown: HTMLElement | null = null;

function hideTip(): void {
  shown?.remove();
  shown = null;
}

export function showViewTip(): void {
  clearTimeout(timer);
  // Pictures and tests of the program are taken without tips, unless they ask for them.
  if (navigator.webdriver && !new URLSearchParams(location.search).has('uxtips')) return;
  const view = currentView();
  const row = views.find(view);
  if (!row?.tip || isSeen(view)) return;
  if (isCovered() || shown) {
    timer = setTimeout(showViewTip, AGAIN_MS);
    return;
  }
  const element = document.createElement('div');
  element.className = 'uxtip';
  element.setAttribute('role', 'status');
  const gotIt = () => {
    writeSetting(settingOf(view), 1);
    hideTip();
  };
  render(
    html`<div><b>Tip</b><p>${row.tip(isTouchScreen())}${
      isTouchScreen()
        ? nothing
        : html` Press <kbd class="cap">${modifierKey()}</kbd> <kbd class="cap">K</kbd> to find any tool.`
    }</p></div><button class="btn" @click=${gotIt}>Got it</button>`,
    element,
  );
  document.body.append(element);
  shown = element;
}

export function installViewTips(): void {
  onRoute(() => {
    hideTip();
    clearTimeout(timer);
    timer = setTimeout(showViewTip, NEXT_MS);
  });
  timer = setTimeout(showViewTip, FIRST_MS);
}
