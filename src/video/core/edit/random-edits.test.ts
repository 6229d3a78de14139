// @vitest-environment happy-dom
/** A judge of random edits: whatever is done to the clips of the main track, all else has to stay with them. */
import * as fc from 'fast-check';
import { beforeEach, test, vi } from 'vitest';
import { judgeEdits } from '../../../base/test-kit';
import { captionItems } from '../auto/captions/caption-items';
import { linkedSounds, newClip } from '../items';
import { edit as oneStep, takeSnapshot, vRedo, vUndo } from '../project/undo';
import { vSelect } from '../selection';
import { audioPlan, clipAudioPlan } from '../sound/plans';
import { useEmptyProject } from '../test-kit';
import {
  itemDur,
  mainTrackEnd,
  srcTime,
  timeOfSource,
  transitionOverlap,
  v1At,
  v1Starts,
  vDuration,
} from '../time';
import type { ItemId, LanedItem, MediaId, MediaRecord, SoundItem, TextItem } from '../types';
import { nextItemId, normItem, VX } from '../vx';
import { vDuplicateSel } from './clipboard';
import { applyCutPlan } from './cut-plan';
import { SourceEdge } from './edge';
import { editMainTrack } from './follow-clips';
import { followFrame } from './follow-frame';
import { vDetachAudio } from './links';
import { changePace } from './pace';
import { vDeleteSel } from './remove';
import { vSplit } from './split';
import { editTransitions } from './transitions';

useEmptyProject();
beforeEach(() => {
  // Titles are measured when the frame gets another shape.
  const measureText = ({ length }: string) => ({ width: 10 * length });
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      getContext = () => ({ measureText });
    },
  );
});

// ---------------------------------------------------------------- Videos

interface Span {
  from: number;
  to: number;
}

/** What belongs together in a video. What nobody could tell any more after an edit is left out from then on. */
interface Story {
  /** The clip that each title, each photo in a corner, or each effect belongs to. */
  titles: Map<ItemId, ItemId>;
  effects: Map<ItemId, ItemId>;
  /** The part of a source that each caption shows. */
  said: Map<ItemId, Span & { media: MediaId }>;
  /** A song or a narration in two pieces. */
  pieces: ItemId[];
  /** Speaks on when there is no picture left behind him. */
  speaker?: ItemId;
  /** When the first picture of each source would have been seen: the dub says then what belongs to it. */
  dubbed: Map<MediaId, number>;
  /** Copies of clips have no captions. */
  copies: Set<ItemId>;
}

let story: Story;

function addMedia(kind: MediaRecord['kind'], duration: number): MediaRecord {
  const size = { width: 1920, height: 1080 };
  // There is no file to look for them in.
  const peaks = new Float32Array(1);
  const media = { id: nextItemId(), kind, duration, hasAudio: kind !== 'image', peaks, ...size };
  VX.media.set(media.id, media as MediaRecord);
  return media as MediaRecord;
}

function addClip(media: MediaRecord, from: number, to: number): void {
  VX.v1.push(Object.assign(newClip(media, 'v1'), { in: from, out: to }));
}

function addFilms(...lengths: number[]): void {
  // A film that is shown to its end can't last longer for a transition.
  for (const length of lengths) addClip(addMedia('video', length + 40), 20, length + 20);
}

function addPhotos(...lengths: number[]): void {
  for (const length of lengths) addClip(addMedia('image', 0), 0, length);
}

function addSound(
  media: MediaRecord,
  start: number,
  from: number,
  to: number,
  more: Partial<SoundItem>,
): ItemId {
  const sound = normItem({ id: nextItemId(), mediaId: media.id, start, in: from, out: to, ...more }, 'audio');
  VX.audio.push(sound);
  return sound.id;
}

function addInTwoPieces(length: number, cut: number, more: Partial<SoundItem>): MediaRecord {
  const media = addMedia('audio', length);
  story.pieces = [addSound(media, 0, 0, cut, more), addSound(media, cut, cut, length, more)];
  return media;
}

/** One over each clip: right from its start, up to a little behind its end, or in its middle. */
function addTitles(photo?: MediaRecord): void {
  for (const [i, from] of v1Starts().entries()) {
    const length = itemDur(VX.v1[i]!);
    const dur = length * 0.6;
    const start = from + [0, length - dur + 0.5, (length - dur) / 2][i % 3]!;
    if (photo) VX.ovl.push(Object.assign(newClip(photo, 'ovl'), { start, in: 0, out: dur }));
    else VX.texts.push(normItem({ id: nextItemId(), text: 'A title', start, dur }, 'text'));
  }
}

