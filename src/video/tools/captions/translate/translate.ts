/** Translating lines: on this device, or by the site's language model. */
import * as v from 'valibot';
import { aiText, Failure, jobWorker, parseAiJson } from '../../../../shell';
import { languageName, trRoute } from './languages';
import type { TranslationJobs } from './worker';

export type TranslateProgress = (fraction: number, text: string) => void;

/**
 * As many lines as were given, in their order. Fails with "cancel" when the signal stops it, otherwise because a model
 * couldn't be had.
 */
export async function translateList(
  lines: readonly string[],
  from: string,
  to: string,
  onProgress: TranslateProgress = () => {},
  signal?: AbortSignal,
): Promise<string[]> {
  if (from === to || lines.length === 0) return [...lines];
  // A thread of its own for each run: the models are large, and ending it gives their memory back.
  const worker = jobWorker<TranslationJobs>(
    () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  );
  try {
    return await worker.run(
      'translate',
      { lines, steps: trRoute(from, to) },
      { signal, onProgress: (fraction, text = '') => onProgress(fraction, text) },
    );
  } finally {
    worker.end();
  }
}

const BATCH = 30;
const Lines = v.object({ lines: v.array(v.union([v.string(), v.number()])) });

/** Spoken lines for a dub, about as long as they were. Fails with "lines" when the answer can't be used. */
export async function translateLinesAi(
  lines: readonly string[],
  from: string,
  to: string,
  onProgress: TranslateProgress = () => {},
  signal?: AbortSignal,
): Promise<string[]> {
  const target = languageName(to);
  const system = `You translate spoken lines for a voice dub from ${languageName(from)} into ${target}. Reply with JSON only: {"lines":["...","..."]} with exactly one translated line for every input line, in the same order. Make each line sound natural when spoken by a native ${target} speaker, keep the meaning and tone, and keep it about as long as the original so it fits the same time. Keep names, brands and numbers. No notes, no quotes around lines, no line numbers.`;
  const translated: string[] = [];
  while (translated.length < lines.length) {
    signal?.throwIfAborted();
    const batch = lines.slice(translated.length, translated.length + BATCH);
    // A line break within a line would look like the next one.
    const prompt = batch.map((line, i) => `${i + 1}. ${line.replace(/\s+/g, ' ')}`).join('\n');
    const most = Math.round(Math.min(1500, 120 + 0.9 * batch.join(' ').length));
    const reply = v.safeParse(Lines, parseAiJson(await aiText(system, prompt, most, 0.3, signal)));
    const answers = reply.success
      ? reply.output.lines.map((line) =>
          String(line)
            .replace(/^\s*\d+[.)]\s*/, '')
            .trim(),
        )
      : [];
    if (answers.length !== batch.length || answers.includes('')) throw new Failure('lines');
    translated.push(...answers);
    onProgress(translated.length / lines.length, `Translating ${translated.length} of ${lines.length}`);
  }
  return translated;
}
