/** Moving an item's edge: by the pointer, or with the cut that it shares with its neighbour. */
import { clamp } from '../../../shell';
import { linkedSounds, sourceLength } from '../items';
import { shiftClipTimes } from '../tables';
import { itemDur, splitKeyframes, splitVolume } from '../time';
import type { SoundItem, TextItem, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import { isStill } from './pieces';

export type EdgeSide = 'l' | 'r';
type Timed = TimelineClip | SoundItem;

/** Edges of picture and sound that lie closer together than this are trimmed as one. */
const TOGETHER = 0.04;
/** Seconds that are left of a sound whose picture is trimmed away. */
const SHORTEST_SOUND = 0.1;

/**
 * Movement, the volume line and the times of spoken words count from an item's start, but belong to what is seen and
 * heard: they stay with it when so many seconds are cut from the head, or added.
 */
export function headCut(
  item: Partial<Pick<SoundItem, 'vk'> & Pick<TextItem, 'kf' | 'words'>>,
): (cut: number) => void {
  const { kf, vk, words } = item;
  let done = 0;
  return (cut) => {
    if ('fx' in item) shiftClipTimes(item as TimelineClip, cut - done);
    done = cut;
    if (kf) item.kf = splitKeyframes({ kf }, cut)[1];
    if (vk?.length) {
      const rest = vk[0].t < cut ? splitVolume(vk, cut)[1] : undefined;
      item.vk = rest ?? vk.map(({ t, v }) => ({ t: t - cut, v }));
    }
    if (words) item.words = words.map((word) => ({ ...word, s: word.s - cut, e: word.e - cut }));
  };
}

/** The clip's own sound, on a lane of its own, is trimmed with it where both began or ended together. */
function soundsAtEdge(clip: TimelineClip, end: 'in' | 'out', project: VideoDocument): (alone: boolean) => void {
  const sounds = linkedSounds(clip, project)
    .filter((sound) => Math.abs(sound[end] - clip[end]) < TOGETHER)
    .map((sound) => ({ sound, at: sound[end], cutHead: headCut(sound) }));
  return (alone) => {
    for (const { sound, at, cutHead } of sounds) {
      if (alone) sound[end] = at;
      else if (end === 'in') sound.in = Math.max(0, Math.min(clip.in, sound.out - SHORTEST_SOUND));
      else sound.out = Math.max(clip.out, sound.in + SHORTEST_SOUND);
      if (end === 'in') cutHead((sound.in - at) / (sound.speed ?? 1));
    }
  };
}

/**
 * Makes an item longer or shorter at one edge, from what it was at the press. Played backwards, a clip shows its
 * source's end at its left edge; photos and adjustment layers have only a length.
 */
export class SourceEdge {
  /** Which end of the source range moves. */
  private readonly end: 'in' | 'out';
  private readonly in: number;
  private readonly out: number;
  private readonly length: number;
  /** Source seconds for each second of the timeline. A ramp stretches with its clip, so that this stays the same. */
  private readonly rate: number;
  private readonly cutHead: (cut: number) => void;
  private readonly trimSounds: (alone: boolean) => void;

  constructor(
    private readonly item: Timed,
    side: EdgeSide,
    private readonly project: VideoDocument = VX,
  ) {
    this.in = item.in;
    this.out = item.out;
    this.length = itemDur(item);
    this.rate = (item.out - item.in) / this.length;
    const later = (side === 'r') !== ('rev' in item && item.rev === true);
    this.end = isStill(item, project) || later ? 'out' : 'in';
    this.cutHead = side === 'l' ? headCut(item) : () => {};
    this.trimSounds = 'fit' in item ? soundsAtEdge(item, this.end, project) : () => {};
  }

  /** How much longer the item can get in timeline seconds, and how much shorter until only so much is left. */
  room(shortest: number): { longer: number; shorter: number } {
    const source = this.end === 'out' ? sourceLength(this.item, this.project) - this.out : this.in;
    return { longer: Math.max(0, source / this.rate), shorter: Math.max(0, this.length - shortest) };
  }

  /** Makes the item longer by so many timeline seconds, or shorter; `alone` leaves the sounds linked to it. */
  grow(seconds: number, shortest: number, alone = false): void {
    const { longer, shorter } = this.room(shortest);
    const change = clamp(seconds, -shorter, longer) * this.rate;
    if (this.end === 'out') this.item.out = this.out + change;
    else this.item.in = Math.max(0, this.in - change);
    this.cutHead(this.length - itemDur(this.item));
    this.trimSounds(alone);
  }
}
