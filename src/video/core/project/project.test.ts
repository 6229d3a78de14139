// @vitest-environment happy-dom
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { projSaveNow } from '../operations';
import { stabOffsetAt } from '../render';
import { itemFields, mediaFields, SNAPSHOT_KEYS } from '../tables/saved';
import { useEmptyProject } from '../test-kit';
import type { MediaRecord } from '../types';
import { frameRate, normItem, VX } from '../vx';
import { attach, attachedTo, readAttached } from './attached';
import { vSaveSoon } from './autosave';
import { readState } from './decode';
import { describeChange } from './history';
import { nextProjectName } from './index-list';
import { knownFilms } from './known-media';
import { readLuts, writeLuts } from './luts';
import { entryName } from './project-file';
import { keeper, projectRecord } from './save';
import { keepOnlySeries, keepSeries, seriesHolders } from './series';
import { applySnapshot, edit, takeSnapshot, vUndo } from './undo';

// All tests write straight into the one shared VX. The counts of rows further down, such as 4 and
// 2, hold only if nothing is left over from elsewhere.
useEmptyProject();

test('a project that was written reads back as it was', () => {
  VX.v1 = [
    normItem(
      { id: 3, mediaId: 1, in: 0, out: 4, speed: 2, efx: { vhs: 1 }, kf: { x: [{ t: 0, v: 1 }] } } as never,
      'v1',
    ),
  ];
  VX.texts = [
    normItem({ id: 4, text: 'Ünï “quoted”', start: 1, dur: 2, words: [{ w: 'a', s: 0, e: 1 }] }, 'text'),
  ];
  VX.markers = [1, 2.5];
  VX.aspect = '9:16';
  const written = takeSnapshot();
  const { fields, nextId } = readState(written);
  // The fields go through JSON as well, so that keys that are undefined don't count as a
  // difference.
  expect(JSON.parse(JSON.stringify(fields))).toEqual(JSON.parse(written));
  // No counter was handed in: the highest id in use is 4, so the next one is 5.
  expect(nextId).toBe(5);
});

test('rooms say what their fields may hold, and a file brings in no others', () => {
  const mix = v.object({ master: v.number() });
  SNAPSHOT_KEYS.add({ id: 'mix', initial: () => ({ master: 1 }), schema: mix } as never);
  itemFields.add({ id: 'pin', schema: v.object({ on: v.boolean() }) });
  mediaFields.add({ id: 'pro', schema: v.object({ tc: v.string() }) });
  // No schema knows `later`. It stands on the clip, in its `xf` and in its `pin`, so that each
  // depth is tried.
  const clip = { mediaId: 1, in: 0, out: 1, later: 1, xf: { later: 1 } };
  const state = JSON.stringify({
    mix: { master: 'x' },
    v1: [
      { ...clip, id: 2, pin: { on: true, later: 1 } },
      { ...clip, id: 3, pin: 'x' },
    ],
  });
  const read = (origin: 'store' | 'file') => {
    const { fields } = readState(state, 1, origin);
    return [fields['mix' as 'bg'], fields.v1] as const;
  };
  const [fileMix, [first, second] = []] = read('file');
  // The master is a string, which its schema refuses, so the initial value takes its place.
  expect(fileMix).toEqual({ master: 1 });
  expect(first).toMatchObject({ pin: { on: true } });
  expect(JSON.stringify([first, second])).not.toMatch(/later|"pin":"x"/);
  // The store may hold what a newer version has written.
  const [, [kept] = []] = read('store');
  // What is missing is filled in beside what is unknown: `xf` gets its x of 0 and keeps `later`.
  expect(kept).toMatchObject({ later: 1, pin: { on: true, later: 1 }, xf: { x: 0, later: 1 } });

  const media = { id: 1 } as MediaRecord;
  // Only `pro`, which has a schema, lands on the record. The unknown fields must not become
  // properties of it, but `attachedTo` still hands them back for the next save.
  attach(media, readAttached({ id: 1, pro: { tc: '01:00' }, later: 1, url: 'javascript:' }, 'store'));
  expect(media).toMatchObject({ id: 1, pro: { tc: '01:00' } });
  expect(media).not.toHaveProperty('url');
  expect(attachedTo(media)).toEqual({ pro: { tc: '01:00' }, later: 1, url: 'javascript:' });
  // From a file the unknown fields are dropped, and `pro` as well, since its `tc` is a number here
  // and not a string.
  expect(readAttached({ path: 'a', pro: { tc: 1 }, url: 'javascript:' }, 'file')).toEqual({});
});

