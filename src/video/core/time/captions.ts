/** Captions as SubRip and WebVTT text. */
import type { CaptionCue } from '../types';

export { toSRT } from '../../../audio/dsp';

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
