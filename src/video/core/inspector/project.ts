/** What shows when no single item is selected: the project, a transition, several items. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { fieldRow, hintText, optionsHtml, showToast } from '../../../shell';
import { captionsMenu } from '../auto/captions/menu';
import { followFrame } from '../edit/follow-frame';
import { editTransitions } from '../edit/transitions';
import { ASPECTS, isAspect } from '../frame-size';
import { renderTimeline, vDraw } from '../operations';
import { vSeek } from '../playhead';
import { fitPreview } from '../preview/frames';
import { releasePlayers } from '../preview/pool';
import { UNDO_ACTION } from '../project/undo';
import { type Inspected, type InspectorBlock, TRANSITIONS } from '../tables';
import { v1Starts } from '../time';
import type { MainClip } from '../types';
import { VX } from '../vx';
import { sliderField, withCurrent } from './fields';
import { inspected } from './inspected';

/**
 * Builds what the inspector shows for the project, a transition and a multiple selection, with
 * `VX` as the state that all of it reads. Changes take two ways. The handlers in
 * `PROJECT_CONTROLS` write straight to `VX` and then refresh what depends on it, while the
 * transition buttons change clips inside `editTransitions`, which returns how many seconds the
 * picture has lost. A transition is stored as `tr` on the clip before the cut, so both buttons
 * work on main-track clips.
 */
const TRANSITION_SECONDS = 0.6;
/** The playhead goes so far before a new transition that it plays into view. */
const LEAD_IN = 0.3;

/** The project's own controls, by their ids. */
export const PROJECT_CONTROLS: Readonly<
  Record<string, (control: HTMLInputElement | HTMLSelectElement) => void>
> = {
  vpAspect({ value }) {
    if (!isAspect(value)) return;
    // Called while `VX.aspect` still holds the old format; the function it returns runs once the
    // new one is set, so this order must stay.
    const follow = followFrame();
    VX.aspect = value;
    follow();
    fitPreview();
    renderTimeline();
  },
  vpBg({ value }) {
    VX.bg = value;
  },
  vpProxy(control) {
    VX.useProxy = (control as HTMLInputElement).checked;
    // The players in use were taken under the old setting, so they are released before the redraw.
    releasePlayers();
    vDraw();
  },
};

/**
 * Serves the project panel and the transition panel. A selected transition or main-track clip is
 * the model for type and length, and each falls back by itself: `{ type: 'none', dur: 1.2 }` gives
 * `cross` at 1.2 s, and without a model it is `cross` at 0.6 s.
 */
function useOnAllCuts(): void {
  const { ref, item } = inspected();
  const given = ref && (ref.kind === 'tr' || ref.kind === 'v1') ? (item as MainClip).tr : null;
  const type = given && given.type !== 'none' ? given.type : 'cross';
  const dur = given?.dur || TRANSITION_SECONDS;
  const lost = editTransitions(() => {
    // The last clip has no cut after it, so four clips get three transitions. Each clip gets an
    // object of its own, or changing one transition later would change them all.
    for (const clip of VX.v1.slice(0, -1)) clip.tr = { type, dur };
  });
  const told = `${TRANSITIONS.find(type)?.label ?? 'Transition'} added to every cut`;
  if (lost > 0) tellLost(`${told}. `, lost);
  else showToast(told);
}

/**
 * `told` goes in front as it is, so a caller that passes a sentence must end it with a space.
 */
function tellLost(told: string, lost: number): void {
  const text = `${told}The clips overlap now, so the video ends ${lost.toFixed(1)} s before its sound does.`;
  showToast(text, 'warn', UNDO_ACTION);
}

const hasCuts = () => VX.v1.length > 1;

function formatField(): TemplateResult {
  const aspects = withCurrent(
    ASPECTS.rows().map(({ id, label }) => [id, label]),
    VX.aspect,
    `${VX.aspect} · Same as the video`,
  );
  return fieldRow(
    'Format',
    html`<select id="vpAspect">${optionsHtml(aspects, VX.aspect)}</select>`,
    'vpAspect',
  );
}

function projectBody(): TemplateResult {
  // The choice between copies and originals appears only once at least one file has a copy.
  const hasCopies = [...VX.media.values()].some(({ proxyFile }) => proxyFile);
  // `live` compares with what the control holds now, not with what was last drawn, so a value the
  // user has changed in the page is still corrected when `VX` says otherwise.
  return html`${fieldRow('Background', html`<input type="color" id="vpBg" .value=${live(VX.bg)}>`, 'vpBg')}
    <div class="btnrow">
      <button class="btn" @click=${(event: Event) => captionsMenu(event.currentTarget as HTMLElement)}>Captions</button>
      <button class="btn" ?disabled=${!hasCuts()} @click=${useOnAllCuts}>Transitions on all cuts</button>
    </div>
    ${
      hasCopies
        ? html`<label class="check"><input type="checkbox" id="vpProxy" .checked=${live(VX.useProxy)}>Use smooth copies while editing</label>`
        : nothing
    }
    <p class="hint">${hintText('Click anything on the timeline or in the picture to edit it. Right-click clips for more.')}</p>`;
}

function chooseTransition(type: string): void {
  const { item } = inspected();
  // Gives -1 when the item is gone or isn't a main-track clip; then nothing is changed.
  const at = VX.v1.indexOf(item as MainClip);
  if (at < 0) return;
  const lost = editTransitions(() => {
    const { tr } = VX.v1[at];
    tr.type = type;
    // Fills in 0.6 s only where the length is missing or 0. Choosing `none` leaves the length
    // alone, so it is still there when another kind is chosen.
    if (type !== 'none') tr.dur ||= TRANSITION_SECONDS;
  });
  if (lost > 0) tellLost('', lost);
  // Read after the edit, because the overlap can move the next clip. If that clip starts at 5 s
  // the playhead goes to 4.7 s, and at 0.2 s it goes to 0. After the last clip there is no next
  // start and the playhead stays.
  const next = v1Starts()[at + 1];
  if (next !== undefined) vSeek(Math.max(0, next - LEAD_IN), true);
}

function transitionBody({ item }: Inspected): TemplateResult {
  const { type, dur } = (item as MainClip).tr;
  return html`<div class="chips" role="group" aria-label="Kind">${TRANSITIONS.rows().map(
    ({ id, label }) =>
      html`<button class="chip ${id === type ? 'on' : ''}" data-tr=${id} aria-pressed=${String(id === type)}
        @click=${() => chooseTransition(id)}>${label}</button>`,
  )}</div>
    ${sliderField('tr.dur', 'Duration', 0.2, 2.5, 0.05, dur, `${dur.toFixed(2)} s`)}
    <div class="btnrow"><button class="btn" ?disabled=${!hasCuts()} @click=${useOnAllCuts}>Use on all cuts</button></div>`;
}

/**
 * With `sec: null` these bodies stand outside the folding sections, and `panels` decides where
 * they show. The project panel gets two of them.
 */
export const PROJECT_BLOCKS: readonly InspectorBlock[] = [
  { id: 'format', sec: null, order: -200, panels: ['project'], body: formatField },
  { id: 'project', sec: null, panels: ['project'], body: projectBody },
  { id: 'transition', sec: null, panels: ['tr'], body: transitionBody },
  {
    id: 'several',
    sec: null,
    panels: ['several'],
    body: () =>
      html`<p class="hint">${hintText('Drag any of them to move them together. Shift or Ctrl+click adds or removes items.')}</p>`,
  },
];
