/*
 * Drives keepInStep with a fake player whose seeks end only when the test calls arrive(), under a
 * clock moved by hand, so that each jump takes a known time.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { keepInStep } from './in-step';

/** One that needs a while to get anywhere. */
class SlowPlayer extends EventTarget {
  jumps: number[] = [];
  seeking = false;
  paused = true;
  playbackRate = 1;
  private at = 0;
  get currentTime() {
    return this.at;
  }
  set currentTime(time: number) {
    this.jumps.push(time);
    this.seeking = true;
    this.at = time;
  }
  arrive() {
    this.seeking = false;
    this.dispatchEvent(new Event('seeked'));
  }
  play = async () => void (this.paused = false);
  pause = () => void (this.paused = true);
}

const player = new SlowPlayer();
const play = (time: number, end = 100) => keepInStep(player as unknown as HTMLVideoElement, time, 1, end);

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test('a player that comes late is sent so far ahead that it is there in time, and waits if it is early', () => {
  play(10);
  vi.advanceTimersByTime(1500);
  play(11.5);
  expect(player.jumps, 'once on its way it is left alone').toEqual([10]);
  player.arrive();
  play(11.6);
  // The first jump took 1.5 s, so this one aims at 11.6 + 1.5.
  expect(player.jumps).toEqual([10, 13.1]);
  vi.advanceTimersByTime(1000);
  player.arrive();
  // This jump took only 1 s: the player stands at 13.1, half a second early.
  play(12.6);
  expect(player.paused).toBe(true);
  play(13.1);
  expect([player.paused, player.playbackRate]).toEqual([false, 1]);
  // A clip that would be over by then keeps its picture.
  play(20, 20.5);
  // The aim would be 20 + 1 = 21, past the end at 20.5.
  expect(player.jumps).toHaveLength(2);
});
