/*
 * Checks how parts of Photoshop files are translated into the editor's own values and back:
 * adjustments, blend modes, fonts, texts, styles and the layer tree. The tests call the
 * translating functions directly with small hand-made objects, so no file is parsed and no worker
 * or canvas is needed. Some compare one direction with fixed numbers, others write values and read
 * them again. Round trips allow for rounding, because not every value comes back exactly.
 */
import type { AdjustmentLayer } from 'ag-psd';
import { describe, expect, it } from 'vitest';
import type { TextLayer } from '../../types';
import { adjToPsd, psdAdjustmentToAdj } from './adjustments';
import { blendFromPsd, blendToPsd } from './blend';
import { leavesOf } from './contents';
import { stylesFromPsd, stylesToPsd } from './styles';
import { psdFontToFamily, textFromPsd } from './texts';

/**
 * A levels channel that changes nothing. The cases below spread it and alter a single field.
 */
const channel = { shadowInput: 0, highlightInput: 255, shadowOutput: 0, highlightOutput: 255, midtoneInput: 1 };

describe('Photoshop files', () => {
  it.each<[AdjustmentLayer, object | null]>([
    [
      { type: 'brightness/contrast', brightness: 60, contrast: -50 },
      { bri: 40, con: -30 },
    ],
    [
      { type: 'hue/saturation', master: { hue: 300, saturation: 10, lightness: -50 } },
      { hue: 180, bri: -30 },
    ],
    [
      { type: 'levels', channels: [channel] },
      { con: 0, bri: 0 },
    ],
    [
      { type: 'levels', channels: [{ ...channel, highlightInput: 155 }] },
      { con: 65, bri: 39 },
    ],
    [{ type: 'photo filter', color: { r: 0, g: 0, b: 255 }, density: 50 }, { temp: -80 }],
    // More green there is more green here.
    [{ type: 'color balance', midtones: { cyanRed: 0, magentaGreen: 50, yellowBlue: 0 } }, { tint: 30 }],
    [{ type: 'curves', channels: [[{ input: 0, output: 0 }]] }, null],
    [
      {
        type: 'curves',
        channels: [
          [
            { input: 255, output: 255 },
            { input: 0, output: 128 },
          ],
        ],
      },
      { con: -50, bri: 50 },
    ],
    [{ type: 'posterize', levels: 4 }, null],
  ])('%j becomes %j', (adjustment, values) => {
    // Null stands for an adjustment that has no counterpart, which `open.ts` counts as lost.
    // Otherwise only the sliders named in a case are compared, so further ones may be set.
    const adj = psdAdjustmentToAdj(adjustment);
    if (values) expect(adj).toMatchObject(values);
    else expect(adj).toBeNull();
  });

  it('get back the sliders that they were written from', () => {
    // No slider is zero, so each of them has to survive the trip.
    const adj = {
      bri: 20,
      con: 30,
      exp: 10,
      hue: -40,
      sat: 25,
      vib: 15,
      gray: 100,
      inv: 100,
      temp: 50,
      tint: -30,
    };
    const written = adjToPsd(adj);
    // The order counts, too. `save.ts` puts these suffixes behind the name of the layer.
    expect(written.map(([suffix]) => suffix)).toEqual([
      ...['', ' exposure', ' hue', ' vibrance', ' black & white', ' invert', ' colour'],
    ]);
    const read = written.map(([, adjustment]) => psdAdjustmentToAdj(adjustment)!);
    for (const [key, value] of Object.entries(adj)) {
      // One set of sliders is spread over several Photoshop layers, so a slider's value is the sum
      // of what all of them give back. A layer that doesn't have it adds 0.
      const sum = read.reduce((all, one) => all + (one[key as keyof typeof adj] ?? 0), 0);
      // One step of difference is allowed for rounding. The key names the slider that failed.
      expect(Math.abs(sum - value), key).toBeLessThanOrEqual(1);
    }
  });

  it('mix layers in the nearest way', () => {
    // An unmatched mode such as vivid light ends as plain `source-over`, just like a missing one.
    expect(['linear dodge', 'color burn', 'vivid light', undefined].map(blendFromPsd)).toEqual([
      ...['lighter', 'color-burn', 'source-over', 'source-over'],
    ]);
    expect(['lighter', 'soft-light', undefined].map(blendToPsd)).toEqual(['normal', 'soft light', 'normal']);
  });

  it.each([
    ['OpenSans-SemiBoldItalic', 'Open Sans', 600, true],
    ['EBGaramond-ExtraBold', 'EB Garamond', 800, false],
    ['LatoPro', 'Lato', 400, false],
    ['MyriadPro-Regular', null, 400, false],
  ])('the font %s is %s', (name, family, weight, italic) => {
    // "EBGaramond" matches only once the spaces are taken out of the family names, and "LatoPro"
    // only without its ending. An unknown family still gets its weight and slant.
    expect(psdFontToFamily(name, ['Open Sans', 'EB Garamond', 'Lato'])).toEqual({ family, weight, italic });
  });

  it('have texts in the size and direction that they show', () => {
    // The matrix doubles the size and turns by 90 degrees. So the size is 20 * 2 = 40, the line
    // height 30 / 20 = 1.5 and the letter spacing 50 / 1000 * 40 = 2.
    const data = {
      text: 'One\rTwo\u0003Three\r',
      transform: [0, 2, -2, 0, 30, 40],
      style: { font: { name: 'Lato-Bold' }, fontSize: 20, leading: 30, autoLeading: false, tracking: 50 },
      paragraphStyle: { justification: 'justify-right' as const },
    };
    const text = textFromPsd(data, ['Lato']);
    const look: Partial<TextLayer> = {
      text: 'One\nTwo\nThree',
      size: 40,
      lh: 1.5,
      ls: 2,
      rot: 90,
      align: 'right',
    };
    // Without box bounds there is no width, and the last two numbers of the matrix are the start.
    expect(text).toMatchObject({ look, start: { x: 30, y: 40 }, boxWidth: null });
    expect(textFromPsd({ ...data, warp: { style: 'arc' } }, ['Lato'])).toBeNull();
    expect(textFromPsd(data, [])).toBeNull();
  });

  it('keep styles', () => {
    const fx = {
      shadow: { on: true, c: 'rgba(0,10,20,0.5)', b: 10, x: -30, y: 40 },
      stroke: { on: true, c: '#ff0000', w: 5 },
    };
    // The glow is off, so it isn't written and must not come back.
    const read = stylesFromPsd(stylesToPsd({ fx: { ...fx, glow: { on: false, c: '#fff' } } }));
    expect(Object.keys(read!)).toEqual(['shadow', 'stroke']);
    expect(read).toMatchObject({ shadow: { c: fx.shadow.c, b: 10 }, stroke: fx.stroke });
    // The angle is written in whole degrees: 53.13 becomes 53, which gives about -30.09 instead of
    // -30.
    expect(Math.round(read!.shadow!.x!)).toBe(-30);
    // Effects that are disabled as a whole win over a stroke that is enabled.
    expect(stylesFromPsd({ disabled: true, stroke: [{ enabled: true }] })).toBeUndefined();
  });

  it('hand down what holds for a group', () => {
    const [alone, clipped, deep] = leavesOf({
      width: 10,
      height: 10,
      children: [
        {
          opacity: 0.5,
          hidden: true,
          mask: { defaultColor: 0 },
          children: [
            { name: 'a', opacity: 0.5 },
            { name: 'b', clipping: true, mask: { disabled: true } },
          ],
        },
        { children: [{ children: [{ name: 'c' }] }] },
      ],
    });
    // The group's opacity is multiplied with the layer's own, 0.5 * 0.5 = 0.25, and its hiding is
    // handed down.
    expect(alone).toMatchObject({ leaf: { name: 'a', opacity: 0.25, hidden: true, group: 0 }, base: null });
    expect(clipped).toMatchObject({ leaf: { name: 'b' }, base: 0 });
    expect(clipped!.masked).toHaveLength(1);
    expect(deep!.leaf).toMatchObject({ name: 'c', hidden: false, group: 2 });
  });
});
