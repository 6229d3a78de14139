/** Captions as SubRip and WebVTT text. */
import type { CaptionCue } from '../types';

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

/** The captions as the text of a file; WebVTT when asked for, else SubRip. */
export function toSRT(cues: readonly CaptionCue[], vtt = false): string {
  const mark = vtt ? '.' : ',';
  const written = cues.map(({ start, dur, text }, i) => {
    const number = vtt ? '' : `${i + 1}\n`;
    return `${number}${cueTime(start, mark)} --> ${cueTime(start + dur, mark)}\n${withoutBlankLines(text)}\n`;
  });
  return (vtt ? 'WEBVTT\n\n' : '') + written.join('\n');
}

/** Optional hours, minutes, seconds. */
const TIME = /^(?:(\d+):)?(\d+):(\d+(?:\.\d*)?)$/;

function readTime(text: string): number {
  const found = TIME.exec(text.trim().replace(',', '.'));
  return found ? Number(found[1] ?? 0) * 3600 + Number(found[2]) * 60 + Number(found[3]) : Number.NaN;
}

/** Reads SubRip, WebVTT and what looks like them. What can't be read is left out. */
export function parseSubs(text: string): CaptionCue[] {
  const cues: CaptionCue[] = [];
  for (const block of text.replaceAll('\r', '').split(/\n(?:[^\S\n]*\n)+/)) {
    const lines = block.split('\n').filter((line) => line.trim());
    const timing = lines.findIndex((line) => line.includes('-->'));
    if (timing < 0) continue;
    const [from, to = ''] = lines[timing].split('-->');
    const start = readTime(from);
    const end = readTime(to.trim().split(/\s/)[0]);
    if (!(end > start)) continue;
    const said = lines.slice(timing + 1).join('\n');
    cues.push({ start, dur: end - start, text: said.replace(/<[^>]*>/g, '') });
  }
  return cues;
}
