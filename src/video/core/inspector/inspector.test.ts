// @vitest-environment happy-dom

import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { renderInspector } from '../operations';
import { edit, vUndo } from '../project/undo';
import { vSelect, vSetSel } from '../selection';
import { toastText, useEmptyProject } from '../test-kit';
import type { MainClip, MediaRecord, OverlayClip, TextItem, TimelineClip } from '../types';
import { normItem, VX } from '../vx';
import { applyLook } from './apply-look';
import { installInspector } from './install';

useEmptyProject();

// The panel stays while the projects change, as in the program.
const panel = document.createElement('div');
// The id under which listenToInspector looks the panel up.
panel.id = 'vProps';
const picture = document.createElement('canvas');
picture.id = 'vPrev';

// The panel has to be in the document first, because installing looks it up to attach its
// listeners. Once is enough, as the same element serves all the tests.
beforeAll(() => {
  document.body.append(panel, picture);
  installInspector();
});

/**
 * From in 0 to out 10 makes ten seconds, which the tests count on where a keyframe lands at t 10.
 */
const clip = (id: number, more: Partial<MainClip> = {}) =>
  normItem({ id, mediaId: 100, in: 0, out: 10, ...more }, 'v1');
const text = (id: number, more: Partial<TextItem> = {}) =>
  normItem({ id, text: `Text ${id}`, start: 0, dur: 5, ...more }, 'text');

beforeEach(() => {
  // Appending a node that is already there only moves it, so this never leaves a second panel.
  document.body.append(panel, picture);
  VX.media = new Map<number, MediaRecord>([
    [100, { id: 100, kind: 'video', name: 'Lake', hasAudio: true } as MediaRecord],
    [200, { id: 200, kind: 'image', name: 'Shore' } as MediaRecord],
  ]);
  VX.v1 = [clip(1), clip(2), clip(3)];
  // One title and two captions, so that a change meant for captions can be seen to pass the title
  // over.
  VX.texts = [text(10), text(11, { cap: true }), text(12, { cap: true })];
  VX.ovl = [normItem({ id: 20, mediaId: 200, in: 0, out: 4, start: 0 }, 'ovl')];
  // Two seconds into the first clip, which is where keyframes set by the tests land.
  VX.time = 2;
});

const control = (path: string) =>
  panel.querySelector<HTMLInputElement | HTMLSelectElement>(`[data-p="${path}"]`)!;
const labels = () => [...panel.querySelectorAll('label')].map((label) => label.textContent?.trim());
/**
 * Matches the whole text or the aria-label, since buttons with just an icon have no text. The
 * first match wins: of the two buttons with 90° it is the one that turns left.
 */
const press = (label: string) =>
  [...panel.querySelectorAll('button')]
    .find((button) => [button.textContent, button.getAttribute('aria-label')].includes(label))!
    .click();
/**
 * Has to bubble, because the listeners sit on the panel and not on its controls.
 */
const say = (element: Element, type: string) => element.dispatchEvent(new Event(type, { bubbles: true }));

/**
 * One whole gesture: input applies the value, change settles it and closes the step to undo.
 */
function change(path: string, value: string | boolean): void {
  const element = control(path);
  if (typeof value === 'boolean') (element as HTMLInputElement).checked = value;
  else element.value = value;
  say(element, 'input');
  say(element, 'change');
}

/**
 * Asked anew each time, because undo replaces every item and a clip kept in a variable would be
 * the old one.
 */
const first = () => VX.v1[0] as TimelineClip;

