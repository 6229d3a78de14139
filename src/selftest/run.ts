/** The whole run: every test after the other, each a line, and the report for the site. */
import { listen, SERVICES } from '../shell';
import { selfTestFeatures, yesOrNo } from './features';
import { openPanel } from './panel';
import { SELF_TESTS } from './tests';
import { errorText, installQuestions, runTimedTest, type SelfTestResult } from './timed-test';

const LONGEST_ERROR = 160;
const ERRORS_TOLD = 5;

/** Errors that nobody caught, from now on. Closed, it gives them. */
function collectErrors(): () => string[] {
  const found: string[] = [];
  const note = (text: string) => {
    // Browsers report postponed resize notices as window errors though nothing has failed, so they
    // would spoil the result.
    if (!text.includes('ResizeObserver')) found.push(text.slice(0, LONGEST_ERROR));
  };
  const stopListening = [
    listen(window, 'error', (event) => note((event as ErrorEvent).message || 'error')),
    listen(window, 'unhandledrejection', (event) => {
      const { reason } = event as PromiseRejectionEvent;
      // A promise can be rejected without a reason; then a plain word stands in for the text.
      note(reason ? errorText(reason) : 'error');
    }),
  ];
  // Stops listening before it hands over the list, so nothing is added to it afterwards.
  return () => {
    for (const stop of stopListening) stop();
    return found;
  };
}

async function send(report: object): Promise<boolean> {
  const answer = await fetch(`${SERVICES}/api/selftest`, {
    method: 'POST',
    body: JSON.stringify(report),
  }).catch(() => null);
  // False both when the request fails and when the service answers with an error status. Sending
  // therefore doesn't make the run itself fail.
  return Boolean(answer?.ok);
}

function countText(problems: number): string {
  if (problems === 0) return 'no problems';
  return problems === 1 ? '1 problem' : `${problems} problems`;
}

export async function runSelfTest(): Promise<void> {
  const began = performance.now();
  const show = openPanel();
  const results: SelfTestResult[] = [];
  // Each result is shown as soon as it is there, so the panel tells how far a run came even if it
  // gets stuck.
  const add = (result: SelfTestResult) => {
    results.push(result);
    show('running…', results);
  };
  show('running…', results);
  installQuestions();
  // Begins before the features are looked up and ends after the last test, so errors that a test
  // leaves behind count too.
  const endErrors = collectErrors();
  const has = selfTestFeatures();
  const ua = navigator.userAgent;
  add({ name: 'Browser', detail: ua });
  add({ name: 'Features', detail: yesOrNo(has) });
  // One at a time: the tests share the page and its editors.
  for (const { name, limit, run } of SELF_TESTS) add(await runTimedTest(name, run, limit));
  const errors = endErrors();
  // `ok` judges by all errors, while the detail quotes only the first few.
  add({
    ok: errors.length === 0,
    name: 'Errors during the test',
    detail: errors.slice(0, ERRORS_TOLD).join(' | ') || 'none',
  });

  const seconds = Math.round((performance.now() - began) / 1000);
  // Only `ok === false` is a problem. Lines without `ok`, such as the browser's name, merely
  // inform.
  const done = `done in ${seconds} s · ${countText(results.filter(({ ok }) => ok === false).length)}`;
  show(done, results);
  // The first display is replaced once the answer has come, so the outcome is readable while the
  // report is on its way.
  show((await send({ ua, has, results })) ? `${done} · results sent` : `${done} (could not send)`, results);
}
