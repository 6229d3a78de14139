/**
 * Every control of the panel with a `data-p` changes its value of the selected item while it moves. A gesture is one
 * step to undo: a drag of a slider, a held arrow key, a text typed until the field is left.
 */
import { byId, isTyping, listen } from '../../../shell';
import { followClips } from '../edit/follow-clips';
import { followFrame } from '../edit/follow-frame';
import { followTransitions, holdCuts } from '../edit/transitions';
import { renderInspector, renderTimeline, vPause } from '../operations';
import { redrawSoon } from '../playhead';
import { vSaveSoon } from '../project/autosave';
import { endGesture, openStep } from '../project/undo';
import { ensureBeats } from '../sound/beats';
import { focusItem } from '../timeline/focus';
import type { KeyframeProp } from '../types';
import { inspected } from './inspected';
import { toggleKeyframe } from './motion';
import { PROJECT_CONTROLS } from './project';
import { type Control, readControl, writeValue } from './values';

/** What the timeline shows while it changes; it is drawn again after every gesture anyway. */
const ON_TIMELINE = /^(speed|out|start|dur|text|mute|duck|tr\.dur|fx\.lut|rev|ramp\..*)$/;

/**
 * Sliders and typed fields have told every value before they settle. One that goes away while it has the focus settles
 * when another item is selected already, which must not get its value.
 */
const TELLS_ALL = /^(range|number|text|textarea)$/;

interface Gesture {
  control: Control;
  /** The control has told that its value is final, but a button or key is still down. */
  settled: boolean;
}

let gesture: Gesture | null = null;
/** A pointer button or a key is down. */
let held = false;

/** The slider that a hand has taken, and what was selected then. Another finger may select something else meanwhile. */
let taken: { slider: EventTarget | null; pointer: number; item: string } | null = null;

function selectedItem(): string {
  const { ref } = inspected();
  return ref ? `${ref.kind} ${ref.id}` : '';
}

const isSlider = (control: Control) => control.type === 'range';
const isTyped = (control: Control) => control.type === 'number' || control.type === 'textarea';

function controlOf({ target }: Event): Control | null {
  const isControl =
    target instanceof HTMLInputElement ||
    target instanceof HTMLSelectElement ||
    target instanceof HTMLTextAreaElement;
  return isControl && (target.dataset['p'] || PROJECT_CONTROLS[target.id]) ? target : null;
}

/** Whichever of these a clip gets, its picture lies elsewhere in the frame. */
const IN_FRAME = /^(xf\.|fit$|turn$|flip|stab\.)/;

function followerOf(path = ''): () => void {
  if (path === 'tr.dur') return followTransitions();
  return IN_FRAME.test(path) ? followFrame() : followClips();
}

/** Layers go along when the slider is let go: on its way to and fro they would lose what lies at the end of a clip. */
let follow = () => {};
/** Clips make room for a transition while it changes. */
let makeRoom: () => unknown = () => {};

const step = openStep((before) => {
  gesture = null;
  follow();
  if (!endGesture(before)) return;
  vPause();
  renderTimeline();
  renderInspector();
});

function apply(control: Control): void {
  const shown = inspected();
  const path = control.dataset['p'];
  if (path && taken?.slider === control && taken.item !== selectedItem()) {
    renderInspector();
    return;
  }
  const value = readControl(control);
  if (value === undefined || (path && !shown.item)) return;
  if (gesture?.control !== control) {
    step.end();
    step.begin();
    follow = followerOf(path);
    makeRoom = path === 'tr.dur' ? holdCuts() : () => {};
    gesture = { control, settled: false };
  }
  if (path) writeValue(shown, path, value);
  else PROJECT_CONTROLS[control.id]?.(control as HTMLInputElement);
  makeRoom();
  if (path && ON_TIMELINE.test(path)) renderTimeline();
  // What is being typed stays as it is until it is finished.
  if (!isTyped(control)) renderInspector();
  redrawSoon();
  vSaveSoon();
}

function settle(control: Control): void {
  if (!TELLS_ALL.test(control.type) && gesture?.control !== control) apply(control);
  if (control.dataset['p'] === 'efx.pulse' && Number(control.value) > 0) {
    void ensureBeats();
  }
  if (gesture && held && (isSlider(control) || control.type === 'number')) gesture.settled = true;
  else step.end();
  if (control.type === 'number') renderInspector();
}

function release(event: Event): void {
  // Its last value comes after this.
  const ended = taken;
  if (event instanceof PointerEvent && event.pointerId === ended?.pointer) {
    setTimeout(() => {
      if (taken === ended) taken = null;
    });
  }
  held = false;
  if (gesture && (gesture.settled || isSlider(gesture.control))) step.end();
}

/** Has the controls of a panel with a `data-p` change the selected item: the inspector's own, and those of work pages. */
export function listenToControls(panel: HTMLElement): void {
  listen(panel, 'input', (event) => {
    const control = controlOf(event);
    if (control) apply(control);
  });
  listen(panel, 'change', (event) => {
    const control = controlOf(event);
    if (control) settle(control);
  });
  listen(panel, 'focusout', () => {
    if (!held) step.end();
  });
  listen(panel, 'keydown', ({ key, target }) => {
    held = true;
    if (key !== 'Escape' || !isTyping(target)) return;
    // Gives the keys back to the editor, which goes on at the item: from one caption it isn't far to the next.
    (target as HTMLElement).blur();
    const { ref } = inspected();
    if (ref) focusItem(ref);
  });
  listen(panel, 'click', ({ target }) => {
    const button = target instanceof Element ? target.closest<HTMLElement>('[data-kf]') : null;
    if (button) toggleKeyframe(button.dataset['kf'] as KeyframeProp);
  });
}

export function listenToInspector(): void {
  listenToControls(byId('vProps'));
  // Before the press does anything else: its own step must come after this one.
  const press = ({ target, buttons, pointerId }: PointerEvent) => {
    if (buttons === 0) return;
    if (taken?.pointer === pointerId) taken = null;
    if (target instanceof HTMLInputElement && isSlider(target)) {
      taken = { slider: target, pointer: pointerId, item: selectedItem() };
    }
    if (target !== gesture?.control) step.end();
    held = true;
  };
  listen(window, 'pointerdown', press, { capture: true });
  for (const type of ['pointerup', 'pointercancel', 'keyup']) listen(window, type, release, { capture: true });
}
