/** Counting the designs that match a word, of 1.3 million, beside summing as many bytes. */
import { inEditor, openImages } from './kit/page';
import type { Bench } from './run';

interface Hook {
  VC26?: { N: number; prep(groups: string[][], category: string): object; count(search: object): number };
}

const WORDS = ['birthday', 'photo', 'gold', 'nothing at all'];
const MOST = 10;

/** In the page: how many times as long each word takes. */
function compare(words: string[]): number[] {
  const VC26 = (window as never as { __velmoranImage: Hook }).__velmoranImage.VC26!;
  const bytes = new Uint8Array(VC26.N).fill(3);
  const sum = () => {
    let total = 0;
    for (let i = 0; i < bytes.length; i++) total += bytes[i]!;
    return total;
  };
  /** The middle one of many runs. */
  const time = (work: () => number) => {
    const times = Array.from({ length: 31 }, () => {
      const start = performance.now();
      if (work() < 0) throw new Error('Nothing was counted.');
      return performance.now() - start;
    });
    return times.sort((a, b) => a - b)[15]!;
  };
  const unit = time(sum);
  return words.map((word) => time(() => VC26.count(VC26.prep([[word]], 'All'))) / unit);
}

function run(): Promise<void> {
  return inEditor(async (page) => {
    await openImages(page);
    await page.waitForFunction(() => (window as never as { __velmoranImage: Hook }).__velmoranImage.VC26);
    const ratios = await page.evaluate(compare, WORDS);
    for (const [i, word] of WORDS.entries()) {
      console.log(`  "${word}": ${ratios[i]!.toFixed(1)} times as long (at most ${MOST})`);
    }
  });
}

export default { name: 'Searching 1.3 million templates', run } satisfies Bench;
