/** Finding elements and listening to them. */

export function query<E extends Element = HTMLElement>(
  selector: string,
  root: ParentNode = document,
): E | null {
  return root.querySelector<E>(selector);
}

export function queryAll<E extends Element = HTMLElement>(selector: string, root: ParentNode = document): E[] {
  return [...root.querySelectorAll<E>(selector)];
}

/** The element with this id. Only for markup of one's own, where a missing id is a mistake. */
export function byId<E extends Element = HTMLElement>(id: string): E {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no element "${id}".`);
  return element as unknown as E;
}

/** Ends what was begun: a listener, a subscription, a playing sound. Calling it again does nothing. */
export type Close = () => void;

export function listen<K extends keyof GlobalEventHandlersEventMap>(
  target: EventTarget,
  type: K,
  handler: (event: GlobalEventHandlersEventMap[K]) => void,
  options?: AddEventListenerOptions,
): Close;
export function listen(
  target: EventTarget,
  type: string,
  handler: (event: Event) => void,
  options?: AddEventListenerOptions,
): Close;
export function listen(
  target: EventTarget,
  type: string,
  handler: (event: never) => void,
  options?: AddEventListenerOptions,
): Close {
  target.addEventListener(type, handler as EventListener, options);
  return () => target.removeEventListener(type, handler as EventListener, options);
}

/** Until this is ended, the browser asks before it closes the page: what is being made would be lost. */
export function askBeforeClosing(): Close {
  return listen(window, 'beforeunload', (event) => event.preventDefault());
}

/** Whether somebody has asked for less motion, for what style sheets can't hold back. */
export const wantsLessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** For scrolling by script. */
export const gently = (): ScrollBehavior => (wantsLessMotion() ? 'instant' : 'smooth');

/** Keeps the events of a drag with the element on which it began, wherever the pointer goes. */
export function capturePointer(element: Element, { pointerId }: PointerEvent): void {
  try {
    element.setPointerCapture(pointerId);
  } catch {
    // A quick tap may be over before its press arrives here.
  }
}

/** While something is dragged, keys would change what is in the hand. Escape puts it back. */
export function holdKeys(cancel: () => void): Close {
  const onKey = (event: KeyboardEvent) => {
    if (['Alt', 'Shift', 'Control', 'Meta'].includes(event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.key === 'Escape') cancel();
  };
  return listen(window, 'keydown', onKey, { capture: true });
}

/** Whether keys pressed there belong to a text that is being typed, so that no shortcut may take them. */
export function isTyping(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  // Page scripts show their fields in shadow roots, and only the host is told of.
  const within = target.shadowRoot?.activeElement;
  if (within) return isTyping(within);
  if (
    target.isContentEditable ||
    target instanceof HTMLTextAreaElement ||
    target instanceof HTMLSelectElement
  ) {
    return true;
  }
  return (
    target instanceof HTMLInputElement &&
    !['range', 'checkbox', 'radio', 'button', 'color', 'file'].includes(target.type)
  );
}
