/** One rule for all edits of the main track: what happens to titles, captions, layers, sounds and markers. */
import { showToast } from '../../../shell';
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
import {
  belongsBelow,
  cutInPieces,
  followItem,
  followText,
  goesAlong,
  isCover,
  isLost,
} from './follow-picture';
import { endOf, goBack, meet, noteOwnPlace, ownPlace, placeOf, SAME } from './giving-way';
import { vSyncLinks } from './links';
import { moveMarkers } from './markers';
import { captionAt, LEAST_SEEN, placeOver, untilEnd } from './place-over';
import { runsOf, type Shift, together } from './shifts';
import { speakerAt } from './speakers';
import { timesSince } from './times';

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
  if (sounds !== 'stay') moveSounds(change, project);
  moveLayers(change, project);
  // Captions go with linked sounds, too.
  if (layers === 'all') vSyncLinks(project);
  moveTexts(change, project);
  if (layers === 'all') {
    vSyncLinks(project);
    const places = lanedItems(project).map((item) => [item, ownNow.get(item.id) ?? ownPlace(item)] as const);
    for (const kind of ['ovl', 'text', 'audio'] as const) keepApart(kind, before, project);
    for (const [item, place] of places) noteOwnPlace(item, place);
    moveMarkers(times.after, project, times.isReordered);
  }
  return times.after;
}

/** Less isn't heard between two sounds. */
const GAP = 0.01;

/** Whether something new is seen right before a moment. */
const isTorn = (shifts: readonly Shift[], t: number) =>
  t > SAME &&
  !shifts.some(
    (part) => !part.isCopy && part.from < part.to && part.start < t - SAME && part.end > t - 2 * SAME,
  );

/** Songs and voices that began behind the change go along; what says the same as the clips is cut where these are. */
function moveSounds(
  { shifts, times, before, own, ownNow, layers, sounds }: Change,
  project: VideoDocument,
): void {
  const heard = together(times.heard);
  const isCut = ({ inStep }: SoundItem) => inStep === true && sounds === 'cut';
  // Linked ones go by their clip.
  const isFree = ({ id, link }: SoundItem) => before.places.has(id) && link === undefined;
  project.audio = project.audio.flatMap((sound) => {
    if (!isFree(sound) || !isCut(sound)) return [sound];
    const pieces = cutInPieces(sound, heard, project) ?? [sound];
    for (const { id } of pieces) before.places.set(id, before.places.get(sound.id)!);
    return pieces;
  });
  if (layers !== 'all' || times.isReordered) return;
  const free = project.audio
    .filter((sound) => isFree(sound) && !isCut(sound))
    .map((sound) => ({ sound, was: placeOf(sound), role: soundRole(sound, project) }))
    .sort((one, other) => one.was.start - other.was.start);
  for (const [i, { sound, was, role }] of free.entries()) {
    const earlier = free.slice(0, i).filter((other) => !meet(other.was, was));
    // What followed without a gap still does, unless a clip comes in right there.
    const last = earlier.find(
      (other) => was.start - endOf(other.was) < GAP && (other.was.lane === was.lane || other.role === role),
    );
    const moved = times.after(was.start);
    const after = (place: ItemPlace) => {
      if (last && !isTorn(shifts, moved)) return endOf(place) + was.start - endOf(last.was);
      return isOpeningMusic(sound, project) ? was.start : moved;
    };
    const ownStart = after(last ? ownNow.get(last.sound.id)! : was);
    ownNow.set(sound.id, { ...own.get(sound.id)!, start: ownStart });
    sound.start = after(placeOf(last?.sound ?? sound));
    // Nobody speaks over himself because a clip between two sentences has gone.
    for (const other of earlier) {
      const isBeside = other.was.lane === was.lane;
      if (isBeside && meet(placeOf(other.sound), placeOf(sound))) sound.start = endOf(placeOf(other.sound));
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
    if (layers !== 'all') return [clip];
    const end = times.after(endOf(place));
    if (!isOpeningLogo(clip)) {
      const now = { ...placeOver(change, place), lasts: place.lasts };
      ownNow.set(clip.id, now);
      clip.start = untilEnd(now, was, change, place.lasts).start;
    }
    // A whole one ends with the video.
    else if ((clip.until ?? Infinity) > endOf(place) + SAME && !times.isReordered && end > SAME) {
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

/** Captions go with whoever speaks there, unless that was cut with the clips; titles go with the pictures. */
function moveTexts(change: Change, project: VideoDocument): void {
  const { before, layers, sounds } = change;
  const others = new Map([...project.ovl, ...project.audio].map((item) => [item.id, item]));
  project.texts = project.texts.flatMap((text) => {
    const was = before.places.get(text.id);
    if (!was) return [text];
    const by = isSpoken(text) && speakerAt(was.start, endOf(was), before.heard);
    // Clips aren't among them.
    const speaker = by && others.get(by);
    if (!speaker) return moveText(text, was, change, layers === 'all');
    const [then, now] = [before.places.get(speaker.id)!, placeOf(speaker)];
    const isCut = speaker.inStep && ('fit' in speaker || sounds === 'cut');
    if (isCut || Math.abs(now.length - then.length) > SAME) return moveText(text, was, change, true);
    text.start = Math.max(0, was.start + now.start - then.start);
    return [text];
  });
}

function moveText(text: TextItem, was: ItemPlace, change: Change, goes: boolean): TextItem[] {
  const { joined, times, own, ownNow, shortestText } = change;
  const place = own.get(text.id)!;
  const [from, to] = [place.start, endOf(place)];
  const pieces = goesAlong(text) ? followText(text, joined) : [];
  if (pieces.length > 0) return pieces;
  if (!goes) return [text];
  const now = isSpoken(text) ? captionAt(change, place) : placeOver(change, place);
  const isGone = now.lasts < shortestText && times.left(from, to) < Math.min(shortestText, place.length - SAME);
  if (isGone || now.lasts === 0) return [];
  if (Math.abs(now.lasts - place.lasts) > SAME && Object.keys(text.kf).length > 0) {
    text.kf = runsOf(text, from, to, joined)[0]?.kf ?? {};
  }
  const moved = (t: number) => times.lasting(from, from + t);
  const words = text.words?.map((word) => ({ ...word, s: moved(word.s), e: moved(word.e) }));
  ownNow.set(text.id, now);
  const least = times.isReordered ? now.lasts : Math.min(now.lasts, LEAST_SEEN);
  return [Object.assign(text, untilEnd(now, was, change, least), words && { words })];
}

/** Of two texts that now lie over each other, the first one ends earlier if so much of it is left. */
const LEAST_LEFT = 0.5;

/** Linked sounds go by their clips, and others by what these say. */
const isFree = (item: LanedItem) =>
  !('link' in item && item.link !== undefined) && !('inStep' in item && item.inStep);

/** A title makes way for it: what is still spoken is still read. */
const isCaption = (item: LanedItem) => 'dur' in item && isSpoken(item);

/** What lay one after the other on a lane does so still, or on two lanes. */
function keepApart(kind: Exclude<ItemKind, 'v1'>, { places }: Before, project: VideoDocument): void {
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
      if (!isNew || !other || !meet(placeOf(earlier), placeOf(item))) continue;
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
