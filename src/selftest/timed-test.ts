/** One test of the run: it has so much time, and nobody is there to answer questions. */
import { closeDialog, openDialog } from '../shell';

/** One line of the run. Without `ok` it only informs. */
export interface SelfTestResult {
  ok?: boolean;
  name: string;
  detail: string;
}

/** Text alone means that all is well. */
export type TestAnswer = string | { ok?: boolean; msg?: string } | undefined;

/** Nobody waits for it any more once the signal is aborted: then it must change nothing. */
export type SelfTest = (signal: AbortSignal) => Promise<TestAnswer>;

const USUAL_LIMIT_MS = 60_000;
const LONGEST_DETAIL = 300;

let asked: ((question: string) => void) | null = null;

/**
 * An editor asks when it would lose something. While a test runs the answer is no, and the test has failed: it was to
 * work on its own projects only.
 */
export function installQuestions(): void {
  openDialog.extend('the self-test declines', (next) => (spec) => {
    const dialog = next(spec);
    if (asked) {
      asked(spec.title);
      // Whoever opened it has to get it first.
      queueMicrotask(() => dialog.close());
    }
    return dialog;
  });
}

export function errorText(error: unknown): string {
  const { message, name } = (error ?? {}) as { message?: string; name?: string };
  return message || name || String(error);
}

export async function runTimedTest(
  name: string,
  test: SelfTest,
  limit = USUAL_LIMIT_MS,
): Promise<SelfTestResult> {
  const began = performance.now();
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const broken = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('took too long')), limit);
    asked = (question) => reject(new Error(`the editor asked “${question}”`));
  });
  const line = (ok: boolean, detail: string) => ({ ok, name, detail: detail.slice(0, LONGEST_DETAIL) });
  try {
    closeDialog();
    const answer = await Promise.race([test(stop.signal), broken]);
    const { ok = true, msg = '' } = typeof answer === 'string' ? { msg: answer } : (answer ?? {});
    return line(ok, `${msg} (${Math.round(performance.now() - began)} ms)`.trim());
  } catch (error) {
    return line(false, errorText(error));
  } finally {
    clearTimeout(timer);
    asked = null;
    stop.abort();
  }
}
