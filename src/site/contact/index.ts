/** The contact form. Without this script it works, too, but can't tell why a message wasn't taken. */
import * as v from 'valibot';
import { byId, listen, query, queryAll } from '../../base';
import { deviceLine } from './device';

interface Topic {
  label: string;
  hint: string;
  /** A fault may lie in the browser or the device. */
  asksDevice?: boolean;
}

const BUG: Topic = {
  label: 'What happened?',
  hint: 'What you did, what happened, and what you expected instead. Which editor were you in?',
  asksDevice: true,
};
const FEATURE: Topic = {
  label: 'What would you like Velmoran to do?',
  hint: "Tell us what you're trying to make. A tool you use elsewhere that does it well helps too.",
};
const TOPICS: ReadonlyMap<string, Topic> = new Map([
  ['bug', BUG],
  ['feature', FEATURE],
  ['question', { label: 'Your question', hint: '' }],
  ['other', { label: 'Your message', hint: '' }],
]);

/**
 * A missing or mistyped field falls back to false or an empty string, so a partial object still
 * parses. Something that is no object at all, such as null, doesn't.
 */
const Answer = v.object({ ok: v.fallback(v.boolean(), false), error: v.fallback(v.string(), '') });
const TRY_AGAIN = 'Please try again in a minute.';

const form = byId<HTMLFormElement>('contactForm');
const asked = new URLSearchParams(location.search);
const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;

function showTopic(name: string): void {
  // An unknown name gets the texts for a fault, the same topic that is shown when nothing is
  // chosen.
  const { label, hint, asksDevice = false } = TOPICS.get(name) ?? BUG;
  byId('messageLabel').textContent = label;
  byId('messageHint').textContent = hint;
  byId('messageHint').hidden = !hint;
  byId('deviceBox').hidden = !asksDevice;
}

/** Over what the address says: it may name the box for whoever has no scripts. */
function show(id: 'sent' | 'failed', isShown: boolean): void {
  byId(id).style.display = isShown ? 'grid' : 'none';
}

function thank(): void {
  form.style.display = 'none';
  show('sent', true);
  byId('sent').scrollIntoView({ block: 'center' });
}

function fail(why: string): void {
  query('p', byId('failed'))!.textContent = why;
  show('failed', true);
  byId('failed').scrollIntoView({ block: 'nearest' });
}

function referringPath(): string {
  // URL.parse gives null instead of throwing when there is no referrer. Only a path on this same
  // host is reported; the address of another site is left out.
  const from = URL.parse(document.referrer);
  return from?.host === location.host ? from.pathname : '';
}

/**
 * Sends the form as JSON and shows one of the two boxes. The button is disabled for the duration,
 * so a message can't be sent twice by pressing again.
 */
async function send(line: string): Promise<void> {
  const go = byId<HTMLButtonElement>('contactGo');
  // The device line goes along only if its box is showing for this topic and is ticked. The field
  // has to be set before FormData reads the form below.
  const isTold = !byId('deviceBox').hidden && byId<HTMLInputElement>('deviceOn').checked;
  field('device').value = isTold ? line : '';
  show('failed', false);
  go.disabled = true;
  go.textContent = 'Sending…';
  try {
    const reply = await fetch(form.action, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
      body: JSON.stringify(Object.fromEntries(new FormData(form))),
    });
    // A reply that isn't JSON becomes null, fails the check and ends in the general request to try
    // again. The HTTP status isn't consulted: the ok field in the body decides, and the service's
    // own error text is preferred where there is one.
    const answer = v.safeParse(Answer, await reply.json().catch(() => null));
    if (answer.success && answer.output.ok) thank();
    else fail((answer.success && answer.output.error) || TRY_AGAIN);
  } catch {
    // Reached when the request itself fails, as the unreadable reply is already dealt with above.
    fail('Check your connection and try again.');
  }
  go.disabled = false;
  go.textContent = 'Send message';
}

const line = deviceLine({
  userAgent: navigator.userAgent,
  touchPoints: navigator.maxTouchPoints,
  screen,
  memory: (navigator as { deviceMemory?: number }).deviceMemory,
  hasWebGpu: 'gpu' in navigator,
  language: navigator.language,
});
byId('deviceLine').textContent = line;
field('t').value = String(Date.now());
// The from parameter wins over the referrer, even when it is empty, since only a missing one gives
// null.
field('page').value = asked.get('from') ?? referringPath();

/**
 * The address may say idea for feature. A topic that matches no choice ticks nothing, and whatever
 * was already chosen stays.
 */
const wanted = asked.get('topic') === 'idea' ? 'feature' : (asked.get('topic') ?? '');
const choices = queryAll<HTMLInputElement>('[data-topic]', form);
for (const choice of choices) {
  const name = choice.dataset['topic']!;
  if (name === wanted) choice.checked = true;
  listen(choice, 'change', () => showTopic(name));
}
// The browser may have put back what was chosen before.
showTopic(choices.find(({ checked }) => checked)?.dataset['topic'] ?? 'bug');

listen(form, 'submit', (event) => {
  event.preventDefault();
  void send(line);
});
// An outcome named in the address is shown at once, without sending anything.
if (asked.has('sent')) thank();
else if (asked.has('error')) fail(TRY_AGAIN);
