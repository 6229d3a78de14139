// @vitest-environment happy-dom
import { parseMidi } from 'midi-file';
import { beforeEach, expect, it, vi } from 'vitest';
import { installToast } from '../../../shell';
import { beatHits } from '../operations';
import { exchangeSong, ksAddPart } from '../song';
import { KS, type PianoRollNote, type PianoRollSong } from '../state';
import { ksWriteMidi, openMidiFile } from './files';
import { readMidi } from './read';
import { type MidiEvent, midiFile } from './standard-file';
import { songToMidi } from './write';

// Without a store, there is no project to keep.
vi.mock('../../projects/songs', () => ({
  // The real exchangeSong still runs, so KS holds the opened song, and the answer true reports
  // that the swap took place.
  replaceSong: async (song: PianoRollSong) => {
    exchangeSong(song, null);
    return true;
  },
}));

vi.mock('../../projects/kinds', () => ({ givenName: () => '' }));

const told = () => document.getElementById('toastMsg')?.textContent;

beforeEach(() => {
  // KS is one object shared by all the modules, so it is refilled in place rather than replaced.
  // The fresh arrays keep parts and undo steps of one test out of the next.
  Object.assign(KS, { bpm: 100, bars: 4, parts: [], cur: 0, nextId: 1, undo: [], withBeat: false });
  // The message that told reads lands in toastMsg, and the last test clicks toastAct, so both have
  // to exist before a file is opened.
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
});

const play = (inst: 'piano' | 'drums', name: string, ...notes: PianoRollNote[]) => {
  ksAddPart(inst, name).notes = notes;
};

it('writes files that another program reads', () => {
  // At 120 beats a minute a quarter note lasts 60,000,000 / 120 = 500,000 microseconds, which is
  // 0x07a120: the three data bytes of the tempo event expected below.
  KS.bpm = 120;
  // The later note stands first, so the order in the file comes from the sort by tick. A step is
  // 480 / 4 = 120 ticks, and a velocity of 0.5 becomes 63.5, rounded to 64.
  const notes = [
    { p: 60, s: 4, l: 4, v: 1 },
    { p: 60, s: 0, l: 4, v: 0.5 },
  ];
  play('piano', 'Größe 🎹', ...notes);
  // These nine make ten parts, and the tempo track before them makes eleven tracks. The last part
  // has index 9, which channelOf moves on to channel 10. Its velocity of 0.127 would round to 0,
  // which means a note's end, and is raised to 1.
  for (let i = 1; i < 10; i++) play('piano', 'x'.repeat(70), { p: 64, s: 0, l: 1, v: 0.001 });
  const bytes = songToMidi(KS);
  // Joined to text, the bytes can be searched for an unbroken run, which a comparison of single
  // elements can't do.
  expect([...bytes].join()).toContain([0xff, 0x51, 3, 0x07, 0xa1, 0x20].join());

  const { header, tracks } = parseMidi(bytes);
  expect(header).toMatchObject({ format: 1, numTracks: 11, ticksPerBeat: 480 });
  expect(tracks[0]).toMatchObject([
    { microsecondsPerBeat: 500_000 },
    { type: 'timeSignature', numerator: 4, denominator: 4 },
    { type: 'endOfTrack' },
  ]);
  // The first note ends a tick before the next one of its pitch begins.
  expect(tracks[1]!.slice(1, -1)).toMatchObject([
    { deltaTime: 0, type: 'noteOn', noteNumber: 60, velocity: 64, channel: 0 },
    { deltaTime: 479, type: 'noteOff', noteNumber: 60 },
    { deltaTime: 1, type: 'noteOn', velocity: 127 },
    { deltaTime: 479, type: 'noteOff' },
  ]);
  // The tenth part keeps away from the drums' channel, and the softest note is still one.
  expect(tracks[10]![1]).toMatchObject({ type: 'noteOn', channel: 10, velocity: 1 });

  // The way back undoes the early end: 479 ticks are 3.99 steps and round to 4. The tempo track
  // has no notes and gives no part, so parts[0] is the first one played.
  const { bpm, parts } = readMidi(bytes);
  expect(bpm).toBe(120);
  expect(parts[0]).toEqual({ name: 'Größe 🎹', notes: [notes[1], notes[0]] });
  expect(parts[1]!.name).toBe('x'.repeat(60));
});

/**
 * The second event borrows its status from the first, so nothing with another status may come
 * between the two. A velocity of 100 is read as 100 / 127, rounded to 0.79.
 */
const note = (channel: number, pitch: number, from: number, to: number): MidiEvent[] => [
  { tick: from, bytes: [0x90 | channel, pitch, 100] },
  // Without a status of its own, and with no velocity: the form in which most files end their notes.
  { tick: to, bytes: [pitch, 0] },
];

