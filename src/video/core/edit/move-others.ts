/** One rule for all edits of the main track: what happens to titles, captions, layers, sounds and markers. */
import { firstPlace, showToast } from '../../../shell';
import { freeLane, itemsOf, soundRole } from '../items';
import { mainTrackEnd } from '../time';
import type {
  ItemId,
  ItemKind,
  ItemPlace,
  LanedItem,
  OverlayClip,
  OwnPlace,
  SoundItem,
  TextItem,
  VideoDocument,
} from '../types';
import { VX } from '../vx';
import { type Along, type Before, type Change, isSpoken, lanedItems } from './along';
import { belongsBelow, cutInPieces, followItem, followText, isCover, isLost, isOnPath } from './follow-picture';
import { endOf, goBack, meet, noteOwnPlace, ownPlace, placeOf, SAME } from './giving-way';
import { vSyncLinks } from './links';
import { moveMarkers } from './markers';
import { SHORTEST_PIECE } from './pieces';
import { isGone, placeOver } from './place-over';
import { type Shift, timeIn, together } from './shifts';
import { speakerAt } from './speakers';
import { type Times, timesSince } from './times';

interface Edit extends Along, Partial<Pick<Change, 'shortestText'>> {
  before: Before;
}

const SHORTEST_TEXT = 0.1;

/** Music begins with the video, whatever that begins with. */
export const isOpeningMusic = (sound: SoundItem, project: VideoDocument = VX) =>
  (sound.start === 0 || sound.autoMusic) && soundRole(sound, project) === 'mus';

/** So does the brand's logo. */
const isOpeningLogo = ({ brand, start }: OverlayClip) => brand === 'logo' && start === 0;

/**
 * Everything goes where its moment has gone: call it when the main track has changed. `shifts` is where that is seen now,
 * `cuts` where its clips began before. Answers where a moment lies since.
 */
export function moveOthers(
  shifts: readonly Shift[],
  cuts: readonly number[],
  { before, layers = 'all', sounds = 'cut', shortestText = SHORTEST_TEXT }: Edit,
  project: VideoDocument = VX,
): (t: number) => number {
  const times = timesSince(shifts, cuts);
  const joined = together(shifts.filter(({ isCopy }) => !isCopy));
  const end = mainTrackEnd(project);
  const known = lanedItems(project).filter(({ id }) => before.places.has(id));
  const own = new Map(known.map((item) => [item.id, ownPlace(item)]));
  if (layers === 'all') for (const item of known) goBack(item);
  const ownNow = new Map<ItemId, OwnPlace>();
  const change = { shifts, joined, times, before, end, own, ownNow, layers, sounds, shortestText };
  const cut = sounds === 'cut' ? cutSounds(change, project) : [];
  if (layers === 'all' && sounds !== 'stay') {
    moveEffects(change, cuts, project);
    moveSounds(change, project);
  }
  moveLayers(change, project);
  moveTexts(change, project);
  if (layers === 'all') {
    vSyncLinks(project);
    const places = lanedItems(project).map((item) => [item, ownNow.get(item.id) ?? ownPlace(item)] as const);
    const were = new Map([...before.places, ...cut]);
    for (const kind of ['ovl', 'text', 'audio'] as const) keepApart(kind, were, project);
    for (const [item, place] of places) noteOwnPlace(item, place);
    moveMarkers(times.after, project, times.isReordered);
  }
  return times.after;
}

/** Linked ones go by their clip. */
const isFreeSound =
  ({ places }: Before) =>
  ({ id, link }: SoundItem) =>
    places.has(id) && link === undefined;

/** A piece of a sound, and where the whole lay. */
interface Piece {
  sound: SoundItem;
  was: ItemPlace;
}

/** What says the same as the clips is cut where these are. Answers where the whole lay that each piece comes from. */
function cutSounds({ times, before, ownNow }: Change, project: VideoDocument): [ItemId, ItemPlace][] {
  const heard = together(times.heard);
  const isFree = isFreeSound(before);
  const cut: Piece[] = [];
  project.audio = project.audio.flatMap((sound) => {
    const pieces = sound.inStep && isFree(sound) && cutInPieces(sound, heard, project);
    if (!pieces) return [sound];
    const was = before.places.get(sound.id)!;
    cut.push(...pieces.map((piece) => ({ sound: piece, was })));
    return pieces;
  });
  takeTurns(cut, ownNow);
  return cut.map(({ sound, was }) => [sound.id, was]);
}

