/** Text in pieces that a voice can say in one go. */
import { sentencesOf } from '../../../../audio/dsp';
import { wordsIn } from '../../../../shell';

/** Models lose the thread in longer ones. */
const LONGEST_SENTENCE = 280;
const LONGEST_PART = 260;

export function ttsChunks(text: string): string[] {
  return sentencesOf(text).flatMap((sentence) => {
    if (sentence.length <= LONGEST_SENTENCE) return [sentence];
    const parts = [''];
    for (const word of wordsIn(sentence).flatMap((word) => word.match(/.{1,260}/gsu) ?? [])) {
      if (parts.at(-1)!.length + word.length <= LONGEST_PART) parts[parts.length - 1] += word;
      else parts.push(word);
    }
    return parts.map((part) => part.trim());
  });
}