// Pitch 99 never ends, and readTrack keeps a note only when its end arrives, so it vanishes. The
// notes of channel 9 go to the drums instead of the parts. As the track has no name but several
// channels, each part is called by its channel counted from one.
it('reads what other programs write: several channels in a track, and notes that never end', () => {
  const { parts } = readMidi(
    midiFile([
      [
        { tick: 0, bytes: [0xff, 0x51, 3, 0x0f, 0x42, 0x40] },
        { tick: 0, bytes: [0xf0, 2, 1, 0xf7] },
        { tick: 0, bytes: [0xc2, 5] },
        ...note(2, 62, 0, 10),
        { tick: 20, bytes: [0x92, 99, 100] },
        ...note(9, 36, 120, 240),
        ...note(4, 64, 480, 1080),
        // The second one begins before the first has ended.
        { tick: 1200, bytes: [0x95, 67, 100] },
        { tick: 1680, bytes: [67, 100] },
        { tick: 1700, bytes: [67, 0] },
        { tick: 2160, bytes: [67, 0] },
      ],
    ]),
  );
  // Ten ticks round to no step at all, so the length is raised to 1. For pitch 67 the first end
  // closes the note that began first: 1200 to 1700 gives step 10 and length 4, then 1680 to 2160
  // gives step 14 and length 4.
  expect(parts).toEqual([
    { name: 'Part 3', notes: [{ p: 62, s: 0, l: 1, v: 0.79 }] },
    { name: 'Part 5', notes: [{ p: 64, s: 4, l: 5, v: 0.79 }] },
    {
      name: 'Part 6',
      notes: [
        { p: 67, s: 10, l: 4, v: 0.79 },
        { p: 67, s: 14, l: 4, v: 0.79 },
      ],
    },
  ]);
});

it('takes drums from file to file, and a low bass where it can be heard', async () => {
  play('piano', 'Piano', { p: 60, s: 0, l: 4, v: 0.8 });
  play('drums', 'Drum kit', { p: 38, s: 4, l: 1, v: 0.8 });
  const bytes = songToMidi(KS);
  // Other programs play their drums for it.
  expect(parseMidi(bytes).tracks[2]![1]).toMatchObject({ type: 'noteOn', channel: 9, noteNumber: 38 });
  await openMidiFile(file(bytes));
  expect(KS.parts).toMatchObject([{ inst: 'piano' }, { inst: 'drums', notes: [{ p: 38, s: 4 }] }]);

  // Another kit's bass drum, and a whistle, which this one doesn't have.
  const drums = [...note(9, 35, 0, 120), ...note(9, 71, 480, 600)];
  await openMidiFile(file(midiFile([[...note(0, 28, 0, 480), ...note(0, 43, 480, 960)], drums])));
  expect(told()).toBe('Opened 2 parts from tune.mid. Left out: some drums.');
  // Both bass notes go up by 12, though 43 alone might have stayed: the part moves as a whole and
  // keeps its intervals. Drum 35 becomes this kit's 36, and 71 is dropped and named in the
  // message.
  expect(KS.parts.map(({ notes }) => notes.map(({ p }) => p))).toEqual([[40, 55], [36]]);
});

it('saves the beat that is heard, which is then a part of its own', async () => {
  beatHits.extend('a bass drum', () => () => [{ drum: 'kick', step: 4, accent: true }]);
  play('piano', 'Piano', { p: 60, s: 0, l: 4, v: 0.8 });
  KS.withBeat = true;
  // The spy lets the call through and only records it, so the blob meant for the download can be
  // opened again as a file.
  const saved = vi.spyOn(URL, 'createObjectURL');
  await ksWriteMidi();
  await openMidiFile(new File([saved.mock.lastCall![0] as Blob], 'tune.mid'));
  expect(KS.parts).toMatchObject([{ inst: 'piano' }, { inst: 'drums' }]);
  // The hit on step 4 of the bar is repeated every 16 steps through the song's 4 bars.
  expect(KS.parts[1]!.notes.map(({ p, s }) => [p, s])).toEqual([4, 20, 36, 52].map((s) => [36, s]));
  // The beat is now among the notes of a part, so with the switch still on it would sound twice.
  expect(KS.withBeat).toBe(false);
});