/** Where clips share more time than a speaker pauses, he says his sentence to its end before he begins the next one. */
function takeTurns(pieces: readonly Piece[], ownNow: Change['ownNow']): void {
  const last = new Map<number, Piece>();
  for (const piece of pieces.toSorted((one, other) => one.sound.start - other.sound.start)) {
    const { sound, was } = piece;
    const earlier = last.get(sound.lane);
    last.set(sound.lane, piece);
    // What was heard at once still is.
    if (!earlier || (earlier.was !== was && meet(earlier.was, was))) continue;
    const own = placeOf(sound);
    ownNow.set(sound.id, { ...own, lasts: own.length });
    sound.start = Math.max(own.start, endOf(placeOf(earlier.sound)));
  }
}

/** So much of an effect belongs to what is seen: the rest dies away. */
const EFFECT_BEGINS = 0.5;

/** Effects go with the scenes in which they begin. */
function moveEffects(change: Change, cuts: readonly number[], project: VideoDocument): void {
  const { times, before, own, ownNow } = change;
  const isFree = isFreeSound(before);
  project.audio = project.audio.filter((sound) => {
    if (!sound.sfx || !isFree(sound)) return true;
    const place = own.get(sound.id)!;
    // In a transition it belongs to the clip that comes in, which is known from the middle on.
    const scene = before.clips[firstPlace(cuts.length, (i) => cuts[i]! > place.start + SHORTEST_PIECE) - 1];
    const lead = Math.max(0, (scene?.from ?? 0) - place.start);
    sound.start = Math.max(0, times.after(place.start + lead) - lead);
    ownNow.set(sound.id, { ...place, start: sound.start });
    const isLost = scene !== undefined && isGone(change, scene);
    return !isLost && times.left(place.start, place.start + EFFECT_BEGINS) > SAME;
  });
}

/** Less isn't heard between two sounds. */
const GAP = 0.01;

/** Whether something new is seen right before a moment. */
const isTorn = (shifts: readonly Shift[], t: number) =>
  !shifts.some(
    (part) => !part.isCopy && part.from < part.to && part.start < t - SAME && part.end > t - 2 * SAME,
  );

/** Where a sound begins that goes with most of its pictures. */
function startInStep(was: ItemPlace, { heard }: Times): number {
  const shared = ({ from, to }: Shift) => Math.min(to, endOf(was)) - Math.max(from, was.start);
  const most = heard.reduce((one, other) => (shared(other) > shared(one) ? other : one));
  return Math.max(0, timeIn(most, was.start));
}

/** Songs and voices that began behind the change go along. */
function moveSounds({ shifts, times, before, own, ownNow, sounds }: Change, project: VideoDocument): void {
  const free = project.audio
    .filter(isFreeSound(before))
    .filter(({ sfx, inStep }) => !sfx && !(inStep && sounds === 'cut'))
    .map((sound) => {
      const [was, heard] = [placeOf(sound), before.places.get(sound.id)!];
      return { sound, was, heard, role: soundRole(sound, project) };
    })
    .sort((one, other) => one.was.start - other.was.start);
  for (const [i, { sound, was, heard, role }] of free.entries()) {
    // Where one waits for the other already, their own places may meet.
    const earlier = free.slice(0, i).filter((other) => !meet(other.heard, heard));
    // What followed without a gap still does, unless a clip comes in right there.
    const last = earlier.find((other) => other.role === role && Math.abs(was.start - endOf(other.was)) < GAP);
    // Where clips only change places, songs and voices go on as they did.
    const moved = times.isReordered
      ? was.start
      : sound.inStep
        ? startInStep(was, times)
        : times.after(was.start);
    const after = (place: ItemPlace) => {
      if (last && !sound.inStep && !isTorn(shifts, moved)) return endOf(place) + was.start - endOf(last.was);
      return isOpeningMusic(sound, project) ? was.start : moved;
    };
    const ownStart = after(last ? ownNow.get(last.sound.id)! : was);
    ownNow.set(sound.id, { ...own.get(sound.id)!, start: ownStart });
    sound.start = after(placeOf(last?.sound ?? sound));
    // Nobody speaks over himself because a clip between two sentences has gone.
    const places = earlier.filter((other) => other.role === role).map((other) => placeOf(other.sound));
    for (const place of places.sort((one, other) => one.start - other.start)) {
      if (meet(place, placeOf(sound))) sound.start = endOf(place);
    }
  }
}

