/** The level meter under the waveform: what is heard, or what the microphone hears. */
import { byId, clamp, gainToDb, THEME } from '../../shell';
import { meterAnalysers } from '../dsp';

/** The decibels that the scale names; they lie where the bar ends at that level. */
export const METER_MARKS = [-60, -40, -24, -12, -6, 0] as const;
const LOWEST = -60;
const WARN_FROM = -12;
const CLIP_FROM = -3;
/** Per frame. */
const LEVEL_FALL = 0.86;
const HOLD_FALL = 0.985;
/** Pixels between the lines that cut the bars into segments. */
const SEGMENT = 4;

/** 0 to 1 along the meter. */
export function meterPosition(decibels: number): number {
  return clamp((decibels - LOWEST) / -LOWEST, 0, 1);
}

interface Row {
  level: number;
  hold: number;
}

const rows: readonly [Row, Row] = [
  { level: 0, hold: 0 },
  { level: 0, hold: 0 },
];
let playing = false;
let microphone: AnalyserNode | null = null;
const samples = new Float32Array(1024);

function silence(): void {
  for (const row of rows) row.level = row.hold = 0;
  drawMeter();
}

/** Whether the clip is heard. */
export function meterOutput(on: boolean): void {
  playing = on;
  if (!on) silence();
}

/** While a microphone is given, both rows show it. */
export function meterMicrophone(analyser: AnalyserNode | null): void {
  microphone = analyser;
  if (!analyser) silence();
}

function sourceOf(row: number): AnalyserNode | undefined {
  return microphone ?? (playing ? meterAnalysers()[row] : undefined);
}

function peakOf(source: AnalyserNode | undefined): number {
  if (!source) return 0;
  source.getFloatTimeDomainData(samples);
  let peak = 0;
  for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

export function drawMeter(): void {
  const canvas = byId<HTMLCanvasElement>('meter');
  const context = canvas.getContext('2d');
  if (!context || canvas.clientWidth === 0) return;
  const scale = canvas.width / canvas.clientWidth;
  const width = canvas.clientWidth;
  const height = canvas.height / scale;
  context.setTransform(scale, 0, 0, scale, 0, 0);
  context.fillStyle = THEME.deep;
  context.fillRect(0, 0, width, height);
  for (const [index, row] of rows.entries()) {
    row.level = Math.max(peakOf(sourceOf(index)), row.level * LEVEL_FALL);
    row.hold = Math.max(row.level, row.hold * HOLD_FALL);
    const top = (height / 2) * index + 1;
    const thick = height / 2 - 2;
    const end = meterPosition(gainToDb(row.level));
    const part = (from: number, to: number, colour: string) => {
      if (to <= from) return;
      context.fillStyle = colour;
      context.fillRect(from * width, top, (to - from) * width, thick);
    };
    const warn = meterPosition(WARN_FROM);
    const clip = meterPosition(CLIP_FROM);
    part(0, Math.min(end, warn), THEME.ok);
    part(warn, Math.min(end, clip), THEME.warn);
    part(clip, end, THEME.head);
    if (row.hold > 0.001) {
      context.fillStyle = THEME.fg;
      context.fillRect(meterPosition(gainToDb(row.hold)) * width, top, 2, thick);
    }
  }
  context.fillStyle = THEME.deep;
  context.globalAlpha = 0.5;
  for (let x = SEGMENT; x < width; x += SEGMENT) context.fillRect(x - 0.5, 0, 1, height);
  context.globalAlpha = 1;
  context.fillRect(0, height / 2 - 0.5, width, 1);
}
