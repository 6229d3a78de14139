/** One tip per view for people who see it for the first time. */
import { html, nothing, render } from 'lit-html';
import * as v from 'valibot';
import {
  byId,
  type Close,
  isTouchScreen,
  listen,
  modifierKey,
  readSetting,
  type SettingKey,
  writeSetting,
} from '../../base';
import { onRoute, VIEW_SECTIONS, type ViewKey } from '../current-view';
import { views } from '../views';

const settingOf = (view: ViewKey): SettingKey => `velmoran.tip.${view}`;
// "1" as it has always been kept: a text or a number, depending on who reads it.
const isSeen = (view: ViewKey) => readSetting(settingOf(view), v.unknown(), null) !== null;

let hideTip: Close = () => {};
let shown: ViewKey | null = null;

/** A line over the view, which makes room for it: nobody's work lies under it. */
function showViewTip(view: ViewKey): void {
  // A view that has to be loaded is told twice: when it shows, and when it is there.
  if (shown === view) return;
  hideTip();
  // Pictures and tests of the program are taken without tips, unless they ask for them.
  if (navigator.webdriver && !new URLSearchParams(location.search).has('uxtips')) return;
  const tip = views.find(view)?.tip;
  if (!tip || isSeen(view)) return;
  const section = byId(VIEW_SECTIONS[view]);
  const page = section.parentElement!;
  const element = document.createElement('div');
  element.className = 'uxtip';
  element.setAttribute('role', 'status');
  const gotIt = () => {
    writeSetting(settingOf(view), 1);
    hideTip();
  };
  render(
    html`<p><b>Tip</b> ${tip(isTouchScreen())}${
      isTouchScreen() ? nothing : html` Press <kbd class="cap">${modifierKey()}+K</kbd> to find any tool.`
    }</p><button class="btn" @click=${gotIt}>Got it</button>`,
    element,
  );
  page.prepend(element);
  shown = view;
  // Who has done something needs no tip, only the room. Ways to other views don't count.
  const pressed = ({ target }: Event) => {
    const button = target instanceof Element ? target.closest('button, select, input') : null;
    if (button && !button.closest('[data-go]')) gotIt();
  };
  const used = [listen(section, 'click', pressed), listen(section, 'drop', gotIt)];
  const size = new ResizeObserver(() => page.style.setProperty('--top', `${section.offsetTop}px`));
  size.observe(element);
  hideTip = () => {
    shown = null;
    size.disconnect();
    for (const stop of used) stop();
    element.remove();
    page.style.removeProperty('--top');
  };
}

export function installViewTips(): void {
  onRoute(showViewTip);
}
