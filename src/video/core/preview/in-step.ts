/** Keeps players in step with the sound, which goes on however long they need. */
import { clamp } from '../../../shell';

/** So far from its time a player goes on as it is, and so near it is back in step, in seconds. */
const UNSEEN = { from: 0.04, until: 0.01 } as const;
/** It catches up, or lets the sound catch up, by playing so much faster or slower. */
const CATCH_UP = 1.25;
/** Farther from its time it jumps, unless a jump takes longer than that. */
const NEAR = 0.25;
const LONGEST_JUMP = 4;
/** What players can do. */
const RATES = [0.0625, 16] as const;

/** Seconds that the last jump took: a second and more where key frames are far apart and the computer is busy. */
let jumpTakes = 0;

export function jumpTo(el: HTMLVideoElement, time: number): void {
  const began = performance.now();
  const arrived = () => {
    jumpTakes = Math.min(LONGEST_JUMP, (performance.now() - began) / 1000);
  };
  el.addEventListener('seeked', arrived, { once: true });
  el.currentTime = time;
}

/** Plays on at the source's `time`, in a clip whose picture ends at `end`. */
export function keepInStep(el: HTMLVideoElement, time: number, speed: number, end: number): void {
  if (el.seeking) return;
  const rate = clamp(speed, ...RATES);
  const late = (time - el.currentTime) / Math.max(1, rate);
  // It has arrived earlier than expected.
  if (late < -NEAR && late > -LONGEST_JUMP) {
    el.pause();
    return;
  }
  const aim = time + rate * jumpTakes;
  if (Math.abs(late) > Math.max(NEAR, jumpTakes) && aim < end) jumpTo(el, aim);
  const isInStep = Math.abs(late) < (el.playbackRate === rate ? UNSEEN.from : UNSEEN.until);
  const played = isInStep ? rate : clamp(late > 0 ? rate * CATCH_UP : rate / CATCH_UP, ...RATES);
  if (el.playbackRate !== played) el.playbackRate = played;
  // One that has come to its end a moment early would begin anew.
  if (el.paused && !el.ended) el.play().catch(() => {});
}
