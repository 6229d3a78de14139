/** Text in pieces that a voice can say in one go. */

/** In all the languages that can be spoken. */
const END = '.!?…。！？।؟';
/** Up to a mark that ends a sentence, with the quotes after it, or to the end of the line. A point inside a number is none. */
const SENTENCE = new RegExp(
  `(?:[^${END}\\n]|(?<=\\d)\\.(?=\\d))+(?:[${END}]+["'”’)\\]」』）]*|(?=\\n|$))`,
  'g',
);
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
  const sentences = text.replaceAll('\r', '').match(SENTENCE) ?? [];
  return sentences
    .map((sentence) => sentence.trim())
    .filter(Boolean)
    .flatMap((sentence) => {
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
