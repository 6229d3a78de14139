/** A small SVG file can repeat its pieces millions of times, and stop whoever draws it. */

/** Far more than any real drawing, and drawn in a second or two. */
const MOST_PIECES = 500_000;

const nameOf = (element: Element) =>
  (element.getAttribute('href') ?? element.getAttribute('xlink:href') ?? '').replace(/^#/, '');

/** Whether it has more pieces to draw than anybody would wait for, or repeats itself for ever. */
export function isEndlessDrawing(text: string): boolean {
  if (!/<(?:\w+:)?use\b/.test(text)) return false;
  const drawing = new DOMParser().parseFromString(text, 'image/svg+xml');
  const known = new Map<Element, number>();
  const pieces = (element: Element): number => {
    const before = known.get(element);
    if (before !== undefined) return before;
    // Whoever comes here again on the way has found a circle, which browsers don't draw.
    known.set(element, 0);
    let sum = 1;
    for (const child of element.children) sum += pieces(child);
    const repeated = element.localName === 'use' ? drawing.getElementById(nameOf(element)) : null;
    if (repeated) sum += pieces(repeated);
    known.set(element, sum);
    return sum;
  };
  return pieces(drawing.documentElement) > MOST_PIECES;
}
