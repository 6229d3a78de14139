/** What people who see little, or use a screen reader, would miss on a page. */
import type { Page } from '@playwright/test';

/**
 * Roles are compared as the browser's tree spells them, capitals included. An image counts too, so
 * a picture without a text alternative is reported like a button without a label.
 */
const CONTROLS = new Set(
  'button link textbox searchbox checkbox radio slider combobox listbox menuitem tab switch spinbutton option image Canvas ColorWell'.split(
    ' ',
  ),
);

/** Controls and pictures without a name, as the browser tells them to screen readers. */
export async function namelessControls(page: Page): Promise<string[]> {
  // This speaks the browser's own debugging protocol, so it works in Chromium only.
  const session = await page.context().newCDPSession(page);
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  const found: string[] = [];
  for (const { ignored, role, name, backendDOMNodeId: backendNodeId } of nodes) {
    // Nodes hidden from screen readers are passed over, and so are those with no element behind
    // them. A name of nothing but spaces counts as none.
    if (ignored || !backendNodeId || !CONTROLS.has(role?.value) || name?.value?.trim()) continue;
    // The tree gives only a number for each element. It has to become an object of the page before
    // a function can be called on it.
    const { object } = await session.send('DOM.resolveNode', { backendNodeId });
    const { result } = await session.send('Runtime.callFunctionOn', {
      objectId: object.objectId!,
      functionDeclaration: 'function () { return this.outerHTML?.slice(0, 200) }',
      returnByValue: true,
    });
    found.push(`nameless ${role?.value}: ${result.value}`);
  }
  await session.detach();
  return found;
}

/**
 * Texts that stand out too little from what is behind them: 4.5 to 1 is needed, 3 to 1 for large ones. Those over
 * pictures aren't judged, nor what is switched off.
 */
export function faintTexts(page: Page): Promise<string[]> {
  // The function is sent to the page as text, so its helpers and constants must stay inside it.
  return page.evaluate(() => {
    type Colour = readonly [red: number, green: number, blue: number, alpha: number];
    // Lies under everything where no element up to the root has a solid background. It must be
    // opaque, as "lay" takes whatever is below to be.
    const GROUND: Colour = [11, 14, 18, 1];

    const read = (text: string): Colour => {
      // "rgb(255, 0, 0)" has no fourth number and gets alpha 1, while the parts of "color(srgb 1 0
      // 0 / 0.5)" go up to 1 and are stretched to 255.
      const [red = 0, green = 0, blue = 0, alpha = 1] = (text.match(/[\d.]+/g) ?? []).map(Number);
      const most = text.startsWith('color(srgb') ? 255 : 1;
      return [red * most, green * most, blue * most, alpha];
    };
    const lay = (over: Colour, under: Colour): Colour => {
      const mix = (at: 0 | 1 | 2) => over[at] * over[3] + under[at] * (1 - over[3]);
      return [mix(0), mix(1), mix(2), 1];
    };
    const light = (colour: Colour) => {
      const [red, green, blue] = colour.map((part) =>
        part <= 10 ? part / 255 / 12.92 : ((part / 255 + 0.055) / 1.055) ** 2.4,
      );
      return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!;
    };
    const contrast = (one: Colour, other: Colour) => {
      const [dark, bright] = [light(one), light(other)].sort((a, b) => a - b);
      return (bright! + 0.05) / (dark! + 0.05);
    };

    const around = (element: Element): Element[] => {
      const parent = element.parentElement;
      return parent ? [element, ...around(parent)] : [element];
    };
    const judge = (element: HTMLElement): string | undefined => {
      const looks = around(element).map((part) => getComputedStyle(part));
      // The nearest solid background hides what is further out. Without one, -1 becomes undefined
      // and all ancestors are kept.
      const solid = looks.findIndex(({ backgroundColor }) => read(backgroundColor)[3] === 1);
      const behind = looks.slice(0, solid < 0 ? undefined : solid + 1);
      if (behind.some(({ backgroundImage }) => backgroundImage !== 'none')) return undefined;
      const ground = behind.reduceRight(
        (under, { backgroundColor }) => lay(read(backgroundColor), under),
        GROUND,
      );
      const isHint = element instanceof HTMLInputElement && !element.value;
      const { color, fontSize, fontWeight } = getComputedStyle(element, isHint ? '::placeholder' : undefined);
      const [red, green, blue, alpha] = read(color);
      // Opacity isn't inherited but adds up on the way out: 0.5 within 0.5 leaves 0.25 of the
      // text.
      const opacity = looks.reduce((all, look) => all * Number(look.opacity), alpha);
      const found = contrast(lay([red, green, blue, opacity], ground), ground);
      const size = Number.parseFloat(fontSize);
      // Bold text of 20 pixels passes with 3.2, the same in normal weight doesn't.
      if (found >= (size >= 24 || (size >= 18.66 && Number(fontWeight) >= 700) ? 3 : 4.5)) return undefined;
      return `contrast ${found.toFixed(2)}: ${element.outerHTML.slice(0, 200)}`;
    };

    const isOff = (element: HTMLElement) =>
      element.closest('label')?.control?.matches(':disabled') ||
      element.closest(':disabled,[aria-disabled=true]');
    // What a field shows is no child node of it, so fields count by their kind.
    const hasText = (element: HTMLElement) =>
      element.matches('select,textarea,input:not([type=range],[type=checkbox],[type=radio],[type=color])') ||
      [...element.childNodes].some((node) => node instanceof Text && node.data.trim());
    return [...document.querySelectorAll<HTMLElement>('body *:not(script,style,option)')]
      .filter((element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      .filter((element) => hasText(element) && !isOff(element))
      .flatMap((element) => judge(element) ?? []);
  });
}