/** One every two seconds of what is said in a part of the source, which begins at this time. */
function addCaptions({ id: media }: MediaRecord, from: number, to: number, start: number): void {
  for (let t = from; t < to - 1; t += 2) {
    const line = { text: `${t}`, start: start + t - from, dur: 1.8, words: [] };
    const [caption] = captionItems([line], 'lines', VX.aspect) as [TextItem];
    VX.texts.push({ ...caption, lane: 1 });
    story.said.set(caption.id, { media, from: t, to: t + line.dur });
  }
}

const VIDEOS: Readonly<Record<string, () => void>> = {
  'films with titles and a song in two pieces'() {
    addFilms(6, 4, 7, 5);
    addTitles();
    addInTwoPieces(22, 9, {});
  },
  'films with photos in a corner'() {
    addFilms(6, 4, 7, 5);
    addTitles(addMedia('image', 0));
  },
  'photos with titles and a narration in two pieces'() {
    addPhotos(4, 5, 4, 6);
    addTitles();
    addCaptions(addInTwoPieces(19, 7.5, { voice: true }), 0, 19, 0);
  },
  'photos with a sentence over each'() {
    addPhotos(4, 5, 4, 6);
    const voice = addMedia('audio', 19);
    for (const start of v1Starts()) addSound(voice, start + 0.5, start, start + 3, { voice: true });
  },
  'a talk with captions'() {
    const talk = addMedia('video', 40);
    const parts = [0, 7, 10, 15, 18, 27, 30, 35];
    for (let i = 0; i < parts.length; i += 2) {
      const [from, to] = [parts[i]!, parts[i + 1]!];
      addCaptions(talk, from, to, mainTrackEnd());
      addClip(talk, from, to);
    }
  },
  'photos and a speaker in a corner'() {
    addPhotos(4, 5, 4, 6);
    const media = addMedia('video', 19);
    const speaker = newClip(media, 'ovl');
    VX.ovl.push(speaker);
    story.speaker = speaker.id;
    addCaptions(media, 0, 19, 0);
  },
  'films whose sound lies on a lane of its own'() {
    addFilms(5, 6, 4, 5);
    addTitles();
    for (const [i, start] of v1Starts().entries()) {
      const { id, mediaId, in: from, out } = VX.v1[i]!;
      if (i % 2 > 0) vDetachAudio({ kind: 'v1', id });
      addCaptions(VX.media.get(mediaId!)!, from, out, start);
    }
  },
  'a quiz with effects'() {
    addFilms(6, 5, 6, 5);
    addTitles();
    addSound(addMedia('audio', 30), 0, 0, 22, { autoMusic: true });
    const effect = addMedia('audio', 1.2);
    for (const [i, start] of v1Starts().entries())
      for (const t of [0.15, 3, itemDur(VX.v1[i]!) - 0.3])
        addSound(effect, start + t, 0, 0.3, { sfx: true, lane: 1 });
  },
  'a dubbed film'() {
    addFilms(6, 5, 4, 7);
    for (const [i, start] of v1Starts().entries()) {
      const clip = VX.v1[i]!;
      clip.volume = 0;
      story.dubbed.set(clip.mediaId!, start - clip.in);
    }
    const dub = addMedia('audio', 15);
    addSound(dub, 0, 0, 15, { voice: true, autoFade: false, inStep: true });
    addCaptions(dub, 0, 15, 0);
    addSound(addMedia('audio', 7), 15, 0, 7, {});
  },
};

// ---------------------------------------------------------------- What must always hold

const shared = (one: Span, other: Span) => Math.min(one.to, other.to) - Math.max(one.from, other.from);
const spanOf = (item: LanedItem): Span => ({
  from: item.start,
  to: item.start + ('dur' in item ? item.dur : itemDur(item)),
});
const say = (t: number) => t.toFixed(2);
const told = ({ from, to }: Span) => `${say(from)}-${say(to)}`;

/** When each clip is seen, up to the middle of a transition. */
function clipSpans(): Map<ItemId, Span> {
  const cuts = v1Starts().map((start, i) => start + transitionOverlap(i - 1) / 2);
  return new Map(VX.v1.map(({ id }, i) => [id, { from: cuts[i]!, to: cuts[i + 1] ?? mainTrackEnd() }]));
}

