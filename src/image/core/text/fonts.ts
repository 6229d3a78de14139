/** Families are fetched from the site's font service when a design first uses them. */
import { PAGE_FONTS } from '../content/fonts';
import { redrawLayers } from '../render/kept';
import { plainFamily } from './font-css';

/** Where stylesheets with the families are asked for; a build may name another service of the same kind. */
const SERVICE = import.meta.env?.['VITE_FONTS'] ?? '/api/fonts/css2';
const WEIGHTS = [400, 700, 900];
const STYLES = ':ital,wght@0,400;0,700;0,900;1,400;1,700';
/** Then the text is drawn without it. */
const LONGEST_WAIT_MS = 5000;

/** One for each family, which completes when it can be drawn or can't be had. */
const loads = new Map<string, Promise<void>>(PAGE_FONTS.map((family) => [family, Promise.resolve()]));

export function fontAddress(family: string, styles = STYLES): string {
  return `${SERVICE}?family=${family.replaceAll(' ', '+')}${styles}&display=swap`;
}

function addSheet(address: string): Promise<void> {
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: address });
  return new Promise((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Error('network'));
    };
    document.head.append(link);
  });
}

async function fetchFont(family: string): Promise<void> {
  await addSheet(fontAddress(family)).catch(() => addSheet(fontAddress(family, '')));
  await Promise.allSettled(WEIGHTS.map((weight) => document.fonts.load(`${weight} 40px "${family}"`)));
}

export function loadFont(given: string | undefined): Promise<void> {
  if (!given) return Promise.resolve();
  const family = plainFamily(given);
  const known = loads.get(family);
  if (known) return known;
  const load = Promise.race([
    fetchFont(family).then(redrawLayers, () => {}),
    new Promise<void>((resolve) => setTimeout(resolve, LONGEST_WAIT_MS)),
  ]);
  loads.set(family, load);
  return load;
}
