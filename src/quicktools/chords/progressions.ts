/** Progressions that work, by mode and mood, in roman numerals of the key. */

export type ChordMode = 'major' | 'minor';

/** In the order of their pills. */
export const CHORD_MOODS = [
  ['pop', 'Pop'],
  ['happy', 'Happy'],
  ['sad', 'Sad'],
  ['dark', 'Dark'],
  ['epic', 'Epic'],
  ['jazz', 'Jazz'],
  ['lofi', 'Lo-fi'],
  ['rnb', 'R&B'],
  ['rock', 'Rock'],
  ['edm', 'EDM'],
] as const;

export type ChordMood = (typeof CHORD_MOODS)[number][0];

export const CHORD_PROGRESSIONS: Readonly<Record<ChordMode, Readonly<Record<ChordMood, readonly string[]>>>> = {
  major: {
    pop: [
      'I V vi IV',
      'I vi IV V',
      'vi IV I V',
      'I IV vi V',
      'I V IV V',
      'IV I V vi',
      'I iii IV V',
      'I V vi iii IV I IV V',
    ],
    happy: ['I IV V IV', 'I V IV I', 'I ii V I', 'I IV I V', 'I vi ii V', 'IV V I vi'],
    sad: ['vi IV I V', 'I V vi iii IV I ii V', 'vi V IV V', 'I iii vi IV', 'IV V iii vi', 'vi ii V I'],
    dark: ['vi IV V iii', 'I bVII IV I', 'vi bVII bVI V', 'I bVI bVII I'],
    epic: ['I V vi IV', 'IV V vi I', 'vi IV I V', 'I bVII IV I', 'IV vi V I'],
    jazz: [
      'ii7 V7 Imaj7 Imaj7',
      'Imaj7 vi7 ii7 V7',
      'iii7 vi7 ii7 V7',
      'Imaj7 IVmaj7 iii7 vi7',
      'ii7 V7 iii7 vi7',
    ],
    lofi: ['IVmaj7 iii7 ii7 Imaj7', 'ii7 V7 Imaj7 vi7', 'Imaj7 vi7 IVmaj7 V7', 'IVmaj7 V7 iii7 vi7'],
    rnb: ['Imaj7 iii7 IVmaj7 V7', 'ii7 iii7 IVmaj7 V7', 'vi7 ii7 Vsus4 V7', 'IVmaj7 iii7 vi7 V7'],
    rock: ['I bVII IV I', 'I IV V IV', 'I V bVII IV', 'I bIII IV I', 'vi IV I V'],
    edm: ['vi IV I V', 'I V vi IV', 'IV V vi vi', 'vi V IV V'],
  },
  minor: {
    pop: ['i VI III VII', 'i VII VI VII', 'i iv VI V', 'VI VII i i', 'i VI VII v'],
    happy: ['III VII i VI', 'VI VII III i', 'i VII III VI'],
    sad: ['i VI III VII', 'i iv v i', 'i VI iv V', 'i v VI iv', 'iv i VII VI'],
    dark: ['i VI VII i', 'i bII i V', 'i iv V i', 'i VI iv V', 'i ii° V i'],
    epic: ['i VI III VII', 'i VII VI VII', 'VI VII i i', 'i iv VI V', 'i VI VII V'],
    jazz: ['ii°7 V7 i7 i7', 'i7 iv7 VII7 IIImaj7', 'i7 VImaj7 ii°7 V7'],
    lofi: ['i7 iv7 VII7 IIImaj7', 'VImaj7 v7 iv7 i7', 'i7 VImaj7 iv7 v7'],
    rnb: ['i7 iv7 v7 VImaj7', 'VImaj7 v7 iv7 i7', 'i7 VII7 VImaj7 V7'],
    rock: ['i VII VI VII', 'i iv VII III', 'i VI VII i', 'i III VII VI'],
    edm: ['i VI III VII', 'VI VII i i', 'i VII VI VII', 'i III VII VI'],
  },
};

/**
 * Another progression than the current one. Locked places keep their chord; where the new progression is shorter, it
 * comes again.
 */
export function newProgression(
  mode: ChordMode,
  mood: ChordMood,
  current: string,
  locked: ReadonlySet<number>,
  random: () => number = Math.random,
): string {
  const all = CHORD_PROGRESSIONS[mode][mood];
  const others = all.filter((progression) => progression !== current);
  const drawn = (others[Math.floor(random() * others.length)] ?? all[0]!).split(' ');
  if (locked.size === 0 || !current) return drawn.join(' ');
  const before = current.split(' ');
  return Array.from({ length: Math.max(before.length, drawn.length) }, (_, i) =>
    locked.has(i) && before[i] ? before[i] : drawn[i % drawn.length],
  ).join(' ');
}