test('what somebody else wrote can’t break the editor or its markup', () => {
  const { fields, nextId } = readState(
    JSON.stringify({
      v1: [
        {
          id: 1,
          mediaId: 1,
          in: 0,
          out: 4,
          speed: 'fast',
          xf: { x: null, crop: 7 },
          fx: { exposure: '9', lut: {}, curves: { m: [[0, 0], null] } },
          vk: [{ t: 1e300, v: 0 }],
          volume: null,
        },
        { id: 1, mediaId: 2, in: 0, out: 1, future: { kept: true } },
        { id: 9, mediaId: 2, in: 5, out: 1 },
        'clip',
        null,
      ],
      texts: [
        {
          id: 'x',
          text: { html: 1 },
          start: 0,
          dur: 1,
          color: 'red;background:url(//evil)',
          gaveWay: { own: { start: 0, length: 1, lane: 1e9, lasts: 1 }, now: { start: 0, length: 1, lane: 0 } },
        },
      ],
      audio: { 0: 'no list' },
      markers: [1, 'two'],
      aspect: '<b>',
      bg: '"><img>',
      inPt: 'x',
    }),
    2,
  );
  const [first, second] = fields.v1 ?? [];
  // Of five entries two remain. The clip with id 9 ends at 1 before it begins at 5, and the last
  // two are no objects.
  expect(fields.v1).toHaveLength(2);
  // Each bad value falls back alone, and the clip stays. The exposure '9' is not turned into a
  // number: it becomes 0.
  expect([first?.speed, first?.xf.x, first?.xf.crop.l, first?.fx.exposure, first?.volume]).toEqual([
    1, 0, 0, 0, 1,
  ]);
  // One bad point costs the whole curve, and a key at 1e300 leaves no `vk` behind.
  expect([first?.fx.lut, first?.fx.curves, first?.vk]).toEqual([null, undefined, undefined]);
  // The second clip repeats id 1 and the text has 'x' for an id, yet all three must end up with
  // ids of their own.
  expect(new Set([first?.id, second?.id, fields.texts?.[0]?.id]).size).toBe(3);
  // Without an origin the state is read as one from the store, so an unknown field survives.
  expect(second).toMatchObject({ future: { kept: true } });
  expect(fields.texts?.[0]).toMatchObject({ text: '', color: '#ffffff' });
  // An edit would put it back onto its lane.
  expect(fields.texts?.[0]).not.toHaveProperty('gaveWay');
  expect([fields.audio, fields.markers, fields.aspect, fields.bg, fields.inPt]).toEqual([
    [],
    [],
    '16:9',
    '#000000',
    null,
  ]);
  // The counter handed in was 2, but it has to get past the 9 of the dropped clip and past the ids
  // given out anew.
  expect(nextId).toBeGreaterThan(10);
  // This is valid JSON but no record of fields. `openProject` relies on the throw: it comes before
  // the open project is emptied.
  expect(() => readState('[]')).toThrow();
});