/** A cut that gets a transition moves by so much for what lies over it. */
const HALF_TRANSITION = 0.31;

/** The clip that a title lies over for most of its time, from its first second on. */
function clipBelow(title: Span): ItemId | undefined {
  return [...clipSpans()].find(
    ([, span]) => span.from < title.from + 0.7 && shared(span, title) > (title.to - title.from) * 0.6,
  )?.[0];
}

const titles = () => [
  ...VX.texts.filter(({ cap }) => !cap),
  ...VX.ovl.filter(({ id }) => id !== story.speaker),
];

/** What begins a frame before a cut belongs to the next scene. */
const sceneAt = (t: number) => VX.v1[v1Starts().findLastIndex((start) => start < t + 0.045)]!.id;

/** Who belongs to which clip, when the video is made or a clip was cut in two. */
function findClips(): void {
  for (const title of titles()) {
    const clip = clipBelow(spanOf(title));
    if (clip === undefined) story.titles.delete(title.id);
    else story.titles.set(title.id, clip);
  }
  for (const { id, sfx, start } of VX.audio) {
    if (sfx) story.effects.set(id, sceneAt(start));
  }
}

function* strayTitles(): Generator<string> {
  const spans = clipSpans();
  for (const [id, clip] of story.titles) {
    const item = titles().find((one) => one.id === id);
    const title = item && spanOf(item);
    const span = spans.get(clip);
    const least =
      span && title ? Math.min((title.to - title.from) / 2, span.to - span.from) - HALF_TRANSITION : 0;
    if (span && !title) yield `the title ${id} has gone, and its clip ${clip} hasn't`;
    else if (span && shared(span, title!) < least)
      yield `the title ${id} at ${told(title!)} has left its clip at ${told(span)}`;
    else if (!title || clipBelow(title) !== clip) story.titles.delete(id);
  }
}

function* strayEffects(isTrimmed: boolean): Generator<string> {
  const spans = clipSpans();
  for (const [id, clip] of story.effects) {
    const effect = VX.audio.find((sound) => sound.id === id);
    const span = spans.get(clip);
    if (span && !effect && !isTrimmed) yield `the effect ${id} has gone, and its scene ${clip} hasn't`;
    const isSeen =
      effect &&
      span &&
      effect.start > span.from - 2 * HALF_TRANSITION &&
      effect.start < span.to + HALF_TRANSITION;
    if (effect && !isSeen) yield `the effect ${id} is heard at ${say(effect.start)} without its scene ${clip}`;
    // In a transition it could belong to either scene, and behind the end nobody hears it.
    if (!effect || sceneAt(effect.start) !== clip || effect.start > mainTrackEnd() - 0.01)
      story.effects.delete(id);
  }
}

function* strayCaptions(): Generator<string> {
  const plan = [...clipAudioPlan(), ...audioPlan(vDuration())].filter(({ it }) => !story.copies.has(it.id));
  for (const [id, words] of story.said) {
    const caption = VX.texts.find((text) => text.id === id);
    const heard = plan.flatMap(({ it, start }) => {
      const [from, to] = [Math.max(words.from, it.in), Math.min(words.to, it.out)];
      if (it.mediaId !== words.media || from >= to) return [];
      return [{ left: to - from, from: start + timeOfSource(it, from), to: start + timeOfSource(it, to) }];
    });
    const isThere = heard.length === 1 && heard[0]!.left > (words.to - words.from) * 0.6;
    if (!caption && isThere) yield `the caption ${id} has gone, and its words are heard at ${told(heard[0]!)}`;
    // Half of a transition may be left over the next clip.
    if (caption && caption.dur > HALF_TRANSITION && heard.length === 0)
      yield `the caption ${id} has lost its words`;
    // It shows a rest of its words, or these are heard twice.
    if (!caption || caption.dur < 1 || heard.length > 1) {
      story.said.delete(id);
      continue;
    }
    const isBeside = heard.some(
      ({ from, to }) =>
        Math.abs(from - caption.start) < HALF_TRANSITION ||
        Math.abs(to - caption.start - caption.dur) < HALF_TRANSITION ||
        // Between two transitions it gets shorter at both ends.
        (from < caption.start && to > caption.start + caption.dur),
    );
    if (!isBeside) yield `the caption ${id} at ${told(spanOf(caption))} is said at ${heard.map(told)}`;
  }
}

