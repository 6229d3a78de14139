/** Translates lines with models on this device. */
import type { TranslationPipeline } from '@huggingface/transformers';
import { downloadProgress, modelHub, TRANSLATION_MODELS } from '../../../../models';
import { EMOJI, type JobTools, serveJobs } from '../../../../shell';
import type { TranslationStep } from './languages';

/** What of the whole the models' download takes. */
const LOADING = 0.4;

const translationJobs = {
  async translate(
    { lines, steps }: { lines: readonly string[]; steps: readonly TranslationStep[] },
    { progress, signal }: JobTools,
  ): Promise<string[]> {
    // The models run in WebAssembly on the processor, which matches the device that each pipeline
    // is given below.
    const { pipeline } = await modelHub('wasm');
    const translators: TranslationPipeline[] = [];
    for (const [i, { model }] of steps.entries()) {
      signal.throwIfAborted();
      // Each model gets an equal share of the first 0.4. With two steps, half of the second
      // download stands at 0.4 * 1.5 / 2 = 0.3.
      const tell = (share: number, text?: string) => progress((LOADING * (i + share)) / steps.length, text);
      translators.push(
        await pipeline('translation', TRANSLATION_MODELS + model, {
          device: 'wasm',
          dtype: 'q8',
          progress_callback: downloadProgress('translation model', tell),
        }),
      );
    }
    const translated: string[] = [];
    for (const [i, line] of lines.entries()) {
      signal.throwIfAborted();
      progress(LOADING + ((1 - LOADING) * i) / lines.length, `Translating ${i + 1} of ${lines.length}`);
      // Emoji mean the same everywhere, and models make words of them.
      let text = line.replace(EMOJI, '').trim();
      // Each step works on the answer of the one before, so translators[k] has to belong to
      // steps[k]. From German to French the text passes through English.
      for (const [k, { prefix = '', m2m, from, to }] of steps.entries()) {
        if (!text) break;
        const languages: Record<string, unknown> = m2m ? { src_lang: from, tgt_lang: to } : {};
        const [answer] = await translators[k](prefix + text, languages);
        // A missing or empty answer leaves the text as it went into this step.
        text = (answer as { translation_text?: string } | undefined)?.translation_text?.trim() || text;
      }
      // A line of nothing but emoji comes back as it was, so the result keeps one entry for each
      // line.
      translated.push(text || line);
    }
    return translated;
  },
};

export type TranslationJobs = typeof translationJobs;

serveJobs(translationJobs);
