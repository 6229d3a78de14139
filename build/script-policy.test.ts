/*
 * Checks that the policy in the page carries the hash of its inline script.
 */
import { expect, test } from 'vitest';
import { scriptPolicy } from './script-policy';

test('the page’s own scripts may run, also when it was checked out with Windows line ends', () => {
  const { handler } = scriptPolicy().transformIndexHtml as { handler: (page: string) => string };
  const policyOf = (page: string) => /'sha256-[^']+'/.exec(handler(page))?.[0];
  const page = '<meta charset="utf-8">\n<script>\nstart();\n</script>';
  // As browsers reckon it.
  expect(policyOf(page)).toBe("'sha256-FflUquKLTOFZgk0+8VvCqtWVuUbHfg32FlrpTHo84aw='");
  // HTML parsers turn CRLF into LF before the script is hashed, so both pages need the same hash.
  expect(policyOf(page.replaceAll('\n', '\r\n'))).toBe(policyOf(page));
});