function* tornSounds(before: ReadonlySet<ItemId>): Generator<string> {
  const [first, second] = story.pieces.map((id) => VX.audio.find((sound) => sound.id === id)!);
  if (!first || !second) return;
  const { to } = spanOf(first);
  if (Math.abs(second.start - to) < 0.01) return;
  story.pieces = [];
  // A narrator waits for a clip that comes right between two sentences, give or take a frame.
  const isBetween = [...clipSpans()].some(
    ([id, { from }]) => !before.has(id) && Math.abs(from - to) < HALF_TRANSITION + 0.04,
  );
  if (!isBetween) yield `the second piece begins at ${say(second.start)}, and the first one ends at ${say(to)}`;
}

/** Whether it would begin so much earlier if the one before hadn't to finish his sentence under a transition. */
function isWaiting({ id, start }: SoundItem, late: number): boolean {
  const isLast = (other: SoundItem) =>
    other.inStep && other.id !== id && Math.abs(spanOf(other).to - start) < 0.01;
  return late > 0 && late < 2 * HALF_TRANSITION && VX.audio.some(isLast);
}

function* strayDub(): Generator<string> {
  const starts = v1Starts();
  for (const [i, clip] of VX.v1.entries()) {
    const first = story.dubbed.get(clip.mediaId!);
    if (first === undefined) continue;
    for (const part of [0.2, 0.5, 0.8]) {
      const t = starts[i]! + itemDur(clip) * part;
      if (v1At(t).b) continue;
      const seen = first + srcTime(clip, t - starts[i]!);
      for (const sound of VX.audio.filter(({ inStep }) => inStep)) {
        const heard = srcTime(sound, t - sound.start);
        const isHeard = heard > sound.in + 0.01 && heard < sound.out - 0.01;
        if (isHeard && Math.abs(heard - seen) > 0.5 && !isWaiting(sound, seen - heard))
          yield `at ${say(t)} the dub says what belongs to ${say(heard)}, and ${say(seen)} is seen`;
      }
    }
  }
}

/** For how long it is seen behind the clips. Whoever speaks may be, and is read. */
const lateness = (item: LanedItem) => Math.max(0, spanOf(item).to - mainTrackEnd());

/** A photo in a corner stays whole, however short the clips are. */
const canEndEarlier = (item: LanedItem) => 'dur' in item || item.start > 0;

const isVoice = (item: LanedItem) => 'voice' in item && item.voice === true;

/** Pairs that lie over each other on a lane, or speak at once. The clips' own sounds go over into each other, as these do. */
function crowdedItems(): string[] {
  return [VX.texts, VX.ovl, VX.audio.filter(({ link }) => link === undefined)].flatMap((items: LanedItem[]) =>
    items.flatMap((one, i) =>
      items
        .slice(i + 1)
        .filter((other) => one.lane === other.lane || (isVoice(one) && isVoice(other)))
        .filter((other) => shared(spanOf(one), spanOf(other)) > 0.01)
        .map((other) => `${one.id} and ${other.id}`),
    ),
  );
}

// ---------------------------------------------------------------- Edits

interface Edit {
  kind: keyof typeof EDITS;
  /** Which clip, or when: a part of the whole. */
  at: number;
  /** How much, from -1 to 1. */
  by: number;
  /** The other way to do it. */
  other: boolean;
}

