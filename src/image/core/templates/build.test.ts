/*
 * Builds templates into pages of a given size and compares the layers that come out. Most cases go
 * through `build`, which doubles a page of 1080 by 500, so each expected number can be worked out
 * from a fraction or a length of the template. Text layout is replaced by fixed results, which
 * keeps fonts out of the sums.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { imTplBuild } from '../operations/templates';
import { layerTypes } from '../tables/layer-types';
import type { DesignTemplate, PageDraft, TextLayer } from '../types';
import { installTemplates, tplText } from './build';

/** A curve that needs more room than the text was given. */
const layOut = vi.fn((layer: TextLayer) => {
  layer.h = 50;
  if (layer.curve) layer.w = 800;
});
// Other tests may have filled the table.
beforeAll(() => {
  installTemplates();
  // Only texts have a type here, whatever the table holds, so no other layer is laid out.
  vi.spyOn(layerTypes, 'find').mockImplementation((id) => (id === 'text' ? ({ layOut } as never) : undefined));
});
afterAll(() => vi.restoreAllMocks());

const build = (layer: DesignTemplate[5][number]) =>
  imTplBuild(['', '', 1080, 500, { bg: '#fff' }, [layer]], 2160, 1000).layers[0];

describe('templates', () => {
  it('measures texts in page widths, and puts them in the middle after they are laid out', () => {
    const text = tplText('One\ntwo', { y: 0.1, size: 0.05, w: 0.2, ls: 4, stroke: { w: 0.01, c: '#000' } });
    // Fractions count from the new page: 0.2 × 2160 = 432 wide, which leaves (2160 − 432) / 2 =
    // 864 on the left. The letter spacing is a length and doubles from 4 to 8.
    expect(build(text)).toMatchObject({
      ...{ name: 'One', x: 864, y: 100, w: 432, size: 108, ls: 8, stroke: { w: 21.6 }, opacity: 1, rot: 0 },
    });
    // Centred by the width after layout: (2160 − 800) / 2 = 680.
    expect(build({ ...text, curve: 40 })).toMatchObject({ x: 680, w: 800 });
    expect(build({ ...text, x: 0.25 })).toMatchObject({ x: 540 });
    // The template itself stays as it is.
    expect(text).toMatchObject({ size: 0.05, stroke: { w: 0.01 } });
  });

  it('squares icons, and scales lines and shadows with the page', () => {
    const box = { x: 0.1, y: 0.2, w: 0.2, h: 0.1 };
    // The box is 432 by 100 at 216. The icon takes the shorter side and sits in the middle: 216 +
    // (432 − 100) / 2 = 382.
    expect(build({ type: 'icon', icon: 'pin', ...box })).toMatchObject({ x: 382, y: 200, w: 100, h: 100 });
    const stroke = { w: 3, c: '#000' };
    const shadow = { x: 5, y: 6, b: 7, c: '#000' };
    expect(build({ type: 'shape', kind: 'rect', ...box, stroke, shadow })).toMatchObject({
      ...{ name: 'Shape', x: 216, w: 432, h: 100, stroke: { w: 6 }, shadow: { x: 5, y: 12, b: 14 } },
    });
  });

  it('lets designs that make themselves keep their own size, and gives their layers ids and names', () => {
    const layers = [
      { type: 'frame', x: 5, w: 40 },
      { type: 'text', text: 'Hi', size: 20 },
    ];
    const made = { bg: '#123456', layers } as PageDraft;
    const template = Object.assign(['', '', 100, 100, {}, []], {
      gen: () => made,
    }) as unknown as DesignTemplate;
    const usual = { opacity: 1, rot: 0, id: expect.any(String) };
    const frame = { ...layers[0], ...usual, name: 'Photo frame' };
    // Long words get smaller there, as in all templates.
    const text = { ...layers[1], ...usual, name: 'Hi', fits: true };
    // The page is twice the template's 100 by 100, yet 40 and 20 stay as they were made.
    expect(imTplBuild(template, 200, 200)).toMatchObject({ bg: '#123456', layers: [frame, text] });
  });
});
