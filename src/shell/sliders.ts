/**
 * What every slider of the program can do without any code in its panel: a fill from zero to its value, a
 * read-out that can be dragged sideways or typed into, and a double click that sets it back to zero. The read-out
 * is the output element whose id is the slider's with "-o" behind it.
 */
import { type Close, clamp, listen, queryAll } from '../base';
import { STILL_PX } from './finger';

const SLIDER = 'input[type=range]';
/** These paint and reset themselves. */
const OF_ITS_OWN = '.mxv,.raw';
const READ_OUT = 'output[id$="-o"]';

const DRAG_FROM_PX = 3;
/** Dragging this far goes through the slider's whole range. */
const FULL_DRAG_PX = 240;
const FINE_DRAG_PX = 1200;
/** Sliders that go further than this and show percent count in percent themselves. */
const LARGEST_SHARE = 10;

function rangeOf(slider: HTMLInputElement) {
  const min = Number(slider.min);
  const max = slider.max === '' ? 100 : Number(slider.max);
  return { min, max, span: max - min || 1 };
}

function sliderOf(readOut: Element): HTMLInputElement | null {
  const slider = document.getElementById(readOut.id.slice(0, -2));
  return slider instanceof HTMLInputElement && slider.type === 'range' ? slider : null;
}

export function paintRangeFill(slider: HTMLInputElement): void {
  if (slider.matches(OF_ITS_OWN)) return;
  const { min, max, span } = rangeOf(slider);
  const percent = (value: number) => ((value - min) / span) * 100;
  const from = min < 0 && max > 0 ? percent(0) : 0;
  const to = percent(Number(slider.value));
  slider.style.setProperty('--a', `${Math.min(from, to)}%`);
  slider.style.setProperty('--b', `${Math.max(from, to)}%`);
}

/** Screen readers tell a slider's value as its read-out shows it. */
function tellValue(slider: HTMLInputElement, readOut: Element): void {
  const text = readOut.textContent?.trim();
  if (text) slider.setAttribute('aria-valuetext', text);
}

/** Sets the nearest value that the slider can have, as if the user had moved it there. */
export function setRangeValue(slider: HTMLInputElement, value: number): void {
  const { min, max } = rangeOf(slider);
  const step = Number(slider.step) || 0.01;
  // Without the rounding, three steps of 0.1 would read 0.30000000000000004.
  const snapped = Number((Math.round(value / step) * step).toFixed(10));
  slider.value = String(clamp(snapped, min, max));
  slider.dispatchEvent(new Event('input', { bubbles: true }));
  slider.dispatchEvent(new Event('change', { bubbles: true }));
  paintRangeFill(slider);
}

/** Gives the sliders under an element their fill, and makes their read-outs ready to be dragged and typed into. */
export function enhanceSliders(root: Element | Document): void {
  const all = (selector: string) => [
    ...(root instanceof Element && root.matches(selector) ? [root] : []),
    ...queryAll<Element>(selector, root),
  ];
  for (const slider of all(SLIDER)) paintRangeFill(slider as HTMLInputElement);
  // Values that run while something plays would be read out over everything else. Messages are toasts.
  for (const readOut of all('output:not([aria-live])')) readOut.setAttribute('aria-live', 'off');
  for (const readOut of all(READ_OUT)) {
    const slider = sliderOf(readOut);
    if (!slider || readOut.classList.contains('ed')) continue;
    tellValue(slider, readOut);
    readOut.classList.add('ed');
    (readOut as HTMLElement).title = 'Click to type a value, or drag sideways';
  }
}

let forgetFinger: Close = () => {};

/**
 * A finger that comes down on a slider moves it at once, though it may be about to scroll the panel. Nobody hears of
 * that before it has moved along the slider or lifted.
 */