const EDITS = {
  trim({ by, other }, clip) {
    editMainTrack(() => new SourceEdge(clip, other ? 'l' : 'r').grow(3 * by, 0.3));
  },
  delete({ other }, { id }) {
    if (VX.v1.length === 1) return;
    vSelect({ kind: 'v1', id });
    vDeleteSel(other);
  },
  move({ by }, clip) {
    editMainTrack(() => {
      VX.v1.splice(VX.v1.indexOf(clip), 1);
      VX.v1.splice(Math.floor(((by + 1) / 2) * (VX.v1.length + 1)), 0, clip);
    });
  },
  copy(_, { id }) {
    vSelect({ kind: 'v1', id });
    vDuplicateSel();
    story.copies.add(VX.sel!.id);
  },
  split({ at }) {
    VX.time = at * mainTrackEnd();
    const { c: clip, local } = v1At(VX.time).a!;
    // One with a speed ramp stays whole, and of a shorter part nobody could tell what belongs to it.
    if (clip.ramp || Math.min(local, itemDur(clip) - local) < 1.3) return;
    vSelect(null);
    vSplit();
    // One with a speed ramp stays whole.
    if (VX.sel && story.copies.has(clip.id)) story.copies.add(VX.sel.id);
    findClips();
  },
  pause({ by }, clip) {
    const start = v1Starts()[VX.v1.indexOf(clip)]!;
    const middle = itemDur(clip) / 2;
    oneStep(() => applyCutPlan([{ it: clip, start, r: [[middle, middle + Math.abs(by)]] }]));
    findClips();
  },
  speed({ by, other }, clip) {
    const isChanged = clip.speed !== 1 || clip.ramp;
    // A sound on a lane of its own can't follow one.
    const isRamped = !isChanged && by >= 0.5 && linkedSounds(clip).length === 0;
    const ramp = isRamped ? { a: 2, b: 0.5, c: 1 } : undefined;
    const speed = isChanged || ramp ? 1 : other ? 2 : 0.5;
    // A dub isn't slowed down: it pauses, or some of it goes.
    story.dubbed.delete(clip.mediaId!);
    editMainTrack(() => changePace(clip, () => Object.assign(clip, { speed, ramp })));
  },
  photo({ at }) {
    const photo = newClip(addMedia('image', 0), 'v1');
    editMainTrack(() => VX.v1.splice(Math.round(at * VX.v1.length), 0, photo));
  },
  transitions({ other }) {
    editTransitions(() => {
      for (const clip of VX.v1.slice(0, -1)) clip.tr = { type: other ? 'cross' : 'none', dur: 0.6 };
    });
  },
  format() {
    editMainTrack(() => {
      const follow = followFrame();
      VX.aspect = VX.aspect === '16:9' ? '9:16' : '16:9';
      follow();
    });
  },
} satisfies Record<string, (edit: Edit, clip: (typeof VX.v1)[number]) => void>;

const edit = fc.record({
  kind: fc.constantFrom(...(Object.keys(EDITS) as Edit['kind'][])),
  at: fc.integer({ min: 0, max: 19 }).map((n) => n / 20),
  by: fc.integer({ min: -10, max: 9 }).map((n) => n / 10),
  other: fc.boolean(),
});

function judge(make: () => void, edits: readonly Edit[]): void {
  Object.assign(VX, { v1: [], ovl: [], texts: [], audio: [], aspect: '16:9', time: 0, nextId: 1 });
  VX.media.clear();
  story = {
    titles: new Map(),
    effects: new Map(),
    said: new Map(),
    pieces: [],
    dubbed: new Map(),
    copies: new Set(),
  };
  make();
  findClips();
  Object.assign(VX, { undo: [], redo: [], sel: null, msel: [] });
  for (const edit of edits) {
    const before = takeSnapshot();
    const clips = new Set(VX.v1.map(({ id }) => id));
    const late = new Map(titles().map((item) => [item.id, lateness(item)]));
    const crowded = crowdedItems();
    EDITS[edit.kind](edit, VX.v1[Math.floor(edit.at * VX.v1.length)]!);
    const found = [
      ...strayTitles(),
      ...strayEffects(edit.kind === 'trim' || edit.kind === 'pause'),
      ...strayCaptions(),
      ...tornSounds(clips),
      ...strayDub(),
      ...titles()
        .filter((item) => canEndEarlier(item) && lateness(item) > (late.get(item.id) ?? 0) + 0.01)
        .map(({ id }) => `${id} lasts longer than the clips`),
      ...crowdedItems().flatMap((pair) => (crowded.includes(pair) ? [] : `${pair} lie over each other`)),
    ];
    const after = takeSnapshot();
    if (after !== before) {
      vUndo();
      if (takeSnapshot() !== before) found.push('Undo gives something else back');
      vRedo();
      if (takeSnapshot() !== after) found.push('Redo gives something else back');
    }
    if (found.length > 0) throw new Error(`After "${edit.kind}" ${found.join('; ')}.`);
  }
}

test.each(Object.entries(VIDEOS))('nothing loses its clip in %s', (_, make) =>
  judgeEdits(
    fc.property(fc.array(edit, { minLength: 1, maxLength: 5 }), (edits) => judge(make, edits)),
    250,
  ),
);
