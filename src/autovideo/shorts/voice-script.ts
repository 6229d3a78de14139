/** What a voice says in a short. */
import type { ScriptLine, ShortsFormat } from './format';
import { type ShortsList, trimText } from './list';
import { spokenName } from './queries';
import { speakable, spokenSentence } from './speakable';

export interface VoiceScript {
  lines: ScriptLine[];
  /** At the end. */
  cta: string;
}

export function voiceScript(format: ShortsFormat, { title, cta, items }: ShortsList): VoiceScript {
  const lines = items.map(({ name, place }, i) => {
    const said = { name: speakable(spokenName(name)), place: speakable(trimText(place)) };
    const line = format.say({ title, ...said, i, n: items.length });
    if (i > 0 || format.isUntitled) return line;
    return { ...line, a: `${spokenSentence(title.replace(/…$/, ''))} ${line.a}`.trim() };
  });
  return { lines, cta: spokenSentence(cta) };
}

/** As one reads it: what comes with the answer behind the rest. */
export const readScript = ({ lines, cta }: VoiceScript): string[] =>
  [...lines.map(({ a, b }) => (b ? `${a} … ${b}` : a)), cta].filter(Boolean);
