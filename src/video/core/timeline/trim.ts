/** Dragging an item's edges. */
import { clamp } from '../../../shell';
import { isImageClip, linkedSounds, sourceLength } from '../items';
import type { TimelineGesture } from '../operations';
import { itemDur, rateAt, splitVolume } from '../time';
import type { AnyItem, ItemKind, OverlayClip, SoundItem, TextItem, TimelineClip } from '../types';
import { changeOnMove } from './change';
import { snapPoints, snapTo } from './snap';

export type EdgeSide = 'l' | 'r';
type Timed = TimelineClip | SoundItem;

const SLACK = 3;
/** Timeline seconds that are always left: of main-track clips, of photos among them, of everything else. */
const SHORTEST_MAIN = 0.1;
const SHORTEST_PHOTO = 0.3;
const SHORTEST = 0.2;
/** Edges of picture and sound that lie closer together than this are trimmed as one. */
const TOGETHER = 0.04;

const isStill = (item: Timed) => 'fit' in item && (item.mediaId === undefined || isImageClip(item));

/**
 * Makes an item longer or shorter at one edge, from what it was at the press. Played backwards, a clip shows its
 * source's end at its left edge; photos and adjustment layers have only a length.
 */
export class SourceEdge {
  /** Which end of the source range moves. */
  readonly end: 'in' | 'out';
  private readonly in: number;
  private readonly out: number;
  /** Source seconds that play in one second of the timeline at this edge. */
  private readonly rate: number;

  constructor(
    private readonly item: Timed,
    side: EdgeSide,
  ) {
    this.in = item.in;
    this.out = item.out;
    this.rate = rateAt(item, side === 'r' ? itemDur(item) : 0);
    const later = (side === 'r') !== ('rev' in item && item.rev === true);
    this.end = isStill(item) || later ? 'out' : 'in';
  }

  grow(seconds: number, shortest: number): void {
    const change = seconds * this.rate;
    const least = shortest * this.rate;
    if (this.end === 'out') {
      const most = Math.max(sourceLength(this.item), this.in + least);
      this.item.out = clamp(this.out + change, this.in + least, most);
    } else {
      this.item.in = clamp(this.in - change, 0, Math.max(0, this.out - least));
    }
  }
}

/**
 * The volume line and the times of spoken words count from an item's start, but belong to what is heard: they stay with
 * it when so many seconds are cut from the head, or added.
 */
function heardAlong(item: Partial<Pick<SoundItem, 'vk'> & Pick<TextItem, 'words'>>): (cut: number) => void {
  const { vk, words } = item;
  return (cut) => {
    if (vk?.length) {
      const rest = vk[0].t < cut ? splitVolume(vk, cut)[1] : undefined;
      item.vk = rest ?? vk.map(({ t, v }) => ({ t: t - cut, v }));
    }
    if (words) item.words = words.map((word) => ({ ...word, s: word.s - cut, e: word.e - cut }));
  };
}

/** The clip's own sound, on a lane of its own, is trimmed with it where both began or ended together. */
function soundsAtEdge(clip: TimelineClip, end: 'in' | 'out'): (exactly: boolean) => void {
  const sounds = linkedSounds(clip)
    .filter((sound) => Math.abs(sound[end] - clip[end]) < TOGETHER)
    .map((sound) => ({ sound, at: sound[end], cutHead: heardAlong(sound) }));
  return (alone) => {
    for (const { sound, at, cutHead } of sounds) {
      if (alone) sound[end] = at;
      else if (end === 'in') sound.in = clamp(clip.in, 0, sound.out - SHORTEST_MAIN);
      else sound.out = Math.max(clip.out, sound.in + SHORTEST_MAIN);
      if (end === 'in') cutHead(sound.in - at);
    }
  };
}

/** What follows on the main track moves up or makes room. */
function trimMain(clip: TimelineClip, side: EdgeSide, event: PointerEvent): TimelineGesture {
  const edge = new SourceEdge(clip, side);
  const trimSounds = soundsAtEdge(clip, edge.end);
  const shortest = isImageClip(clip) ? SHORTEST_PHOTO : SHORTEST_MAIN;
  const length = itemDur(clip);
  const cutHead = heardAlong(clip);
  return changeOnMove(event, SLACK, {
    move(seconds, now) {
      edge.grow(side === 'r' ? seconds : -seconds, shortest);
      if (side === 'l') cutHead(length - itemDur(clip));
      trimSounds(now.altKey);
    },
  });
}

function trimText(text: TextItem, side: EdgeSide, event: PointerEvent): TimelineGesture {
  const { start, dur } = text;
  const points = snapPoints(text);
  const cutHead = heardAlong(text);
  return changeOnMove(event, SLACK, {
    move(seconds, now) {
      if (side === 'r') {
        text.dur = Math.max(SHORTEST, snapTo(points, start + dur + seconds, now.altKey) - start);
      } else {
        text.start = clamp(snapTo(points, start + seconds, now.altKey), 0, start + dur - SHORTEST);
        text.dur = start + dur - text.start;
        cutHead(text.start - start);
      }
    },
  });
}

function trimFree(item: OverlayClip | SoundItem, side: EdgeSide, event: PointerEvent): TimelineGesture {
  const { start } = item;
  const end = start + itemDur(item);
  const clip = 'fit' in item ? item : null;
  const edge = new SourceEdge(item, side);
  const cutHead = heardAlong(item);
  const trimSounds = clip ? soundsAtEdge(clip, edge.end) : () => {};
  const points = snapPoints(clip ? [clip, ...linkedSounds(clip)] : item);
  return changeOnMove(event, SLACK, {
    move(seconds, now) {
      if (side === 'r') {
        edge.grow(snapTo(points, end + seconds, now.altKey) - end, SHORTEST);
      } else {
        edge.grow(start - Math.max(0, snapTo(points, start + seconds, now.altKey)), SHORTEST);
        // The picture stays where it was; only its head gets shorter.
        item.start = Math.max(0, end - itemDur(item));
        cutHead(item.start - start);
      }
      trimSounds(now.altKey);
    },
  });
}

export function trimItem(kind: ItemKind, item: AnyItem, side: EdgeSide, event: PointerEvent): TimelineGesture {
  if (kind === 'v1') return trimMain(item as TimelineClip, side, event);
  if (kind === 'text') return trimText(item as TextItem, side, event);
  return trimFree(item as OverlayClip | SoundItem, side, event);
}
