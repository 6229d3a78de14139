/** The two level bars beside the transport. */
import { meterAnalysers } from '../../../audio/dsp';
import { byId, clamp, gainToDb } from '../../../shell';
import { VX } from '../vx';

const LOWEST_DB = -48;
const FALL = 0.86;
const HOLD_MS = 1200;

/** Left and right. */
export const MTR = {
  /** Levels that fall slowly, and the highest of late with its time in ms. */
  pk: [0, 0],
  hold: [0, 0],
  ht: [0, 0],
  buf: new Float32Array(0),
};

const place = (level: number) => clamp((gainToDb(level) - LOWEST_DB) / -LOWEST_DB, 0, 1) * 100;

function levelOf(analyser: AnalyserNode | undefined): number {
  if (!analyser) return 0;
  if (MTR.buf.length !== analyser.fftSize) MTR.buf = new Float32Array(analyser.fftSize);
  analyser.getFloatTimeDomainData(MTR.buf as Float32Array<ArrayBuffer>);
  return MTR.buf.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
}

/** Runs with every frame of the preview; after playing has stopped, until the bars have fallen. */
export function updateMeter(live = VX.playing): void {
  const now = performance.now();
  const analysers = live ? meterAnalysers() : [];
  const bars = byId('vMeter').children;
  for (const channel of [0, 1]) {
    const peak = Math.max(levelOf(analysers[channel]), MTR.pk[channel]! * FALL);
    MTR.pk[channel] = peak;
    if (peak >= MTR.hold[channel]! || now - MTR.ht[channel]! > HOLD_MS) {
      MTR.hold[channel] = peak;
      MTR.ht[channel] = now;
    }
    const bar = bars[channel] as HTMLElement | undefined;
    bar?.style.setProperty('--v', `${place(peak).toFixed(1)}%`);
    bar?.style.setProperty('--h', `${place(MTR.hold[channel]!).toFixed(1)}%`);
    bar?.classList.toggle('clip', MTR.hold[channel]! >= 0.999);
  }
  if (!live && MTR.pk.some((peak) => peak > 0.001)) requestAnimationFrame(() => updateMeter());
}
