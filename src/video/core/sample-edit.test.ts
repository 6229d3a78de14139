import { expect, test } from 'vitest';
import { arrangeSample } from './sample-edit';
import { v1Starts, vDuration } from './time';
import type { VideoProject } from './types';
import { normItem, VX } from './vx';

test('the sample edit fades its clips into each other and its music out with them', () => {
  const project: VideoProject = {
    ...VX,
    v1: [6.2, 5.7, 6.1].map((out, i) => normItem<'v1'>({ id: i + 1, in: 0, out }, 'v1')),
    audio: [normItem<'audio'>({ id: 4, mediaId: 9, in: 0, out: 70, start: 0 }, 'audio')],
    texts: [],
  };
  arrangeSample(project);
  expect(vDuration(project)).toBeCloseTo(16.8);
  expect(v1Starts(project).map((start) => Number(start.toFixed(2)))).toEqual([0, 5.6, 10.7]);
  expect(project.v1.every(({ mute }) => mute)).toBe(true);
  expect(project.audio[0]?.out).toBeCloseTo(16.8);
  expect(project.texts.map(({ text, start }) => [text, Number(start.toFixed(1))])).toEqual([
    ['A day in the meadow', 0.3],
    ['Made in Velmoran', 14.2],
  ]);
});