it('names tempo changes and triplets, which it can’t keep', async () => {
  const tempo = (tick: number, high: number) => ({ tick, bytes: [0xff, 0x51, 3, high, 0, 0] });
  // Ticks 160 and 320 lie 40 ticks from the nearest sixteenth, beyond the tolerance of 480 / 96 =
  // 5, and exactly on sixths of a beat. That is both of the notes off the grid, where more than
  // half are needed.
  const triplets = [0, 160, 320].flatMap((tick) => note(0, 60, tick, tick + 150));
  await openMidiFile(file(midiFile([[tempo(0, 8), tempo(1920, 10)], triplets])));
  expect(told()).toBe('Opened 1 part from tune.mid. Left out: tempo changes, triplets.');
  // Somebody played these.
  const loose = [3, 131, 205, 290, 377].flatMap((tick) => note(0, 60, tick, tick + 50));
  // Four of the loose notes miss the sixteenths, but none comes within 5 ticks of a sixth either.
  // A tempo given twice with the same value is no change.
  await openMidiFile(file(midiFile([[tempo(0, 8), tempo(0, 8)], loose])));
  expect(told()).toBe('Opened 1 part from tune.mid');
});

it('reads the names of older files, which know no UTF-8', () => {
  // In UTF-8 0xe5 opens a letter of three bytes, which 0x72 can't continue. Read as one byte for
  // each letter, it is å.
  const name = { tick: 0, bytes: [0xff, 0x03, 4, 0x53, 0x70, 0xe5, 0x72] };
  expect(readMidi(midiFile([[name, ...note(0, 60, 0, 480)]])).parts[0]?.name).toBe('Spår');
});

const file = (bytes: Uint8Array<ArrayBuffer>) => new File([bytes], 'tune.mid');
/**
 * Overwrites bytes of a valid file from a given place; bytes 12 and 13 hold the division. It has
 * to stand above the table below, which calls it while the module loads.
 */
const change = (at: number, ...values: number[]) => {
  const bytes = midiFile([note(0, 60, 0, 480)]);
  bytes.set(values, at);
  return bytes;
};

// The 28 bytes end inside the track, whose chunk promises more, so the reader fails. A division
// that starts with 0xe7 has its top bit set, which means film time, and readMidi throws for it as
// it does for 0.
it.each([
  ['text', new TextEncoder().encode('This is no music at all.'), "Couldn't read that MIDI file."],
  ['nothing', new Uint8Array(), "Couldn't read that MIDI file."],
  ['half a file', change(0).slice(0, 28), "Couldn't read that MIDI file."],
  ['no ticks in a quarter note', change(12, 0, 0), "Couldn't read that MIDI file."],
  ['film time', change(12, 0xe7, 40), "Couldn't read that MIDI file."],
  ['only drums', midiFile([note(9, 36, 0, 480)]), 'No notes found in that file.'],
])('leaves the song alone when a file holds %s', async (_, bytes, message) => {
  play('piano', 'Mine', { p: 60, s: 0, l: 1 });
  await openMidiFile(file(bytes));
  expect(told()).toBe(message);
  expect(KS.parts.map(({ name }) => name)).toEqual(['Mine']);
  // A file that is refused must not leave an undo step that would change nothing.
  expect(KS.undo).toEqual([]);
});

it('takes a file in the place of the song and says what did not fit', async () => {
  installToast();
  const bar = 4 * 480;
  play('piano', 'Mine', { p: 60, s: 0, l: 1 });
  // Neither track has a name or a tempo, so the names expected below don't come from the file, and
  // the tempo is the default of 120.
  await openMidiFile(file(midiFile([note(0, 72, 0, bar), note(1, 40, 4 * bar, 5 * bar)])));
  expect(told()).toBe('Opened 2 parts from tune.mid');
  expect(KS.bars).toBe(8);
  expect(KS.parts.map(({ name }) => name)).toEqual(['Grand piano', 'Electric bass']);
  // The song from before comes back with its tempo.
  expect(KS.bpm).toBe(120);
  document.getElementById('toastAct')!.click();
  expect(KS).toMatchObject({ bpm: 100, bars: 4, parts: [{ name: 'Mine' }] });

  // The first note starts at step 63 * 16 = 1008 and is cut at step 1024, the end of bar 64, which
  // leaves 16 of its 48 steps. Pitch 20 counts as too low once in each of the 8 parts that are
  // kept, though it also lies after bar 64.
  const long = [...note(0, 60, 63 * bar, 66 * bar), ...note(0, 20, 67 * bar, 68 * bar)];
  await openMidiFile(file(midiFile([...Array(10).fill(long), note(9, 36, 0, 480)])));
  expect(told()).toBe(
    'Opened 8 parts from tune.mid. Left out: the drums, 2 more parts, what comes after bar 64, 8 notes that are too high or too low.',
  );
  expect(KS.parts[0]?.notes).toEqual([{ p: 60, s: 1008, l: 16, v: 0.79 }]);
});
