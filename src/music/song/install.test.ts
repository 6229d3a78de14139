// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { songTempo } from '../../audio/mix';
import { installSongTools } from './install';
import { SG } from './state';

test('the echo of the multitrack keeps time with the open song', () => {
  // The section must be there first, since installing looks it up. The tempo is read from `SG` at
  // each call.
  document.body.innerHTML = '<section id="view-music"></section>';
  installSongTools();
  expect(songTempo()).toBe(0);
  SG.bpm = 100;
  expect(songTempo()).toBe(100);
});
