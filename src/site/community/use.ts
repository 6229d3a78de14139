/** What happens to an item that somebody uses. The editors keep what was open, and read what comes in themselves. */
import * as v from 'valibot';
import { counted } from '../../base';
import { unpackDesign } from './design-package';
import { editors, type SentItem } from './editors';
import type { Kind } from './kinds';
import { decodeAudio } from './media';
import { type CommunityItem, fetchFile } from './service';

/** Destination and label, the main one first. */
export const ACTIONS: Readonly<Record<Kind, readonly (readonly [to: string, label: string])[]>> = {
  design: [['open', 'Open in the image editor']],
  image: [
    ['into', 'Add to my design'],
    ['new', 'Open as a new design'],
    ['video', 'Add to my video'],
    ['lib', 'Save to My library'],
  ],
  sound: [
    ['video', 'Add to my video'],
    ['mix', 'Add to the multitrack'],
    ['audio', 'Open in the audio editor'],
    ['image', 'Use as the music of my design'],
    ['lib', 'Save to My library'],
  ],
  beat: [['open', 'Open in the beat maker']],
  melody: [['open', 'Open in the piano roll']],
  look: [['open', 'Use on my video']],
};

/** Answers what to tell the user; nothing when they stay with what they have. */
export type Use = (item: CommunityItem, to: string) => Promise<string | null>;

const arrive = (view: string) => editors.__velmoranAudio.arrive(view);

/** The same item again takes the place of its earlier copies. */
const about = ({ id, title }: CommunityItem) => ({ name: title, key: `community:${id}`, src: 'community' });

/**
 * Hands an item to one of the editors' destinations and words the outcome. An empty answer from
 * put means that nothing was taken, so no view is opened and null goes back to the caller.
 */
async function send(item: SentItem, to: string, where?: string): Promise<string | null> {
  // The destination must be a key of ST_DEST, as a name that isn't there would throw.
  const told = await editors.__studio.ST_DEST[to]!.put(item, where ? { where } : undefined);
  if (!told) return null;
  // The library has no view to go to, so the person stays where they are.
  if (to !== 'lib') await arrive(to);
  // Ends the sentence with exactly one full stop: “Added” and “Added.” both become “Added.”.
  return `${told.replace(/\.$/, '')}.`;
}

async function useImage(item: CommunityItem, to: string): Promise<string | null> {
  const picture: SentItem = { kind: 'image', blob: await fetchFile(item), ...about(item) };
  if (to === 'lib') return send(picture, to);
  // What is left here is into or new. Both lead to the image editor, and the choice itself travels
  // along as the place within it.
  if (to !== 'video') return send(picture, 'image', to);
  // The view and its stored project have to be loaded before the next line looks at v1, or the
  // length could be that of a project not yet read. With clips there the picture goes to ovl,
  // otherwise to v1.
  await editors.__velmoranAudio.loadView('video');
  await editors.__quillmar.vLoad();
  return send(picture, to, editors.__quillmar.VX.v1.length > 0 ? 'ovl' : 'v1');
}

async function useSound(item: CommunityItem, to: string): Promise<string | null> {
  return send({ kind: 'audio', ...(await decodeAudio(await fetchFile(item))), ...about(item) }, to);
}

async function useDesign(item: CommunityItem): Promise<string | null> {
  // Fetched and unpacked before the view changes, so a file that can't be read throws while the
  // person is still where they were. The other handlers that parse a file do so before arriving,
  // too.
  const { bm, doc } = await unpackDesign(await fetchFile(item));
  await arrive('image');
  // The title from the community replaces any name stored inside the document.
  const isOpen = await editors.__velmoranImage.replaceDesign({ doc: { ...doc, name: item.title }, bm });
  return isOpen ? 'Opened as a new design. Change anything you like.' : null;
}

/**
 * The loose object checks only tempo and grid, and lets further fields through unchanged.
 */
const Beat = v.looseObject({ bpm: v.number(), grid: v.record(v.string(), v.array(v.number())) });
const USUAL_STEPS = 16;

/** A shorter pattern repeats until it fills the beat maker's. */
export function fitBeat(raw: unknown, steps: number): v.InferOutput<typeof Beat> {
  const beat = v.parse(Beat, raw);
  // Takes each step from the row by remainder. With 16 steps, the row 1, 0, 0, 0 sounds at 0, 4, 8
  // and 12. A row longer than the steps is cut at the end, and an empty one becomes all zeros,
  // since a remainder by 0 would find nothing.
  const fill = (row: readonly number[]) =>
    Array.from({ length: steps }, (_, i) => (row.length > 0 ? row[i % row.length]! : 0));
  return {
    ...beat,
    grid: Object.fromEntries(Object.entries(beat.grid).map(([drum, row]) => [drum, fill(row)])),
  };
}

async function useBeat(item: CommunityItem): Promise<string | null> {
  const raw: unknown = JSON.parse(await (await fetchFile(item)).text());
  await arrive('beats');
  const { BM, replaceBeat } = editors.__quillmar;
  // Read after arriving, so the pattern is fitted to the step count the beat maker has now, with
  // 16 when it gives none.
  const beat = fitBeat(raw, BM.steps ?? USUAL_STEPS);
  // The tempo in the message is read from the beat maker once the beat has been replaced, not from
  // the file.
  return (await replaceBeat(beat, item.title)) ? `Beat loaded at ${BM.bpm} BPM. Press play.` : null;
}

/**
 * A song without parts is refused here, so the code below can count on at least one.
 */
const Song = v.looseObject({ parts: v.pipe(v.array(v.looseObject({})), v.minLength(1)) });

async function useMelody(item: CommunityItem): Promise<string | null> {
  const song = v.parse(Song, JSON.parse(await (await fetchFile(item)).text()));
  // Parts are numbered anew from 1, whatever ids the file had, so no two share one. Three parts
  // get 1, 2 and 3, and nextId below becomes 4, the first number still free.
  const parts = song.parts.map((part, i) => ({ ...part, id: i + 1 }));
  await arrive('keys');
  const whole = { ...song, parts, cur: 0, nextId: parts.length + 1, withBeat: false };
  const isOpen = await editors.__keys.replaceSong(whole, item.title);
  return isOpen ? `Song loaded with ${counted(parts.length, 'part')}. Press play.` : null;
}

async function useLook(item: CommunityItem): Promise<string> {
  const text = await (await fetchFile(item)).text();
  // Any look not marked as grade is passed on as the text of a table under the item's title; a
  // grade is JSON and is parsed first.
  const isTable = item.meta.look !== 'grade';
  const look: object = isTable ? { name: item.title, cube: text } : (JSON.parse(text) as object);
  await arrive('video');
  await editors.__quillmar.vLoad();
  const { clips, toSelected } = editors.__quillmar.applyLook(look);
  if (clips === 0) {
    return isTable
      ? 'Saved to your LUT list. Add a clip, then pick it under Colour.'
      : 'Add a clip to your video first, then use this look again.';
  }
  return toSelected ? 'Look applied to the selected clip.' : `Look applied to all ${counted(clips, 'clip')}.`;
}

/**
 * The record type asks for a handler for every kind, so adding a kind doesn't compile until it has
 * one here and a row in ACTIONS.
 */
export const USE: Readonly<Record<Kind, Use>> = {
  design: useDesign,
  image: useImage,
  sound: useSound,
  beat: useBeat,
  melody: useMelody,
  look: useLook,
};
