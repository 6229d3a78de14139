// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { type MainClip, type MediaRecord, newClip, VX } from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { placeSound } from './add-sound';
import { addMusicCredit } from './credits';

useEmptyProject();

const media = (id: number, duration: number) => ({ id, kind: 'audio', duration }) as unknown as MediaRecord;

it('music lies under the whole video and steps back for voices; effects come in where the playhead is', () => {
  const film = { id: 1, kind: 'video', duration: 20 } as unknown as MediaRecord;
  VX.media.set(1, film);
  VX.v1 = [newClip(film, 'v1') as MainClip];
  VX.time = 15;
  // No sound is there yet, so the music starts at 0 despite the playhead at 15, and its 60 seconds
  // are cut to the film's 20.
  const first = placeSound(media(2, 60), 'music');
  expect(first).toMatchObject({ start: 0, out: 20, lane: 0, volume: 0.5, fadeOut: 1.5, duck: true });
  VX.audio = [first];
  // With `first` on the timeline, music starts at the playhead: 20 - 15 leaves 5 seconds, and lane
  // 0 is taken until 20.
  expect(placeSound(media(3, 60), 'music')).toMatchObject({ start: 15, out: 5, lane: 1 });
  expect(placeSound(media(3, 30), 'sfx')).toMatchObject({ start: 15, out: 30, volume: 0.9, duck: false });
  // Only half a second is left here, but music gets at least one, so it ends at 20.5.
  VX.time = 19.5;
  expect(placeSound(media(3, 60), 'music')).toMatchObject({ start: 19.5, out: 1 });
});

it('a credit is kept once', () => {
  for (const credit of ['A by Ann', '', undefined, 'B by Ben', 'A by Ann']) addMusicCredit(credit);
  expect(VX.credits).toEqual(['A by Ann', 'B by Ben']);
});