describe('what is selected decides the panel', () => {
  // Each row has a name, how to select, the heading, labels that must be there and labels that
  // must not. Labels in neither list don't matter.
  test.each([
    ['nothing', () => vSelect(null), 'Project', ['Format', 'Background'], ['Speed']],
    ['a clip', () => vSelect({ kind: 'v1', id: 1 }), 'Clip', ['Speed', 'Framing'], ['Blend', 'Duration (s)']],
    ['a photo over it', () => vSelect({ kind: 'ovl', id: 20 }), 'Photo', ['Blend', 'Duration (s)'], ['Speed']],
    ['a title', () => vSelect({ kind: 'text', id: 10 }), 'Text', ['Font', 'Length (s)'], ['Box colour']],
    ['a caption', () => vSelect({ kind: 'text', id: 11 }), 'Caption', ['Font'], ['Spoken word']],
    ['a transition', () => vSelect({ kind: 'tr', id: 1 }), 'Transition', ['Duration'], ['Speed']],
    [
      'two items',
      () =>
        vSetSel([
          { kind: 'v1', id: 1 },
          { kind: 'text', id: 10 },
        ]),
      '2 items selected',
      [],
      ['Speed', 'Font'],
    ],
  ])('%s', (_, select, title, shown, hidden) => {
    select();
    expect(panel.querySelector('h3')?.textContent).toBe(title);
    expect(labels()).toEqual(expect.arrayContaining(shown));
    // One by one, because a negated arrayContaining would pass as soon as a single label of the
    // list is missing.
    for (const label of hidden) expect(labels()).not.toContain(label);
  });
});

describe('a control changes the selected item', () => {
  beforeEach(() => vSelect({ kind: 'v1', id: 1 }));

  test('while it moves, as one step', () => {
    const size = control('xf.scale');
    // A gesture is told by its element, so the slider has to survive each redraw for the three
    // values to share one step.
    for (const value of ['1.2', '1.4', '1.5']) {
      size.value = value;
      say(size, 'input');
      expect(first().xf.scale).toBe(Number(value));
    }
    say(size, 'change');
    expect(panel.querySelector('[id="vp_xf.scale-o"]')?.textContent).toBe('150%');
    expect(VX.undo).toHaveLength(1);
    vUndo();
    // Back to the size before the first value, not to the 1.4 before the last.
    expect(first().xf.scale).toBe(1);
  });

  test('a typed number counts within its limits, anything else not at all', () => {
    vSelect({ kind: 'text', id: 10 });
    // An empty field gives no value to apply, so the length stays at 5.
    change('dur', '');
    expect(VX.texts[0]!.dur).toBe(5);
    // Below the limit, so 0.2 is stored. The field shows it only once the change settles, as a
    // number field isn't redrawn while it is typed in.
    change('dur', '0.01');
    expect([VX.texts[0]!.dur, control('dur').value]).toEqual([0.2, '0.20']);
  });

  test('where it moves by keyframes, at the playhead', () => {
    panel.querySelector<HTMLElement>('[data-kf=x]')!.click();
    // The playhead is at 2, later than 0.05, so a keyframe at 0 comes along to hold the item still
    // until then.
    expect(first().kf.x).toEqual([
      { t: 0, v: 0 },
      { t: 2, v: 0 },
    ]);
    // Goes into the keyframe at 2; the base value in xf stays 0.
    change('xf.x', '0.5');
    expect([first().kf.x?.[1]?.v, first().xf.x]).toEqual([0.5, 0]);
    // Far behind the clip's end. The time inside the item is clamped to 0 to 10, so the next
    // keyframe lands at t 10.
    VX.time = 500;
    renderInspector();
    change('xf.x', '0.7');
    expect(first().kf.x?.at(-1)).toEqual({ t: 10, v: 0.7 });
    // What the keyframes give at the playhead, 0.7, becomes the base value before they are
    // dropped.
    press('Clear keyframes');
    expect([first().kf, first().xf.x]).toEqual([{}, 0.7]);
  });

  test('a ready-made motion goes along whole, until a keyframe is set by hand', () => {
    const popsUp = [
      { t: 0, v: 0 },
      { t: 0.35, v: 0.25 },
    ];
    Object.assign(VX.ovl[0]!, { kf: { scale: popsUp }, motion: 'pop' });
    vSelect({ kind: 'ovl', id: 20 });
    const sizes = () => VX.ovl[0]!.kf.scale?.map(({ v }) => v);
    // The playhead at 2 is behind both keyframes, yet no third one is added while motion is set:
    // the final 0.25 becomes 0.5.
    change('xf.scale', '0.5');
    expect(sizes()).toEqual([0, 0.5]);
    // Takes motion away and sets a keyframe of 0.5 at 2, so the next change moves that one alone.
    panel.querySelector<HTMLElement>('[data-kf=scale]')!.click();
    change('xf.scale', '0.75');
    expect(sizes()).toEqual([0, 0.5, 0.75]);
  });

  test('a look keeps the colour table, and is "custom" once a value is changed', () => {
    VX.luts = { lut1: { name: 'Night', n: 2, data: new Uint8Array(32), h: null } };
    Object.assign(first().fx, { lut: 'lut1', lutMix: 0.5, contrast: 0.9 });
    const look = panel.querySelector<HTMLSelectElement>('[data-look]')!;
    look.value = 'warm';
    say(look, 'change');
    // The contrast of 0.9 gives way to that of the look, while the table and its strength stay.
    expect(first().fx).toMatchObject({ look: 'warm', temp: 0.35, contrast: 0, lut: 'lut1', lutMix: 0.5 });
    change('fx.temp', '0.1');
    expect(first().fx.look).toBe('custom');
    expect(look.selectedOptions[0]?.text).toBe('Custom');
  });

  test('a mask and an EQ that were not there begin with all their values', () => {
    for (const [path, value] of [
      ['mask.w', '0.4'],
      ['eq.lo', '3'],
    ] as const) {
      // Put in by hand, as the listener goes by data-p alone and doesn't care who drew the
      // control.
      panel.insertAdjacentHTML(
        'beforeend',
        `<input data-p="${path}" type="range" min="-9" max="9" step="0.1">`,
      );
      change(path, value);
      panel.lastElementChild?.remove();
    }
    // Only w was set; type and h come from the values a new mask begins with.
    expect(first().mask).toMatchObject({ type: 'none', w: 0.4, h: 0.6 });
    expect(first().eq).toEqual({ lo: 3, mid: 0, hi: 0 });
  });
});