test('an hour of steadied film leaves undo steps small, and its path stays while anything names it', () => {
  // 72,000 values at 20 a second make 3600 seconds, the length of the clip.
  const hour = new Float32Array(72_000).fill(0.01);
  const steady = (path: Float32Array) => {
    const [dx, dy] = [keepSeries(path), keepSeries(path.slice())];
    return { on: true, t0: 0, fps: 20, dx, dy };
  };
  const clip = normItem({ id: 1, mediaId: 1, in: 0, out: 3600 }, 'v1');
  VX.v1 = [clip];
  // The clip is looked up anew each time, because Undo restores the items from text and `clip` may
  // no longer be the one in VX.
  const shift = () => stabOffsetAt(VX.v1[0]!, 1800)?.x.toFixed(2);
  edit(() => {
    clip.stab = steady(hour);
  });
  // A snapshot names the rows by id. Written out, two rows of 72,000 numbers would be far longer
  // than 2000 characters.
  expect([takeSnapshot().length < 2000, shift()]).toEqual([true, '0.01']);
  edit(() => {
    VX.v1[0]!.stab = steady(hour.map(() => 0.02));
  });
  // Four rows are held by now, two for each steadying, but the record takes only those that the
  // present state names.
  expect(Object.values(projectRecord().series ?? {})).toHaveLength(2);
  vUndo();
  expect(shift()).toBe('0.01');
  // The step that could be redone is gone with the next edit, and with it what only it named.
  expect(VX.series.size).toBe(4);
  edit(() => {
    VX.bg = '#111111';
  });
  expect([VX.series.size, shift()]).toEqual([2, '0.01']);
  edit(() => {
    delete VX.v1[0]!.stab;
  });
  // The step that deleted the path and these 99 make 100, which is as many as Undo keeps. The
  // state before the deletion still names both rows, so they stay.
  for (let i = 0; i < 99; i++) edit(() => VX.markers.push(i));
  expect(VX.series.size).toBe(2);
  // The oldest step goes, the last that could bring the path back.
  edit(() => VX.markers.push(99));
  expect(VX.series.size).toBe(0);
  // A copied clip takes its path along into the next project.
  clip.stab = steady(hour);
  // The clip is no longer in VX, so only this holder speaks for its rows. `keepOnlySeries` gets
  // every id and a test that spares none, and must still leave these two.
  seriesHolders.add({ id: 'copied', held: () => [clip] });
  keepSeries(hour);
  keepOnlySeries(VX.series.keys(), () => false);
  expect([...VX.series.keys()]).toEqual([clip.stab.dx, clip.stab.dy]);
});

test('a field that was unset is unset again after Undo', () => {
  // The frame rate is undefined here, and JSON leaves such a field out. `applySnapshot` must
  // therefore reset what the text doesn't mention; merging alone would leave the 25.
  const before = takeSnapshot();
  VX.fps = 25;
  applySnapshot(before);
  expect([VX.fps, frameRate()]).toEqual([undefined, 30]);
});

test('steps are told in words', () => {
  const text = (id: number, more = {}) => normItem({ id, text: 'a', start: id, dur: 1, ...more }, 'text');
  const state = (change: () => void) => {
    change();
    return takeSnapshot();
  };
  const start = state(() => (VX.texts = [text(1)]));
  // Each change is compared with `start`, and the first five replace only the texts. The one that
  // touches other fields comes last, because nothing here sets those back. A split is told by a
  // text that got shorter while a new one appeared.
  const cases: [() => void, string][] = [
    [() => (VX.texts = [text(1), text(2), text(3)]), 'Added 2 texts'],
    [() => (VX.texts = [text(1, { dur: 0.5 }), text(2)]), 'Split text'],
    [() => (VX.texts = []), 'Deleted text'],
    [() => (VX.texts = [text(1, { text: 'b', dur: 3 })]), 'Edited text'],
    [() => (VX.texts = [text(1, { start: 9, cap: true })]), 'Moved caption'],
    [
      () => Object.assign(VX, { texts: [text(1)], aspect: '1:1', markers: [1], bg: '#fff' }),
      'Markers, Format 1:1',
    ],
  ];
  for (const [change, label] of cases) expect(describeChange(start, state(change))).toBe(label);
  // Two equal states and a text that isn't JSON both get the general word; neither may throw.
  expect([describeChange(start, start), describeChange('{', start)]).toEqual(['Edit', 'Edit']);
});

