/** One rule for all edits of the main track: what happens to titles, captions, layers, sounds and markers. */
import { showToast } from '../../../shell';
import { freeLane, isImageClip, isVoice, itemsOf, soundRole } from '../items';
import { itemDur } from '../time';
import type { ItemId, ItemKind, LanedItem, OverlayClip, SoundItem, TextItem, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';
import {
  belongsBelow,
  cutInPieces,
  followItem,
  followText,
  goesAlong,
  isCover,
  isLost,
} from './follow-picture';
import { vSyncLinks } from './links';
import { moveMarkers } from './markers';
import { runsOf, type Shift, together } from './shifts';
import { type Times, timesSince } from './times';

export interface Along {
  /** All that lies over the clips and comes after the change, or only layers that belong to a picture, as a blurred face does. */
  layers?: 'all' | 'ofPicture';
  /**
   * Those that are in step with the clips are "cut" where these are; or else "move" like others, with what comes after the
   * change; or all "stay", where the clips go by them.
   */
  sounds?: 'cut' | 'move' | 'stay';
}

interface Edit extends Along {
  /** What was there before: what comes with the change lies where it should. */
  known: ReadonlySet<ItemId>;
  /** Texts of which so many seconds aren't left go with their clip. */
  shortestText?: number;
}

interface Change extends Required<Edit> {
  shifts: readonly Shift[];
  /** What has gone on as before is one, and copies aren't there. */
  joined: readonly Shift[];
  times: Times;
}

const SHORTEST_TEXT = 0.1;

/** Less than this is rounding. */
const SAME = 1e-6;

/** Seconds for which a title is seen at least, if its clip is. */
const LEAST_SEEN = 1;

interface Span {
  from: number;
  to: number;
}

const spanOf = (item: LanedItem): Span => {
  const length = 'dur' in item ? item.dur : itemDur(item);
  return { from: item.start, to: item.start + length };
};

const meet = (one: Span, other: Span) => one.from < other.to - SAME && other.from < one.to - SAME;

/** Music begins with the video, whatever that begins with. */
export const isOpeningMusic = (sound: SoundItem, project: VideoDocument = VX) =>
  (sound.start === 0 || sound.autoMusic) && soundRole(sound, project) === 'mus';

/** So does the brand's logo. */
const isOpeningLogo = ({ brand, start }: OverlayClip) => brand === 'logo' && start === 0;

export const everyId = (project: VideoDocument): ReadonlySet<ItemId> =>
  new Set([...project.ovl, ...project.texts, ...project.audio].map(({ id }) => id));

/** Where something lies that began at a time and lasted so long. Over a clip that got shorter it stays as long as there is room. */
function placeOver({ shifts, times }: Change, { from, to }: Span): { start: number; dur: number } {
  const start = times.after(from);
  // One that begins just before a cut is meant for the next clip.
  const t = from + SHORTEST_TEXT;
  const own = shifts.findLast((clip) => !clip.isCopy && clip.from <= t && t < clip.to);
  if (!own || !(own.end - own.start < own.to - own.from - SAME)) return { start, dur: times.lasting(from, to) };
  const dur = to - from;
  const begin = Math.max(own.start, Math.min(start, own.end - Math.min(dur, LEAST_SEEN)));
  const beyond = to > own.to ? times.lasting(own.to, to) : 0;
  return { start: begin, dur: Math.min(dur, own.end - begin + beyond) };
}

/**
 * Everything goes where its moment has gone: call it when the main track has changed. `shifts` is where that is seen now,
 * `cuts` where its clips began before. Answers where a moment lies since.
 */
export function moveOthers(
  shifts: readonly Shift[],
  cuts: readonly number[],
  { known, layers = 'all', sounds = 'cut', shortestText = SHORTEST_TEXT }: Edit,
  project: VideoDocument = VX,
): (t: number) => number {
  const times = timesSince(shifts, cuts);
  const joined = together(shifts.filter(({ isCopy }) => !isCopy));
  const change = { shifts, joined, times, known, layers, sounds, shortestText };
  const before = new Map(
    [...project.ovl, ...project.texts, ...project.audio].map((item) => [item.id, spanOf(item)]),
  );
  const voices = speakersOf(project).map((sound) => ({ sound, ...spanOf(sound) }));
  if (sounds !== 'stay') moveSounds(change, before, project);
  moveLayers(change, project);
  project.texts = project.texts.flatMap((text) => {
    if (!known.has(text.id)) return [text];
    const span = spanOf(text);
    const voice =
      isSpoken(text) &&
      voices.find(({ from, to }) => Math.min(to, span.to) - Math.max(from, span.from) > text.dur / 2);
    if (voice && !(voice.sound.inStep && sounds === 'cut')) {
      text.start = Math.max(0, text.start + voice.sound.start - voice.from);
      return [text];
    }
    return moveText(text, change, Boolean(voice) || layers === 'all');
  });
  if (layers === 'all') {
    vSyncLinks(project);
    for (const kind of ['ovl', 'text', 'audio'] as const) keepApart(kind, before, project);
    moveMarkers(times.after, project, times.isReordered);
  }
  return times.after;
}

/**
 * The sounds that captions belong to: voices that aren't a clip's own, as a narrator's or a dub. Over silent pictures it may be
 * any other one, a song with its words.
 */
function speakersOf(project: VideoDocument): SoundItem[] {
  const isHeard = ({ link, sfx, volume, lane }: SoundItem) =>
    link === undefined && !sfx && volume > 0 && !project.tracks[trackSwitch('mute', 'audio', lane)];
  const heard = project.audio.filter(isHeard);
  const isSilent = project.v1.every((clip) => clip.mute || isImageClip(clip, project));
  const voices = heard.filter((sound) => isVoice(sound, project));
  return isSilent ? [...voices, ...heard] : voices;
}

const isSpoken = ({ cap, words }: TextItem) => cap === true || words !== undefined;

type Spans = Map<ItemId, Span>;

/** Songs and voices that began behind the change go along; what says the same as the clips is cut where these are. */
function moveSounds({ times, known, layers, sounds }: Change, before: Spans, project: VideoDocument): void {
  const heard = together(times.heard);
  const isCut = ({ inStep }: SoundItem) => inStep === true && sounds === 'cut';
  project.audio = project.audio.flatMap((sound) => {
    // Linked ones go by their clip.
    if (!known.has(sound.id) || sound.link !== undefined) return [sound];
    if (isCut(sound)) {
      const pieces = cutInPieces(sound, heard, project) ?? [sound];
      for (const { id } of pieces) before.set(id, before.get(sound.id)!);
      return pieces;
    }
    if (layers === 'all' && !times.isReordered && !isOpeningMusic(sound, project))
      sound.start = times.after(sound.start);
    return [sound];
  });
  const free = project.audio
    .filter((sound) => known.has(sound.id) && sound.link === undefined && !isCut(sound))
    .sort((one, other) => before.get(one.id)!.from - before.get(other.id)!.from);
  // Nobody speaks over himself because a clip between two sentences has gone.
  for (const [i, sound] of free.entries()) {
    for (const earlier of free.slice(0, i)) {
      const isNew = earlier.lane === sound.lane && !meet(before.get(earlier.id)!, before.get(sound.id)!);
      if (isNew && meet(spanOf(earlier), spanOf(sound))) sound.start = spanOf(earlier).to;
    }
  }
}

function moveLayers(change: Change, project: VideoDocument): void {
  const { shifts, joined, times, known, layers } = change;
  const everywhere = together(shifts);
  let isBehind = false;
  project.ovl = project.ovl.flatMap((clip) => {
    if (!known.has(clip.id)) return [clip];
    const span = spanOf(clip);
    if (belongsBelow(clip, project)) {
      isBehind ||= isLost(clip, joined, project);
      // What is hidden stays so in copies, too.
      const pieces = followItem(clip, isCover(clip) ? everywhere : joined, project);
      isBehind ||= !pieces;
      // A cover is of no use without what it covers, nor is another camera's picture.
      const isOver =
        isCover(clip) || ((layers === 'all' || clip.inStep) && times.left(span.from, span.to) < SAME);
      if (pieces && (pieces.length > 0 || isOver)) return pieces;
    }
    if (layers !== 'all') return [clip];
    const end = times.after(span.to);
    if (!isOpeningLogo(clip)) clip.start = placeOver(change, span).start;
    // A whole one ends with the video.
    else if ((clip.until ?? Infinity) > span.to + SAME && !times.isReordered && end > SAME) {
      clip.out = clip.in + end * clip.speed;
    }
    return [clip];
  });
  if (isBehind && project === VX) {
    showToast(
      "What follows something in the picture couldn't go along everywhere. Look at where it lies now.",
      'warn',
    );
  }
}

function moveText(text: TextItem, change: Change, goes: boolean): TextItem[] {
  const { joined, times, shortestText } = change;
  const span = spanOf(text);
  const pieces = goesAlong(text) ? followText(text, joined) : [];
  if (pieces.length > 0) return pieces;
  if (!goes) return [text];
  const { start, dur } = isSpoken(text)
    ? { start: times.after(span.from), dur: times.lasting(span.from, span.to) }
    : placeOver(change, span);
  const isGone = dur < shortestText && times.left(span.from, span.to) < Math.min(shortestText, text.dur - SAME);
  if (isGone) return [];
  if (Math.abs(dur - text.dur) > SAME && Object.keys(text.kf).length > 0) {
    text.kf = runsOf(text, span.from, span.to, joined)[0]?.kf ?? {};
  }
  const moved = (t: number) => times.lasting(span.from, span.from + t);
  const words = text.words?.map((word) => ({ ...word, s: moved(word.s), e: moved(word.e) }));
  return [Object.assign(text, { start, dur, ...(words && { words }) })];
}

/** Of two texts that now lie over each other, the first one ends earlier if so much of it is left. */
const LEAST_LEFT = 0.5;

/** Linked sounds go by their clips, and others by what these say. */
const isFree = (item: LanedItem) =>
  !('link' in item && item.link !== undefined) && !('inStep' in item && item.inStep);

/** A title makes way for it: what is still spoken is still read. */
const isCaption = (item: LanedItem) => 'dur' in item && isSpoken(item);

/** What lay one after the other on a lane does so still, or on two lanes. */
function keepApart(kind: Exclude<ItemKind, 'v1'>, before: Spans, project: VideoDocument): void {
  const items = (itemsOf(kind, project) as LanedItem[])
    .filter(({ id }) => before.has(id))
    .sort((one, other) => one.start - other.start);
  let open: LanedItem[] = [];
  for (const item of items) {
    open = open.filter((earlier) => spanOf(earlier).to > item.start + SAME);
    for (const earlier of open) {
      const isNew = earlier.lane === item.lane && !meet(before.get(earlier.id)!, before.get(item.id)!);
      const free = [item, earlier].filter(isFree);
      const other = free.find((one) => !isCaption(one)) ?? free[0];
      if (!isNew || !other || !meet(spanOf(earlier), spanOf(item))) continue;
      const left = item.start - earlier.start;
      const isAlike = isCaption(earlier) === isCaption(item);
      if ('dur' in earlier && isAlike && left > Math.min(LEAST_LEFT, earlier.dur / 2)) earlier.dur = left;
      else {
        const { from, to } = spanOf(other);
        other.lane = freeLane(kind, from, to, other.lane + 1, project);
      }
    }
    open.push(item);
  }
}
