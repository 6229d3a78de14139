/** Captions as SubRip and WebVTT text. */
import type { CaptionCue } from '../types';

export { toSRT } from '../../../audio/dsp';

/** Optional hours, minutes, seconds. */
const TIME = /^(?:(\d+):)?(\d+):(\d+(?:\.\d*)?)$/;

function readTime(text: string): number {
  const found = TIME.exec(text.trim().replace(',', '.'));
  return found ? Number(found[1] ?? 0) * 3600 + Number(found[2]) * 60 + Number(found[3]) : Number.NaN;
}

/** In seconds. Projects hold no later time. */
const LATEST = 1e9;

interface Timing {
  start: number;
  end: number;
}

function readTiming(line: string): Timing | null {
  const [from = '', to] = line.split('-->');
  if (to === undefined) return null;
  const start = readTime(from);
  const end = readTime(to.trim().split(/\s/)[0] ?? '');
  return end <= LATEST && start >= 0 ? { start, end } : null;
}

const MARKS: Record<string, string> = { amp: '&', lt: '<', gt: '>', nbsp: ' ', lrm: '', rlm: '' };

/** What is seen of a caption: no tags, no places like "{\an8}", and marks for what they stand for. */
function shownText(lines: readonly string[]): string {
  return lines
    .join('\n')
    .replace(/<(?:\/?[a-z]|\d+:)[^<>]*>|\{\\[^{}]*\}/gi, '')
    .replace(/&(amp|lt|gt|nbsp|lrm|rlm);/g, (_, name: string) => MARKS[name] ?? '');
}

/** Reads SubRip, WebVTT and what looks like them. What can't be read is left out. */
export function parseSubs(text: string): CaptionCue[] {
  const cues: CaptionCue[] = [];
  // Very old files end their lines with carriage returns alone.
  const clean = text.includes('\n') ? text.replaceAll('\r', '') : text.replaceAll('\r', '\n');
  for (const block of clean.split(/\n(?:[^\S\n]*\n)+/)) {
    const lines = block.split('\n').filter((line) => line.trim());
    // Some programs leave no blank line between captions.
    const starts = lines.flatMap((line, i) => (readTiming(line) ? [i] : []));
    for (const [k, at] of starts.entries()) {
      const timing = readTiming(lines[at] ?? '');
      if (!timing || !(timing.end > timing.start)) continue;
      const next = starts[k + 1];
      const numbered = next !== undefined && /^\s*\d+\s*$/.test(lines[next - 1] ?? '');
      const said = lines.slice(at + 1, numbered ? Math.max(at + 1, next - 1) : next);
      cues.push({ start: timing.start, dur: timing.end - timing.start, text: shownText(said) });
    }
  }
  return cues;
}
