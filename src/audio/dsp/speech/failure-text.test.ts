/*
 * Checks which reason speechFailureText gives for model failures, told apart by their cause, and
 * for other errors.
 */
import { expect, test } from 'vitest';
import { Failure } from '../../../shell';
import { MODEL_FAILED, speechFailureText } from './failure-text';

/**
 * The outer code only says that the model failed; the patterns are tried on the cause, so its
 * wording decides.
 */
const byModel = (cause: string) => new Failure(MODEL_FAILED, { cause: new Failure(cause) });

test.each([
  ['offline', byModel('Failed to fetch'), /connection/],
  ['where the site of the models is closed', byModel('Forbidden access to file: "https://…"'), /connection/],
  ['without room', byModel('Array buffer allocation failed'), /memory/],
  ['where the model stops by itself', byModel('Aborted()'), /another one/],
  ['where the sound is damaged', new Error('Decoding error'), /damaged/],
])('speech that stays unread %s has that reason', (_, error, reason) => {
  expect(speechFailureText(error)).toMatch(reason);
});