function moveLayers(change: Change, project: VideoDocument): void {
  const { shifts, joined, times, before, own, ownNow, layers } = change;
  const everywhere = together(shifts);
  let isBehind = false;
  project.ovl = project.ovl.flatMap((clip) => {
    const was = before.places.get(clip.id);
    if (!was) return [clip];
    const place = own.get(clip.id)!;
    if (belongsBelow(clip, project)) {
      isBehind ||= isLost(clip, joined, project);
      // What is hidden stays so in copies, too.
      const pieces = followItem(clip, isCover(clip) ? everywhere : joined, project);
      isBehind ||= !pieces;
      // A cover is of no use without what it covers, nor is another camera's picture.
      const isOver =
        isCover(clip) || ((layers === 'all' || clip.inStep) && times.left(place.start, endOf(place)) < SAME);
      if (pieces && (pieces.length > 0 || isOver)) return pieces;
    }
    // The logo lies over all clips, in whatever order.
    if (layers !== 'all' || (clip.brand === 'logo' && times.isReordered)) return [clip];
    const end = times.after(endOf(place));
    if (!isOpeningLogo(clip)) {
      const now = placeOver(change, place, was, true);
      ownNow.set(clip.id, now.own);
      clip.start = now.start;
    } else {
      if (end < SAME) return [];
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

/** Captions go with whoever speaks there; titles go with the pictures. */
function moveTexts(change: Change, project: VideoDocument): void {
  const { times, before, layers } = change;
  const others = new Map([...project.ovl, ...project.audio].map((item) => [item.id, item]));
  const clips = new Set(project.v1.map(({ id }) => id));
  // What was cut with the clips isn't heard faster or slower than it was.
  const heard = timesSince(times.heard, []);
  project.texts = project.texts.flatMap((text) => {
    const was = before.places.get(text.id);
    if (!was) return [text];
    if (!isSpoken(text)) return moveTitle(text, was, change);
    const by = speakerAt(was.start, endOf(was), before.heard);
    const speaker = by && others.get(by);
    if (!speaker && layers !== 'all') return [text];
    if (!speaker) return by && !clips.has(by) ? [] : moveCaption(text, change, times);
    const [then, now] = [before.places.get(speaker.id)!, placeOf(speaker)];
    if (Math.abs(now.length - then.length) > SAME) return moveCaption(text, change, heard);
    text.start = Math.max(0, was.start + now.start - then.start);
    return [text];
  });
}

/** It lasts as long as its words, and goes with most of them. */
function moveCaption(text: TextItem, { own, ownNow, shortestText }: Change, times: Times): TextItem[] {
  const place = own.get(text.id)!;
  const { from, start, length } = times.most(place.start, endOf(place));
  const left = times.left(place.start, endOf(place));
  if (left < Math.min(shortestText, place.length - SAME)) return [];
  const first = times.lasting(place.start, from);
  const moved = (t: number) => times.lasting(place.start, place.start + t) - first;
  const words = text.words?.map((word) => ({ ...word, s: moved(word.s), e: moved(word.e) }));
  ownNow.set(text.id, { ...place, start, length, lasts: length });
  return [Object.assign(text, { start, dur: length }, words && { words })];
}

function moveTitle(text: TextItem, was: ItemPlace, change: Change): TextItem[] {
  const { joined, own, ownNow, layers } = change;
  const place = own.get(text.id)!;
  const pieces = isOnPath(text) ? followText(text, joined) : [];
  if (pieces.length > 0) return pieces;
  if (layers !== 'all') return [text];
  const { own: now, start, dur } = placeOver(change, place, was);
  if (now.lasts === 0) return [];
  ownNow.set(text.id, now);
  return [Object.assign(text, { start, dur })];
}

/** Of two texts that now lie over each other, the first one ends earlier if so much of it is left. */
const LEAST_LEFT = 0.5;

/** Linked sounds go by their clips, and go over into each other with these. */
const isFree = (item: LanedItem) => !('link' in item);

/** A title makes way for it: what is still spoken is still read. */
const isCaption = (item: LanedItem) => 'dur' in item && isSpoken(item);

/** What lay one after the other on a lane does so still, or on two lanes. */
function keepApart(
  kind: Exclude<ItemKind, 'v1'>,
  places: ReadonlyMap<ItemId, ItemPlace>,
  project: VideoDocument,
): void {
  const items = (itemsOf(kind, project) as LanedItem[])
    .filter(({ id }) => places.has(id))
    .sort((one, other) => one.start - other.start);
  let open: LanedItem[] = [];
  for (const item of items) {
    open = open.filter((earlier) => endOf(placeOf(earlier)) > item.start + SAME);
    for (const earlier of open) {
      const [one, two] = [places.get(earlier.id)!, places.get(item.id)!];
      const isNew = earlier.lane === item.lane && !(one.lane === two.lane && meet(one, two));
      const free = [item, earlier].filter(isFree);
      const other = free.find((one) => !isCaption(one)) ?? free[0];
      if (!isNew || !other) continue;
      const left = item.start - earlier.start;
      const isAlike = isCaption(earlier) === isCaption(item);
      if ('dur' in earlier && isAlike && left > Math.min(LEAST_LEFT, earlier.dur / 2) - SAME)
        earlier.dur = left;
      else {
        other.lane = freeLane(kind, other.start, endOf(placeOf(other)), other.lane + 1, project);
      }
    }
    open.push(item);
  }
}
