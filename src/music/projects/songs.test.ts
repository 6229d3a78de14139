import { expect, test, vi } from 'vitest';
import { ksReadMidi } from '../keys/midi/files';
import { midiFile } from '../keys/midi/standard-file';
import { installSongs } from './songs';

const events = vi.hoisted(() => [] as string[]);

vi.mock('./buttons', () => ({ addProjectButtons: () => {} }));
vi.mock('./kinds', () => ({
  keepProjects: () => ({ open: { id: 'a1', name: 'Song 1' } }),
  resumeProject: async () => {
    await new Promise((resolve) => setTimeout(resolve));
    events.push('the last song is known');
  },
  pjLeave: () => events.push('it is left'),
}));

test('a MIDI file that opens with the page leaves the last song as the project that it is', async () => {
  installSongs();
  const bytes = midiFile([
    [
      { tick: 0, bytes: [0x90, 60, 100] },
      { tick: 480, bytes: [60, 0] },
    ],
  ]);
  expect((await ksReadMidi(bytes)).parts).toHaveLength(1);
  expect(events).toEqual(['the last song is known', 'it is left']);
});
