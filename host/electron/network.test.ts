/*
 * Checks how `sendPast` turns the runtime's request events into one `Response` or one rejection.
 * Each test supplies a callback that emits events on a fake request as soon as `end` is called,
 * which works because `sendPast` attaches its listeners before it ends the request.
 */
import { EventEmitter } from 'node:events';
import { Readable } from 'node:stream';
import type { net } from 'electron';
import { expect, test } from 'vitest';
import { sendPast } from './network';

/** The runtime's network as its guide describes it: `answer` plays the site. */
function runtime(answer: (request: EventEmitter) => void) {
  const headers: Record<string, string> = {};
  // Each call makes a fresh emitter, while `headers` is shared by all requests of one fake.
  const open = () =>
    Object.assign(new EventEmitter(), {
      setHeader: (name: string, value: string) => void Object.assign(headers, { [name]: value }),
      abort() {},
      end(this: EventEmitter) {
        answer(this);
      },
    });
  return { headers, open: open as unknown as typeof net.request };
}

test('a redirect comes back to the page, though the runtime then gives up the request', async () => {
  const { open } = runtime((request) => {
    request.emit('redirect', 302, 'GET', 'https://example.com/there', { 'set-cookie': ['a=1', 'b=2'] });
    // By now the redirect has settled the promise, so this late rejection changes nothing.
    request.emit('error', new Error('Redirect was cancelled'));
  });
  const answer = await sendPast(open, 'https://example.com/', {});
  expect([answer.status, answer.headers.get('location'), answer.headers.getSetCookie()]).toEqual([
    302,
    'https://example.com/there',
    ['a=1', 'b=2'],
  ]);
});

test('an answer keeps each cookie apart, and one that never comes ends by its signal', async () => {
  const { open, headers } = runtime((request) => {
    const head = { statusCode: 200, statusMessage: 'OK', headers: { 'set-cookie': ['a=1; Path=/', 'b=2'] } };
    request.emit('response', Object.assign(Readable.from([Buffer.from('hello')]), head));
  });
  const answer = await sendPast(open, 'https://example.com/', { headers: { accept: 'text/html' } });
  expect([await answer.text(), answer.headers.getSetCookie()]).toEqual(['hello', ['a=1; Path=/', 'b=2']]);
  expect(headers).toEqual({ accept: 'text/html' });

  // This runtime never emits anything, so only the signal can settle the promise.
  const { open: silent } = runtime(() => {});
  const limit = new AbortController();
  const late = sendPast(silent, 'https://example.com/', { signal: limit.signal });
  // The abort listener was attached during the call above, so the reason given here becomes the
  // rejection itself.
  limit.abort(new Error('too slow'));
  await expect(late).rejects.toThrow('too slow');
});