function awaitFingerOnSlider({ target: slider, pointerType, clientX, clientY }: PointerEvent): void {
  forgetFinger();
  if (pointerType !== 'touch' || !(slider instanceof HTMLInputElement) || !slider.matches(SLIDER)) return;
  const { value } = slider;
  const isUpright = getComputedStyle(slider).writingMode.startsWith('vertical');
  const hold = (event: Event) => {
    if (event.target === slider) event.stopImmediatePropagation();
  };
  const move = () => {
    forgetFinger();
    if (slider.value !== value) slider.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const putBack = () => {
    slider.value = value;
  };
  const stop = [
    ...['input', 'change'].map((type) => listen(window, type, hold, { capture: true })),
    listen(window, 'pointermove', (moved) => {
      const [x, y] = [Math.abs(moved.clientX - clientX), Math.abs(moved.clientY - clientY)];
      const [along, across] = isUpright ? [y, x] : [x, y];
      if (along > Math.max(STILL_PX, across)) move();
    }),
    listen(window, 'pointerup', move),
    listen(window, 'pointercancel', putBack),
    // Once the panel scrolls, the slider tells of its change only after this.
    listen(window, 'touchend', () =>
      setTimeout(() => {
        putBack();
        forgetFinger();
      }),
    ),
  ];
  forgetFinger = () => {
    for (const close of stop) close();
    forgetFinger = () => {};
  };
}

/** Panels that take a whole gesture as one step hear that one begins. */
function announceGesture(slider: HTMLInputElement): void {
  slider.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
}

/** Begins a drag on a read-out; a press that doesn't move opens it for typing. */
export function dragOutputValue(event: PointerEvent): void {
  const readOut = event.target instanceof Element ? event.target.closest('output.ed') : null;
  const slider = readOut && sliderOf(readOut);
  if (!slider || slider.disabled || event.button !== 0) return;
  event.preventDefault();
  const startX = event.clientX;
  const startValue = Number(slider.value);
  const { span } = rangeOf(slider);
  let isDragged = false;
  announceGesture(slider);
  slider.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));

  const stopMoving = listen(window, 'pointermove', (move) => {
    const distance = move.clientX - startX;
    isDragged ||= Math.abs(distance) >= DRAG_FROM_PX;
    if (!isDragged) return;
    setRangeValue(slider, startValue + (distance / (move.shiftKey ? FINE_DRAG_PX : FULL_DRAG_PX)) * span);
  });
  const end = (typing: boolean) => {
    stopMoving();
    stopReleasing();
    stopCancelling();
    if (typing && !isDragged) typeValue(readOut as HTMLOutputElement, slider);
  };
  const stopReleasing = listen(window, 'pointerup', () => end(true));
  const stopCancelling = listen(window, 'pointercancel', () => end(false));
}

let finishTyping = () => {};

/** A press elsewhere may select another item, whose value the slider shows from then on: what is typed counts before. */
function leaveTypedValue({ target }: PointerEvent): void {
  if (!(target instanceof Element && target.matches('.edin'))) finishTyping();
}

function typeValue(readOut: HTMLOutputElement, slider: HTMLInputElement): void {
  const field = document.createElement('input');
  field.type = 'text';
  field.className = 'edin';
  field.inputMode = 'decimal';
  field.value = slider.value;
  field.setAttribute('aria-label', slider.labels?.[0]?.textContent?.trim() || 'Value');
  let isOpen = true;
  const close = (commit: boolean) => {
    if (!isOpen) return;
    isOpen = false;
    finishTyping = () => {};
    field.replaceWith(readOut);
    if (commit) takeTyped(field.value, readOut, slider);
  };
  listen(field, 'keydown', (event) => {
    event.stopPropagation();
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    close(event.key === 'Enter');
    slider.focus();
  });
  listen(field, 'blur', () => close(true));
  finishTyping = () => close(true);
  readOut.replaceWith(field);
  field.focus();
  field.select();
}

function takeTyped(text: string, readOut: HTMLOutputElement, slider: HTMLInputElement): void {
  const number = text.replace(',', '.').replace(/[^\d.+-]/g, '');
  let value = Number(number);
  if (number === '' || !Number.isFinite(value)) return;
  // A share that is shown in percent is typed in percent too: 50 for half, also where the slider goes up to 2. Some show
  // it without the sign: "+25" for a quarter.
  const { max } = rangeOf(slider);
  const shown = readOut.value.trim();
  const isShare = shown.endsWith('%') ? max <= LARGEST_SHARE : max <= 1 && /^[+-]?\d+$/.test(shown);
  if (isShare && Math.abs(value) > Math.max(1, max)) value /= 100;
  setRangeValue(slider, value);
}

export function installSliders(): void {
  listen(window, 'pointerdown', leaveTypedValue, { capture: true });
  listen(document, 'pointerdown', dragOutputValue, { capture: true });
  listen(document, 'pointerdown', awaitFingerOnSlider, { capture: true });
  listen(
    document,
    'input',
    ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === 'range') paintRangeFill(target);
    },
    { capture: true },
  );
  listen(document, 'dblclick', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || !target.matches(SLIDER) || target.matches(OF_ITS_OWN)) return;
    const { min, max } = rangeOf(target);
    if (min >= 0 || max <= 0) return;
    announceGesture(target);
    setRangeValue(target, 0);
  });
  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      for (const node of addedNodes) if (node instanceof Element) enhanceSliders(node);
      // A value that the program sets by itself shows only in the read-out's text.
      const readOut = (target instanceof Element ? target : target.parentElement)?.closest('output.ed');
      const slider = readOut && sliderOf(readOut);
      if (!readOut || !slider) continue;
      paintRangeFill(slider);
      tellValue(slider, readOut);
    }
  }).observe(document.body, { childList: true, characterData: true, subtree: true });
  enhanceSliders(document);
}