test('a transition that gets longer and shorter again leaves silent clips as they were', () => {
  // Leaves just 0.3 s of source behind out 10, too little for the longer transitions below.
  VX.media.get(100)!.duration = 10.3;
  VX.v1 = [1, 2].map((id) => clip(id, { mute: true, tr: { type: 'cross', dur: 0.5 } }));
  vSelect({ kind: 'tr', id: 1 });
  for (const value of ['1.5', '0.2', '2.5', '0.5']) {
    // No change event in between, so all four values belong to one gesture and the clips make room
    // anew after each.
    control('tr.dur').value = value;
    say(control('tr.dur'), 'input');
  }
  say(control('tr.dur'), 'change');
  expect(VX.v1.map(({ out }) => out)).toEqual([10, 10]);
});

test('text that is typed is one step, also when something else is pressed before the field is left', () => {
  VX.texts[1]!.words = [{ w: 'Text', s: 0, e: 1 }];
  vSelect({ kind: 'text', id: 11 });
  expect(labels()).toContain('Spoken word');
  const box = control('text');
  box.value = 'New';
  say(box, 'input');
  box.value = 'New words';
  say(box, 'input');
  expect(VX.texts[1]).toMatchObject({ text: 'New words' });
  expect(VX.texts[1]!.words).toBeUndefined();
  // Presses outside the field before it has sent its change. That must close the step by itself;
  // with buttons at 0 the press would be ignored.
  window.dispatchEvent(new PointerEvent('pointerdown', { buttons: 1 }));
  expect(VX.undo).toHaveLength(1);
  // The panel is redrawn when the step ends, and the words went with the first typed letter.
  expect(labels()).not.toContain('Spoken word');
  vUndo();
  expect(VX.texts[1]!.text).toBe('Text 11');
});

test('an edit that finishes while a text is typed comes between what was typed before and after', () => {
  vSelect({ kind: 'text', id: 10 });
  const type = (value: string) => {
    control('text').value = value;
    say(control('text'), 'input');
  };
  type('One');
  // Closes the typing step that is open, so the next input begins another: three steps in all.
  edit(() => VX.markers.push(3));
  type('One two');
  say(control('text'), 'change');
  const states = [];
  for (let i = 0; i < 3; i++) {
    vUndo();
    states.push([VX.texts[0]!.text, VX.markers.length]);
  }
  expect(states).toEqual([
    ['One', 1],
    ['One', 0],
    ['Text 10', 0],
  ]);
});

