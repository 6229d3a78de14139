/** Captions as SubRip and WebVTT text. */

/** What is shown, and when, in seconds. */
export interface TimedText {
  start: number;
  dur: number;
  text: string;
}

function cueTime(seconds: number, mark: ',' | '.'): string {
  const ms = Math.round(seconds * 1000);
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const clock = `${two(ms / 3_600_000)}:${two((ms / 60_000) % 60)}:${two((ms / 1000) % 60)}`;
  return `${clock}${mark}${String(ms % 1000).padStart(3, '0')}`;
}

/** A blank line inside a caption would end it for every reader. */
function withoutBlankLines(text: string): string {
  return text
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .join('\n');
}

/** WebVTT takes "I <3 you" for the beginning of a tag, and shows nothing of what follows. */
const MARKS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** The captions as the text of a file; WebVTT when asked for, else SubRip. */
export function toSRT(cues: readonly TimedText[], vtt = false): string {
  const mark = vtt ? '.' : ',';
  const written = cues.map(({ start, dur, text }, i) => {
    const number = vtt ? '' : `${i + 1}\n`;
    const shown = withoutBlankLines(text);
    const said = vtt ? shown.replace(/[&<>]/g, (sign) => MARKS[sign] ?? sign) : shown;
    return `${number}${cueTime(start, mark)} --> ${cueTime(start + dur, mark)}\n${said}\n`;
  });
  return (vtt ? 'WEBVTT\n\n' : '') + written.join('\n');
}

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

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', nbsp: ' ', lrm: '', rlm: '' };

/** What is seen of a caption: no tags, no places like "{\an8}", and marks for what they stand for. */
function shownText(lines: readonly string[]): string {
  return lines
    .join('\n')
    .replace(/<(?:\/?[a-z]|\d+:)[^<>]*>|\{\\[^{}]*\}/gi, '')
    .replace(/&(amp|lt|gt|nbsp|lrm|rlm);/g, (_, name: string) => SIGNS[name] ?? '');
}

/** Reads SubRip, WebVTT and what looks like them. What can't be read is left out. */
export function parseSubs(text: string): TimedText[] {
  const cues: TimedText[] = [];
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
