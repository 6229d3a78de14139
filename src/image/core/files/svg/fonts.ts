/** Fonts inside saved SVG files, so that their texts look the same on every computer. */
import { asDataAddress } from '../../../../shell';
import type { TypeStyle } from '../../operations';
import { fontAddress, fontAddresses } from '../../text/fonts';

/** One file of a family: a weight, upright or italic, for some letters. */
export interface FontRule {
  readonly weights: readonly [least: number, most: number];
  readonly italic: boolean;
  /** None holds all there are. */
  readonly letters: readonly (readonly [first: number, last: number])[] | null;
  readonly address: string;
  /** The rule without its file. */
  readonly css: string;
}

function readLetters(range: string): [number, number][] {
  return range.split(',').map((part) => {
    const [first = '', last = first] = part.trim().replace(/^u\+/i, '').split('-');
    const end = (text: string, sign: string) => Number.parseInt(text.replaceAll('?', sign), 16);
    return [end(first, '0'), end(last, 'F')];
  });
}

/** The rules of a sheet. Addresses in it are relative to `base`. */
export function readFontRules(sheet: string, base: string): FontRule[] {
  return [...sheet.matchAll(/@font-face\s*\{([^}]*)\}/g)].flatMap(([, body = '']) => {
    const field = (name: string) => new RegExp(`(?:^|[;\\s])${name}:\\s*([^;]+)`).exec(body)?.[1]?.trim();
    const file = /url\(\s*["']?([^"')]+)["']?\s*\)/.exec(field('src') ?? '')?.[1];
    if (!file) return [];
    const named = (field('font-weight') ?? '400').replace('normal', '400').replace('bold', '700');
    const [least = 400, most = least] = named.split(/\s+/).map(Number);
    const range = field('unicode-range');
    const italic = field('font-style') === 'italic';
    return [
      {
        weights: [least, most],
        italic,
        letters: range ? readLetters(range) : null,
        address: new URL(file, base).href,
        css: `font-style:${italic ? 'italic' : 'normal'};font-weight:${named};${range ? `unicode-range:${range};` : ''}`,
      },
    ];
  });
}

/** Which of these weights browsers take when they lack the wanted one. */
function nearest(wanted: number, rules: readonly FontRule[]): FontRule['weights'] | undefined {
  const distance = ([least, most]: FontRule['weights']) => {
    if (wanted >= least && wanted <= most) return 0;
    const isHeavier = least > wanted;
    const away = isHeavier ? least - wanted : wanted - most;
    // From the regular weight on, up to the medium one first; below it the lighter ones, above it the heavier ones.
    if (wanted >= 400 && wanted <= 500 && isHeavier && least <= 500) return away;
    return isHeavier === wanted > 500 ? 1000 + away : 2000 + away;
  };
  return rules.map(({ weights }) => weights).sort((a, b) => distance(a) - distance(b))[0];
}

/** Those that the text needs, each once. */
export function neededRules(
  rules: readonly FontRule[],
  styles: readonly TypeStyle[],
  text: string,
): FontRule[] {
  const letters = [...new Set(text)].map((letter) => letter.codePointAt(0)!);
  const needed = styles.flatMap(({ weight, italic }) => {
    const sloped = rules.filter((rule) => rule.italic === italic);
    const suiting = sloped.length > 0 ? sloped : rules;
    const best = nearest(weight, suiting);
    return suiting.filter(
      (rule) =>
        rule.weights.join() === best?.join() &&
        (!rule.letters ||
          letters.some((letter) => rule.letters!.some(([first, last]) => letter >= first && letter <= last))),
    );
  });
  return [...new Set(needed)];
}

async function catalogueRules(family: string): Promise<FontRule[]> {
  for (const address of fontAddresses(family)) {
    const response = await fetch(address).catch(() => null);
    if (response?.ok) return readFontRules(await response.text(), response.url);
  }
  return [];
}

/** Of the fonts that the page itself brings along. */
function pageRules(family: string): FontRule[] {
  return [...document.styleSheets].flatMap((sheet) => {
    // Nobody may read the sheets of other sites.
    if (sheet.href && new URL(sheet.href).origin !== location.origin) return [];
    const own = [...sheet.cssRules].filter(
      (rule) =>
        rule instanceof CSSFontFaceRule &&
        rule.style.getPropertyValue('font-family').replace(/["']/g, '') === family,
    );
    return readFontRules(own.map(({ cssText }) => cssText).join('\n'), sheet.href ?? location.href);
  });
}

/** When the font can't be had now, whoever opens the file may still get it. */
const imported = (family: string) =>
  `@import url("${new URL(fontAddress(family), location.href).href.replace(/["\\]/g, '')}");`;

export async function embeddedFont(
  family: string,
  styles: readonly TypeStyle[],
  text: string,
): Promise<string> {
  const own = pageRules(family);
  const rules = neededRules(own.length > 0 ? own : await catalogueRules(family), styles, text);
  if (rules.length === 0) return imported(family);
  try {
    const faces = await Promise.all(
      rules.map(async ({ address, css }) => {
        const response = await fetch(address);
        if (!response.ok) throw new Error(`HTTP ${response.status}`);
        const font = new Blob([await response.arrayBuffer()], { type: 'font/woff2' });
        return `@font-face{font-family:'${family}';${css}src:url(${await asDataAddress(font)}) format('woff2');}`;
      }),
    );
    return faces.join('');
  } catch {
    return imported(family);
  }
}
