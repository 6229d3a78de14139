/** One tip per view for people who see it for the first time. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import * as v from 'valibot';
import { isTouchScreen, modifierKey } from '../keys';
import { isCovered } from '../layers';
import { onRoute } from '../router';
import { readSetting, type SettingKey, writeSetting } from '../settings';
import { currentView, isBuilt, type ViewKey } from '../views';

const click = () => (isTouchScreen() ? 'Tap' : 'Click');

const VIEW_TIPS: Readonly<Partial<Record<ViewKey, () => TemplateResult>>> = {
  audio: () =>
    html`Open a file, ${isTouchScreen() ? 'drag' : 'drag across the waveform'} to select a part, then pick an effect. With nothing selected, effects change the whole file.`,
  image: () =>
    html`Start from a size or a template, or open a photo. Double-${click().toLowerCase()} any text to change it.`,
  beats: () =>
    html`${click()} the squares to add drum hits, then press play. Presets give you a beat to start from.`,
  keys: () =>
    html`${click()} the grid to add notes and drag them longer. <b>Start a song</b> writes chords, bass and a melody for you.`,
  mix: () =>
    html`Add audio files as tracks. Drag a track to move it in time, and use each track’s slider for its volume.`,
  music: () => html`Open a song to see its tempo and key, loop a part and slow it down to practise.`,
  clips: () => html`Open a long video and Velmoran finds the best moments to turn into short clips.`,
};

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
  const tip = VIEW_TIPS[view];
  if (!tip || !isBuilt(view) || isSeen(view)) return;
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
    html`<div><b>Tip</b><p>${tip()}${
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