test('names are free, and files keep theirs', () => {
  const named = (...names: string[]) => names.map((name, i) => ({ id: `${i}`, name, updated: 0 }));
  // The first gap is taken, not the number after the highest: 2 and 4 are in use, so it is 3.
  expect(nextProjectName(named('My video', 'My video 2', 'My video 4'))).toBe('My video 3');
  const file = new File([], 'clip.MOV');
  // The file's extension is added only where the name lacks it, whatever its case: 'clip' gets
  // .MOV, while 'clip.mov' stays as it is.
  expect(['clip', 'clip.mov', 'a/b:c?'].map((name) => entryName({ id: 7, name, file }))).toEqual([
    'media/7-clip.MOV',
    'media/7-clip.mov',
    'media/7-abc.MOV',
  ]);
});

test('colour tables survive a file, also one from when they were written as records', () => {
  const data = Uint8Array.from({ length: 32 }, (_, i) => i);
  const lut = { name: 'Warm', n: 2, data, h: null };
  expect(readLuts(JSON.parse(JSON.stringify(writeLuts({ a: lut }))))).toEqual({ a: lut });
  // Without `writeLuts`, JSON turns the typed array into a record of indexes, which is the older
  // form.
  expect(readLuts(JSON.parse(JSON.stringify({ a: lut })))).toEqual({ a: lut });
  // An edge of 3 would need 3³ × 4 = 108 numbers, and there are 32.
  expect(readLuts({ a: { ...lut, n: 3 }, b: null, c: 4 })).toEqual({});
});

test('a closing page has little to write: what is known of the videos is as it was read, and new colour tables count as unsaved', () => {
  const address = 'data:image/jpeg;base64,AA==';
  const film = { id: 11, kind: 'video', thumb: address, strip: [0, 1].map((t) => ({ t, url: address })) };
  const stored = knownFilms.write([film as unknown as MediaRecord]).slice();
  const look = knownFilms.read(stored).get(film.id as unknown as MediaRecord['id']);
  // It has to be the very same list, not an equal one: what was read in is handed back without
  // being written anew.
  expect(knownFilms.write([{ ...film, ...look } as unknown as MediaRecord])).toBe(stored);
  // The same pictures in a new strip array are not recognised as those that were read. With `true`
  // such a film is left out; without it, it is written again with equal content.
  const other = [{ ...film, strip: [...film.strip] } as unknown as MediaRecord];
  expect(knownFilms.write(other, true)).toHaveLength(0);
  expect(knownFilms.write(other)).toEqual(stored);

  expect(keeper.isLeftUnsaved()).toBe(false);
  // Nothing calls `vSaveSoon` here, so the keeper has to notice the new tables by itself.
  VX.luts = { warm: { name: 'Warm', n: 33, data: new Uint8Array(33 ** 3 * 4), h: null } };
  expect(keeper.isLeftUnsaved()).toBe(true);
});

test('a burst of changes is saved once, and somebody who never pauses all the same', async () => {
  // The clock is faked together with the timers, since the times of the saves are measured with
  // it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const saves: number[] = [];
  const start = performance.now();
  projSaveNow.provide(async () => {
    saves.push(performance.now() - start);
    return true;
  });
  VX.pid = 'p1';
  vSaveSoon();
  await vi.advanceTimersByTimeAsync(1000);
  vSaveSoon();
  await vi.advanceTimersByTimeAsync(3000);
  // The second change at 1000 starts the quiet time of 1500 anew, so the one save comes at 2500.
  expect(saves).toEqual([2500]);
  for (let i = 0; i < 12; i++) {
    vSaveSoon();
    await vi.advanceTimersByTimeAsync(500);
  }
  // Changes every 500 ms from 4000 on never leave 1500 of quiet. A save comes 3000 after the first
  // unsaved change instead: at 7000, and for the change made right after that, at 10,000.
  expect(saves).toEqual([2500, 7000, 10_000]);
  vi.useRealTimers();
});
