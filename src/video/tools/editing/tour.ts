/** Four tips for people who open the video editor for the first time. */
import { html, render } from 'lit-html';
import * as v from 'valibot';
import { byId, clamp, currentView, isCovered, onRoute, readSetting, writeSetting } from '../../../shell';
import { vDuration } from '../../core';

const SEEN = 'velmoran.seen.vtour';
const LATER = 'later';
const AFTER_MS = 900;

/** The first element that shows is meant: on phones some stand in the dock, and settings open by a button there. */
const STEPS: readonly (readonly [targets: string, text: string, withDock?: string])[] = [
  ['#vAdd, [data-dock="vAdd"]', 'Add your videos, photos and music here, or drop files anywhere.'],
  [
    '.vtl',
    'Your timeline. Click a clip to trim it, change its speed, colour, sound and more.',
    'Your timeline. Tap a clip to trim it. Edit, below, opens its speed, colour, sound and more.',
  ],
  [
    '#uxmCreate, [data-dock="vAuto"]',
    'Create makes a whole video for you: from text, a ranking or quiz short, a template, or Auto edit on your own clips.',
  ],
  ['#vExport', 'Export when you are done. Check before posting tells you what to fix first.'],
];

let end = (): void => {};

function targetOf(selectors: string): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(selectors)].find(
    (element) => element.offsetParent !== null,
  );
}

function show(tip: HTMLElement, step: number): void {
  document.querySelector('.vtourat')?.classList.remove('vtourat');
  const next = STEPS.findIndex(([targets], i) => i >= step && targetOf(targets));
  const found = STEPS[next];
  const target = found && targetOf(found[0]);
  if (!found || !target) {
    end();
    return;
  }
  const isLast = !STEPS.slice(next + 1).some(([targets]) => targetOf(targets));
  render(
    html`<p>${(targetOf('#vDock button') && found[2]) ?? found[1]}</p><div class="btnrow"><small>${next + 1} of ${STEPS.length}</small>
      <button class="btn ghost" @click=${end}>Skip</button>
      <button class="btn" @click=${() => show(tip, next + 1)}>${isLast ? 'Got it' : 'Next'}</button></div>`,
    tip,
  );
  target.classList.add('vtourat');
  target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  const { left, width, top, bottom } = target.getBoundingClientRect();
  const isBelow = bottom + 142 <= innerHeight;
  const wide = Math.min(300, innerWidth - 24);
  tip.style.width = `${wide}px`;
  tip.style.left = `${clamp(left + width / 2 - wide / 2, 12, innerWidth - wide - 12)}px`;
  tip.style.top = `${isBelow ? bottom + 10 : Math.max(10, top - 10 - tip.offsetHeight)}px`;
}

function videoTour(): void {
  // Pictures and tests of the program are taken without tips, unless they ask for them.
  if (navigator.webdriver && !new URLSearchParams(location.search).has('uxtips')) return;
  if (currentView() !== 'video') return;
  const seen = readSetting(SEEN, v.unknown(), null);
  if (seen !== null && seen !== LATER) return;
  // Who comes with something to edit, the sample say, looks at that first: the tour waits for the next visit.
  const waits = isCovered() || (seen === null && vDuration() > 0);
  if (!writeSetting(SEEN, waits ? LATER : 1) || waits) return;
  const tip = document.createElement('div');
  tip.className = 'vtour';
  tip.setAttribute('role', 'status');
  // Among the views, so that a dialog covers it like them.
  byId('view-video').after(tip);
  end = () => {
    document.querySelector('.vtourat')?.classList.remove('vtourat');
    tip.remove();
  };
  show(tip, 0);
}

export function installTour(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  onRoute((view) => {
    clearTimeout(timer);
    end();
    if (view === 'video') timer = setTimeout(videoTour, AFTER_MS);
  });
}
