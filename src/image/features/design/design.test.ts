/*
 * Follows a design from the model's reply to finished options: how a plan is read, which page
 * sizes and layouts it leads to, how brand colours replace others and how rewritten texts are
 * tidied. Where a model is needed, its reply comes from a stubbed `fetch`, so the code under test
 * runs through its own parsing. A later `answer` replaces the one before, and the stub is removed
 * after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { IM_LAYOUTS } from '../../core';
import { GEN_SIZES } from '../../templates';
import { brandColours } from './brand';
import { imDesignOptions } from './options';
import { imDesignFromPrompt } from './plan';
import { luminance } from './stand-out';
import { imAiWrite } from './write';

afterEach(() => vi.unstubAllGlobals());

const answer = (text: unknown) => vi.stubGlobal('fetch', async () => Response.json({ text }));

test('a plan is found in what the model says around it', async () => {
  // The comma before the brace, the bare 12 and a word where a list belongs are all on purpose:
  // they must come out as a plan with '12' and an empty list.
  answer('Sure! {"title": "Jazz night", "number": 12, "list": "none", "mood": "dark",} Enjoy.');
  expect(await imDesignFromPrompt('jazz')).toMatchObject({
    ...{ title: 'Jazz night', number: '12', list: [], mood: 'dark', subtitle: '' },
  });
  // No JSON at all, JSON without a title, and a title that is empty once trimmed must all end in
  // the same message.
  for (const bad of ['No idea.', '{"subtitle": "no title"}', { title: ' ' }]) {
    answer(bad);
    await expect(imDesignFromPrompt('jazz')).rejects.toThrow("The AI couldn't plan that design.");
  }
});

test('a plan becomes six designs of its format', () => {
  for (const id of ['centered', 'bigNumber', 'quote']) {
    // `imDesignOptions` skips layouts that aren't registered, and with none left it would throw on
    // reading the layout's id.
    if (!IM_LAYOUTS.find(id)) IM_LAYOUTS.add({ id, make: () => ({ bg: null, layers: [] }) });
  }
  const sizes = (format: string) =>
    imDesignOptions({ title: 'Jazz night', format }).map(({ W, H }) => `${W} × ${H}`);
  expect(sizes('A4 document')).toEqual(Array(6).fill('2480 × 3508'));
  // A format that no size is called falls back to the first row of `GEN_SIZES`.
  expect(sizes('A tattoo')).toEqual(Array(6).fill('1080 × 1080'));
  expect(sizes('Logo')).toEqual(Array(6).fill('1000 × 1000'));
  expect(sizes(GEN_SIZES[2]![0])[0]).toBe('1280 × 720');
  const layouts = (number: string) => imDesignOptions({ title: 'Jazz night', number }).map(({ lay }) => lay);
  expect(layouts('30%')).toContain('bigNumber');
  expect(layouts('1,000,000')).not.toContain('bigNumber');
});

test('asked again, a plan becomes other designs', () => {
  // A layout or a palette may return in the next round; only the combination of layout, colour and
  // font has to be new.
  const kinds = (round: number) =>
    imDesignOptions({ title: 'Jazz night' }, 6, round).map(({ lay, P, F }) => [lay, P.ac, F[0]].join());
  expect(kinds(1).filter((kind) => kinds(0).includes(kind))).toEqual([]);
});

test('a brand keeps dark things dark, light things light, and veils transparent', () => {
  const { pick } = brandColours(['#ffffff', '#e3c58c', '#111827', '#c00000']);
  expect(pick('#000', 0)).toBe('#111827');
  expect(pick('#fafafa', 0)).toBe('#ffffff');
  // Two colours are left for this one, so the third pick starts again with the first.
  expect([0, 1, 2].map((k) => pick('#7a7aff', k))).toEqual(['#c00000', '#e3c58c', '#c00000']);
  expect(pick('rgba(8,12,20,.5)', 0)).toBe('rgba(17, 24, 39, 0.5)');
  expect(pick('#00000000', 0)).toBe('rgba(17, 24, 39, 0)');
  // One colour alone would leave nothing to read.
  const { dark, light } = brandColours(['#c00000']);
  expect(luminance(light) - luminance(dark)).toBeGreaterThan(0.5);
});

test('a new text comes without the quotes that models like, but with its own', async () => {
  const write = async (reply: unknown, text = 'Old') => {
    answer(reply);
    return imAiWrite({ text }, 'shorter', 'English');
  };
  expect(await write(' “Half price” ')).toBe('Half price');
  expect(await write({ headline: '"Now"' })).toBe('Now');
  expect(await write('Voted "best pizza"')).toBe('Voted "best pizza"');
  // The old text stood in quotes itself, so here they belong to the text and stay.
  expect(await write('“Less is more.”', '“Less is so much more.”')).toBe('“Less is more.”');
  await expect(write('""')).rejects.toThrow('The AI gave no text back. Try again.');
});
