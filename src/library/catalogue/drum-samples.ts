/** Single hits of drums, which come as files of the site. */
import type { SoundEntry } from '../made/entries';

/** The titles of each group. What stands before " - " is a number that only the file has. */
const GROUPS: Readonly<Record<string, string>> = {
  Kicks:
    'Kick 01 - Punchy, Kick 02 - Deep, Kick 03 - Short, Kick 04 - Distorted, Kick 05 - Round, Kick 06 - Clicky, Kick 07 - Boom Bap, Kick 08 - Trap, Kick 09 - Soft, Kick 10 - Hard',
  Snares:
    'Snare 01 - Tight, Snare 02 - Fat, Snare 03 - Crack, Snare 04 - Roomy, Snare 05 - Trap, Snare 06 - Lofi, Snare 07 - Rim Snare, Snare 08 - Big, Snare 09 - Verb, Snare 10 - Snappy',
  Claps: 'Clap 01 - Classic, Clap 02 - Tight, Clap 03 - Wide, Clap 04 - Verb, Clap 05 - Low, Clap 06 - Snap',
  Hats: 'Hat 01 - Closed Tight, Hat 02 - Closed, Hat 03 - Closed Loose, Hat 04 - Closed Tick, Hat 05 - Closed Dark, Hat 06 - Closed Bright, Hat 07 - Closed Noisy, Hat 08 - Closed Trap, Open Hat 01 - Open, Open Hat 02 - Open Long, Open Hat 03 - Open Short, Open Hat 04 - Open Dark, Open Hat 05 - Open Bright',
  Cymbals: 'Crash, Crash Wide, Ride, Reverse Cymbal',
  '808s':
    '808 - C2, 808 - C#2, 808 - D2, 808 - D#2, 808 - E2, 808 - F1, 808 - F#1, 808 - G1, 808 - G#1, 808 - A1, 808 - A#1, 808 - B1',
  Percussion:
    'Rim, Cowbell, Clave, Woodblock, Shaker, Snap, Tambourine, Tom High, Tom Mid, Tom Low, Conga High, Conga Low',
};

/**
 * The sharp sign survives the first replacement and becomes "s" in the second, so "808 - C#2"
 * gives "808-cs2". Were it turned into a dash like other signs, the result would be "808-c-2".
 */
const slug = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9#]+/g, '-')
    .replaceAll('#', 's');

/**
 * Needs a listed word and a number at the start, so "808 - C2" and "Crash" keep their whole title
 * as name.
 */
const NUMBERED = /^(Kick|Snare|Clap|Open Hat|Hat) \d+ - /;

/**
 * "Kick 02 - Deep" gets the key "f-kicks-kick-02-deep", the name "Kick · Deep" and the file
 * "/sounds/drums/kicks/kick-02-deep.wav". Key and path both come from the title, so rewording one
 * changes its key and needs the file renamed.
 */
export const DRUM_SAMPLES: readonly SoundEntry[] = Object.entries(GROUPS).flatMap(([group, titles]) =>
  titles.split(', ').map((title) => ({
    k: `f-${slug(`${group}-${title}`)}`,
    cat: 'Drums',
    name: title.replace(NUMBERED, '$1 · '),
    sub: group,
    len: 1,
    file: `/sounds/drums/${slug(group)}/${slug(title)}.wav`,
  })),
);