test('a section stays closed for the next item', () => {
  vSelect({ kind: 'v1', id: 1 });
  const section = () => panel.querySelector<HTMLDetailsElement>('[data-sec=speed]')!;
  expect(section().open).toBe(true);
  section().open = false;
  // Said by hand, so that the panel hears of it at once.
  say(section(), 'toggle');
  // Another kind of item in between, so the section can't be closed merely because its element was
  // left as it was.
  vSelect({ kind: 'text', id: 10 });
  vSelect({ kind: 'v1', id: 2 });
  expect(section().open).toBe(false);
});

test('turns, flips and slow zooms', () => {
  vSelect({ kind: 'v1', id: 1 });
  // Each press adds 270 and keeps the rest of 360: 270, 540 gives 180, 450 gives 90, and 360 gives
  // 0, which is stored as no turn.
  for (const turned of [270, 180, 90, undefined]) {
    press('90°');
    expect(first().turn).toBe(turned);
  }
  press('Mirror left to right');
  expect(first().flipH).toBe(true);
  press('Zoom in slowly');
  // From 1 to 1.18 times the clip's own size, which is 1 here, over its ten seconds.
  expect(first().kf.scale).toEqual([
    { t: 0, v: 1, e: 'linear' },
    { t: 10, v: 1.18, e: 'linear' },
  ]);
});

test('what one item has is used on all of its kind', () => {
  vSelect(null);
  press('Transitions on all cuts');
  // The last clip has no cut after it and stays without a transition.
  expect(VX.v1.map(({ tr }) => tr.type)).toEqual(['cross', 'cross', 'none']);
  expect(toastText()).toBe('Crossfade added to every cut');

  VX.ovl.push(normItem<'ovl'>({ id: 21, adj: true, in: 0, out: 4, start: 0 }, 'ovl') as OverlayClip);
  first().fx.contrast = 0.4;
  vSelect({ kind: 'v1', id: 1 });
  press('Use on all clips');
  // The photo over the track gets the contrast too, but the adjustment layer, last in the list,
  // keeps 0.
  expect([...VX.v1, ...VX.ovl].map(({ fx }) => fx.contrast)).toEqual([0.4, 0.4, 0.4, 0.4, 0]);

  Object.assign(VX.texts[1]!, { color: '#ff0000', upper: true });
  vSelect({ kind: 'text', id: 11 });
  press('Use this style on all captions');
  expect(VX.texts.map(({ color }) => color)).toEqual(['#ffffff', '#ff0000', '#ff0000']);
});

test('a foreign look goes to the selected clip or to all, keeps what it doesn’t name, and is one step to undo', () => {
  VX.ovl.push(normItem<'ovl'>({ id: 21, adj: true, in: 0, out: 4, start: 0 }, 'ovl') as OverlayClip);
  VX.v1[0]!.fx.lut = 'own';
  VX.v1[0]!.fx.fade = 0.5;
  // Only sat can be used. The exposure is no number, the table belongs elsewhere, and constructor
  // is a name that every object inherits.
  const grade = { fx: { sat: 0.4, exposure: 'much', lut: 'foreign', constructor: 1, curves: { m: 'x' } } };
  // Nothing is selected, so it goes to three clips and the photo, without the adjustment layer.
  expect(applyLook(grade)).toEqual({ clips: 4, toSelected: false });
  expect(VX.v1[0]!.fx).toMatchObject({ sat: 0.4, exposure: 0, fade: 0.5, lut: 'own' });
  expect(VX.ovl.map(({ fx }) => fx.sat)).toEqual([0.4, 0]);
  vUndo();
  expect([...VX.v1, ...VX.ovl].map(({ fx }) => fx.sat)).toEqual([0, 0, 0, 0, 0]);

  vSelect({ kind: 'v1', id: 2 });
  // A table of size 2 needs 2 × 2 × 2 rows, hence the eight.
  const cube = `LUT_3D_SIZE 2\n${'0 0 1\n'.repeat(8)}`;
  expect(applyLook({ name: 'Blue', cube })).toEqual({ clips: 1, toSelected: true });
  // The first clip still has its own table id, which has no entry in VX.luts and so no name.
  expect(VX.v1.map(({ fx }) => VX.luts[fx.lut ?? '']?.name)).toEqual([undefined, 'Blue', undefined]);
  for (const wrong of [{}, null, { name: 'No table', cube: 'LUT_3D_SIZE 9999' }]) {
    expect(() => applyLook(wrong)).toThrow();
  }
});
