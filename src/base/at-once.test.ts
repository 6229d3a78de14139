import { expect, test } from 'vitest';
import { eachAhead, mapAtOnce } from './at-once';

test('some works go on at a time, their results keep the order, and a failure begins no more', async () => {
  let busy = 0;
  let most = 0;
  const begun: number[] = [];
  const work = async (turns: number) => {
    begun.push(turns);
    most = Math.max(most, ++busy);
    for (let i = 0; i < turns; i++) await null;
    busy--;
    if (turns === 1) throw new Error('one');
    return 10 * turns;
  };
  expect(await mapAtOnce([9, 2, 7, 3], 2, work)).toEqual([90, 20, 70, 30]);
  expect(most).toBe(2);
  begun.length = 0;
  await expect(mapAtOnce([9, 1, 4, 5], 2, work)).rejects.toThrow('one');
  expect(begun).toEqual([9, 1]);
});

test('the next works go on while a result is looked at, and one that failed says so when its turn has come', async () => {
  const begun: number[] = [];
  const work = async (item: number) => {
    begun.push(item);
    if (item === 3) throw new Error('three');
    return 10 * item;
  };
  const results = eachAhead([1, 2, 3, 4, 5], 2, work);
  expect((await results.next()).value).toBe(10);
  expect(begun).toEqual([1, 2]);
  expect((await results.next()).value).toBe(20);
  await expect(results.next()).rejects.toThrow('three');
  expect(begun).toEqual([1, 2, 3, 4]);
});
