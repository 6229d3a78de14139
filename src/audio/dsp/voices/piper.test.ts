/*
 * Checks, without loading a model, how a voice's name becomes its address and phonemes become the
 * model's numbers.
 */
import { expect, test } from 'vitest';
import { piperAddress, piperIds } from './piper';

test('voices in files of their own are found and given their sounds', () => {
  expect(piperAddress('pt_PT-tugão-medium')).toMatch(
    /\/pt\/pt_PT\/tug%C3%A3o\/medium\/pt_PT-tug%C3%A3o-medium\.onnx$/,
  );
  // The unknown "?" leaves no rest behind either.
  expect(piperIds('ab?', { _: [0], '^': [1], $: [2], a: [5], b: [6, 7] })).toEqual([1, 0, 5, 0, 6, 7, 0, 2]);
});
