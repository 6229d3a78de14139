/** Drawings, as SVG files are. A small one can repeat its pieces millions of times, and stop whoever draws it. */
import { asDataAddress, Failure } from '../../base';

/** Far more than any real drawing, and drawn in a second or two. */
const MOST_PIECES = 500_000;
/** An outline of so many letters takes as long as a plain shape. */
const LETTERS_OF_SHAPE = 100;
/** What an outline says of each of its points, at the least. */
const LETTERS_OF_POINT = 4;

/** Pieces that a style names: what fills, cuts, masks or marks a shape. */
const namedIn = (style: string) => [...style.matchAll(/url\(\s*['"]?#([^'")\s]+)/g)].map(([, name]) => name!);

/** The pieces that elements get by the drawing's style sheets. */
function namedInSheets(drawing: Document): Map<Element, string[]> {
  const named = new Map<Element, string[]>();
  const css = [...drawing.querySelectorAll('style')].map(({ textContent }) => textContent ?? '').join('\n');
  for (const [, selector = '', style = ''] of css.matchAll(/([^{}]+)\{([^{}]*)\}/g)) {
    const names = namedIn(style);
    if (names.length === 0) continue;
    try {
      for (const element of drawing.querySelectorAll(selector)) {
        named.set(element, [...(named.get(element) ?? []), ...names]);
      }
    } catch {
      // Rules that aren't about elements.
    }
  }
  return named;
}

/** How often an element shows which piece, by its own attributes. */
function shownBy(element: Element, outline: number): [name: string, times: number][] {
  return [...element.attributes].flatMap(({ name, value }) => {
    if (/(^|:)href$/.test(name)) {
      return value.startsWith('#') && element.localName !== 'a'
        ? [[value.slice(1), 1] as [string, number]]
        : [];
    }
    // Such a mark stands at each point.
    const isAtEach = /^marker(-mid)?$/.test(name) || /marker(-mid)?\s*:/.test(value);
    const times = isAtEach ? 1 + outline / LETTERS_OF_POINT : 1;
    return namedIn(value).map((piece): [string, number] => [piece, times]);
  });
}

/** Whether it has more pieces to draw than anybody would wait for. */
export function isEndlessDrawing(text: string): boolean {
  const drawing = new DOMParser().parseFromString(text, 'image/svg+xml');
  const bySheet = namedInSheets(drawing);
  const known = new Map<Element, number>();
  const pieces = (element: Element | null): number => {
    if (!element) return 0;
    const before = known.get(element);
    if (before !== undefined) return before;
    // Whoever comes here again on the way has found a circle, which browsers don't draw.
    known.set(element, 0);
    const outline = (element.getAttribute('d') ?? element.getAttribute('points') ?? '').length;
    let sum = 1 + outline / LETTERS_OF_SHAPE;
    for (const child of element.children) sum += pieces(child);
    for (const name of bySheet.get(element) ?? []) sum += pieces(drawing.getElementById(name));
    for (const [name, times] of shownBy(element, outline)) {
      sum += times * pieces(drawing.getElementById(name));
    }
    known.set(element, sum);
    return sum;
  };
  return pieces(drawing.documentElement) > MOST_PIECES;
}

/** An SVG file as a picture that can be drawn. Fails for what is none, or would never be through. */
export async function openDrawing(file: Blob): Promise<HTMLImageElement> {
  if (isEndlessDrawing(await file.text())) throw new Failure('decode');
  const image = new Image();
  // Drawings with pieces of web pages in them, as diagram programs write them, would lock the canvas if they came from a
  // blob's address.
  image.src = await asDataAddress(file.slice(0, file.size, 'image/svg+xml'));
  await image.decode();
  return image;
}
