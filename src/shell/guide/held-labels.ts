/** On a touch screen, an icon button says its name while it is held. */
import { clamp, listen } from '../../base';
import { STILL_PX } from '../finger';

const HOLD_MS = 480;
const LINGER_MS = 900;
const BUZZ_MS = 8;
const MARGIN = 8;

/** A text this short explains nothing. */
const SHORT = 2;

function nameOf(target: EventTarget | null): { button: HTMLElement; name: string } | null {
  // What has a menu of its own opens that.
  const selector = 'button,[role=button]:not([aria-haspopup])';
  const button = target instanceof Element ? target.closest<HTMLElement>(selector) : null;
  const name = button?.title || button?.getAttribute('aria-label');
  if (!button || !name) return null;
  // biome-ignore lint/performance/useDomNodeTextContent: narrow windows hide labels, and what is hidden tells nothing
  const bare = button.innerText.trim().length <= SHORT || button.classList.contains('icon');
  return bare ? { button, name } : null;
}

export function installHeldLabels(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let label: HTMLElement | null = null;
  let pressed: PointerEvent | null = null;
  /** The press was a question, so the click that ends it does nothing. */
  let held = false;

  const show = (button: HTMLElement, name: string) => {
    label?.remove();
    label = document.createElement('div');
    label.className = 'tip';
    label.textContent = name;
    document.body.append(label);
    const box = button.getBoundingClientRect();
    const { width, height } = label.getBoundingClientRect();
    const left = box.left + (box.width - width) / 2;
    label.style.left = `${clamp(left, MARGIN, Math.max(MARGIN, innerWidth - width - MARGIN))}px`;
    label.style.top = `${Math.max(MARGIN, box.top - height - MARGIN)}px`;
    held = true;
    navigator.vibrate?.(BUZZ_MS);
  };
  const hide = () => {
    label?.remove();
    label = null;
  };

  listen(document, 'pointerdown', (event) => {
    held = false;
    clearTimeout(timer);
    const asked = event.pointerType === 'touch' ? nameOf(event.target) : null;
    pressed = asked && event;
    if (asked) timer = setTimeout(() => show(asked.button, asked.name), HOLD_MS);
  });
  listen(document, 'pointermove', ({ pointerId, clientX, clientY }) => {
    if (pointerId !== pressed?.pointerId) return;
    if (Math.hypot(clientX - pressed.clientX, clientY - pressed.clientY) <= STILL_PX) return;
    // It drags what it holds.
    pressed = null;
    clearTimeout(timer);
    hide();
  });
  listen(document, 'pointerup', () => {
    clearTimeout(timer);
    if (label) timer = setTimeout(hide, LINGER_MS);
  });
  listen(document, 'pointercancel', () => {
    clearTimeout(timer);
    hide();
  });
  listen(
    document,
    'click',
    (event) => {
      if (!held) return;
      held = false;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true },
  );
  listen(
    document,
    'contextmenu',
    (event) => {
      if (label) event.preventDefault();
    },
    { capture: true },
  );
}
