/** The markup of graphics. It comes from a service or from other people, and ends up in files. */

import { isEndlessDrawing } from '../../../shell';

/** What can run, or holds a page of its own. */
const UNWANTED = 'script, foreignObject, iframe, object, embed, audio, video, handler, listener';
const ANIMATIONS = 'set, animate, animateMotion, animateTransform';
const SVG = 'http://www.w3.org/2000/svg';
const OWN_PICTURE = /^(#|data:image\/(png|jpeg|webp|gif);)/i;
/** In styles, what leads out of the drawing. */
const OUTSIDE = /@import|image-set\(|url\((?!\s*['"]?#)/i;

function parse(text: string): Element | null {
  const { documentElement } = new DOMParser().parseFromString(text, 'image/svg+xml');
  const isDrawing = documentElement.localName === 'svg' && documentElement.namespaceURI === SVG;
  return isDrawing && !documentElement.querySelector('parsererror') ? documentElement : null;
}

const written = (drawing: Element) => new XMLSerializer().serializeToString(drawing);

function isUnsafe({ localName, value }: Attr): boolean {
  if (/^on/i.test(localName)) return true;
  // Escapes in a style could hide an address.
  if (OUTSIDE.test(value) || (localName === 'style' && value.includes('\\'))) return true;
  return ['href', 'src'].includes(localName.toLowerCase()) && !OWN_PICTURE.test(value.trim());
}

/** The drawing without anything that runs or is fetched from elsewhere; empty when it is none, or has no end. */
export function cleanGraphic(text: string): string {
  const drawing = parse(text);
  if (!drawing) return '';
  for (const part of [drawing, ...drawing.querySelectorAll('*')]) {
    const css = part.localName === 'style' ? (part.textContent ?? '') : '';
    const changes = part.matches(ANIMATIONS) ? (part.getAttribute('attributeName') ?? '') : '';
    if (
      part.namespaceURI !== SVG ||
      part.matches(UNWANTED) ||
      OUTSIDE.test(css) ||
      css.includes('\\') ||
      /href$|^on/i.test(changes)
    ) {
      part.remove();
      continue;
    }
    for (const attribute of [...part.attributes]) if (isUnsafe(attribute)) part.removeAttributeNode(attribute);
  }
  const clean = written(drawing);
  return isEndlessDrawing(clean) ? '' : clean;
}

export function colouredGraphic(text: string, colour: string | null | undefined): string {
  return colour ? text.replaceAll('currentColor', colour.replace(/["'<>&]/g, '')) : text;
}

/** The drawing in a square of this side. */
export function sizedGraphic(text: string, side: number): string {
  const drawing = parse(text);
  if (!drawing) return '';
  const [w, h] = ['width', 'height'].map((name) => Number.parseFloat(drawing.getAttribute(name) ?? ''));
  // Without this, its own size is the only word on how much it shows.
  if (!drawing.hasAttribute('viewBox') && w && h) drawing.setAttribute('viewBox', `0 0 ${w} ${h}`);
  for (const name of ['width', 'height']) drawing.setAttribute(name, String(side));
  return written(drawing);
}

/** Names in a file count for the whole of it, so each graphic gets its own. */
export function withOwnIds(text: string, prefix: string): string {
  const drawing = parse(text);
  if (!drawing) return '';
  const parts = [drawing, ...drawing.querySelectorAll('*')];
  const names = new Set(parts.map(({ id }) => id).filter(Boolean));
  for (const part of parts) {
    for (const attribute of part.attributes) {
      const { localName, value } = attribute;
      if (localName === 'id') attribute.value = prefix + value;
      else if (localName === 'href' && names.has(value.slice(1)))
        attribute.value = `#${prefix}${value.slice(1)}`;
      else if (value.includes('url(')) {
        attribute.value = value.replace(/url\(\s*['"]?#([^'")\s]+)['"]?\s*\)/g, `url(#${prefix}$1)`);
      }
    }
  }
  return written(drawing);
}
