/** Text in pieces that a voice can say in one go. */
import { sentencesOf } from '../../../../audio/dsp';

/** Models lose the thread in longer ones. */
const LONGEST_SENTENCE = 280;
const LONGEST_PART = 260;

function words(sentence: string): string[] {
  return sentence
    .split(/\s+|(?<=[,;:])(?!\d)/)
    .filter(Boolean)
    .flatMap((word) => word.match(/.{1,260}/gsu) ?? []);
}

export function ttsChunks(text: string): string[] {
  return sentencesOf(text).flatMap((sentence) => {
    if (sentence.length <= LONGEST_SENTENCE) return [sentence];
    const parts: string[] = [];
    for (const word of words(sentence)) {
      const last = parts.at(-1);
      if (last !== undefined && last.length + 1 + word.length <= LONGEST_PART) {
        parts[parts.length - 1] = `${last} ${word}`;
      } else parts.push(word);
    }
    return parts;
  });
}
