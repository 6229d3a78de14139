/** Lays free clips over the speaker, at moments when they speak of something that can be shown. */
import type { TimedWord } from '../../../audio/dsp';
import { type Orient, type StockItem, stockSearch } from '../../../library';
import { endMatching } from '../../../models';
import { clamp, failureCode, joinWords, orCancelled } from '../../../shell';
import {
  freeLane,
  type ItemDraft,
  importMade,
  isPortrait,
  type MediaRecord,
  mediaOf,
  nextItemId,
  normItem,
  type OverlayClip,
  type VideoDocument,
  VX,
  vDuration,
} from '../../../video/core';
import { fetchStock } from '../../stock-file';
import type { MakeTools } from '../../templates/apply';
import { bestMatch, clipModel } from './choose';
import { type BrollPick, brollPicks } from './picks';

export interface BrollOptions {
  /** As many clips at most; by the video's length when it isn't given. */
  max?: number;
  /** Where the progress begins, and how much of it this takes. */
  p0?: number;
  p1?: number;
  /** Hears why a clip couldn't be searched or downloaded. */
  onFailure?: (error: unknown) => void;
}

const SECONDS_EACH = 9;
const MOST = 12;
/** Fewer results were found by chance. */
const LEAST_FOUND = 3;
const MOST_COMPARED = 10;
const LONG_ENOUGH = 3;
/** What is said within so many seconds tells more of what is meant. */
const AROUND = 3.5;
const MOST_LETTERS = 200;

const LENGTH = 2.8;
const BEFORE_WORD = 0.15;
const FADE = 0.15;
/** Photos come closer meanwhile. */
const ZOOM = 1.08;

/** Over everything but the user's logo, which makes room. */
function brollLane(project: VideoDocument): number {
  const below = project.ovl.filter(({ brand, broll }) => !brand && !broll);
  const lane = 1 + Math.max(-1, ...below.map((clip) => clip.lane));
  const logos = project.ovl.filter(({ brand }) => brand);
  if (logos.some((logo) => logo.lane <= lane)) for (const logo of logos) logo.lane = lane + 1;
  return lane;
}

/** The clip for a moment, on a lane of the timeline. It ends with the video at the latest. */
export function brollClip(media: MediaRecord, t: number, lane: number, end: number): OverlayClip {
  const isPhoto = media.kind === 'image';
  const from = isPhoto ? 0 : Math.min(1, Math.max(0, media.duration - LONG_ENOUGH));
  const start = Math.max(0, t - BEFORE_WORD);
  const length = Math.min(LENGTH, media.duration - from, end - start);
  const clip: ItemDraft<'ovl'> = {
    id: nextItemId(),
    mediaId: media.id,
    broll: true,
    start,
    in: from,
    out: from + length,
    lane,
    fit: 'fill',
    mute: true,
    volume: 0,
    fadeIn: FADE,
    fadeOut: FADE,
  };
  if (isPhoto) {
    clip.kf = {
      scale: [
        { t: 0, v: 1 },
        { t: length, v: ZOOM, e: 'linear' },
      ],
    };
  }
  return normItem(clip, 'ovl');
}

/** Whether nothing else lies there, such as the clip of a run before. */
function isFree(t: number, lane: number, project: VideoDocument): boolean {
  const start = t - BEFORE_WORD;
  return freeLane('ovl', start, start + LENGTH, lane, project) === lane;
}

/** Looks for one video's clips, none of them twice. */
class BrollFinder {
  /** Sites without films have photos, most often. */
  private kind: 'video' | 'photo' = 'video';
  private isMatching = true;

  constructor(
    private readonly words: readonly TimedWord[],
    private orient: Orient,
    private readonly tools: MakeTools,
    private readonly onFailure: (error: unknown) => void,
    /** Results that the video shows by now. */
    private readonly used: Set<StockItem['id']>,
  ) {}

  private async search(keyword: string, orient = this.orient): Promise<StockItem[]> {
    const { signal } = this.tools;
    try {
      const found = await orCancelled(stockSearch('pixabay', this.kind, keyword, 1, orient), signal);
      // A picture of another shape is cut to fit.
      return found.length < LEAST_FOUND && orient ? await this.search(keyword, '') : found;
    } catch (error) {
      signal.throwIfAborted();
      if (this.kind === 'video' && failureCode(error) === 'setup') {
        // Photos come from a public catalogue, which must not be asked too often.
        this.kind = 'photo';
        this.orient = '';
        return this.search(keyword);
      }
      this.onFailure(error);
      return [];
    }
  }

  async find({ k, t }: BrollPick): Promise<StockItem | null> {
    const found = await this.search(k);
    if (found.length < LEAST_FOUND) return null;
    const candidates = found
      .filter(({ id, dur }) => !this.used.has(id) && (this.kind === 'photo' || dur >= LONG_ENOUGH))
      .slice(0, MOST_COMPARED);
    const choice = candidates.length > 0 ? await this.choose(candidates, k, t) : null;
    if (choice) this.used.add(choice.id);
    return choice;
  }

  private async choose(candidates: StockItem[], keyword: string, t: number): Promise<StockItem | null> {
    const first = candidates[0]!;
    if (!this.isMatching) return first;
    const near = this.words.filter(({ s }) => Math.abs(s - t) <= AROUND);
    const said = joinWords(near.map(({ w }) => w)).slice(0, MOST_LETTERS);
    try {
      const texts = [keyword, `a video of ${keyword}`, ...(said ? [said] : [])];
      return await bestMatch(clipModel(this.tools), candidates, texts);
    } catch (error) {
      this.tools.signal.throwIfAborted();
      // It would be looked for in vain at each moment.
      console.warn('[b-roll] pictures are chosen without the model', error);
      this.isMatching = false;
      return first;
    }
  }
}

/** Which result a clip is. Those of somebody who has undone it and tries again are still in the project. */
const origins = new WeakMap<MediaRecord, StockItem['id']>();

/** Adds B-roll to a video, and answers how many clips it got. Takes no undo step. */
export async function vAutoBroll(
  words: readonly TimedWord[],
  { max, p0 = 0, p1 = 1, onFailure = () => {} }: BrollOptions,
  { report, signal }: MakeTools,
  project: VideoDocument = VX,
): Promise<number> {
  const duration = vDuration(project);
  const limit = max ?? clamp(Math.round(duration / SECONDS_EACH), 1, MOST);
  const lane = brollLane(project);
  let added = 0;
  const tell = (text: string) => report(p0 + (p1 * added) / limit, text);
  const finder = new BrollFinder(
    words,
    isPortrait(project.aspect) ? 'portrait' : 'landscape',
    { signal, report: (_, text) => tell(text) },
    onFailure,
    new Set(project.ovl.flatMap((clip) => origins.get(mediaOf(clip, project)!) ?? [])),
  );
  const add = async (pick: BrollPick) => {
    if (!isFree(pick.t, lane, project)) return;
    const item = await finder.find(pick);
    if (!item) return;
    try {
      const known = [...project.media.values()].find((media) => origins.get(media) === item.id);
      const media = known ?? (await importMade(await fetchStock(item, undefined, signal), signal));
      media.name = `B-roll · ${pick.k}`;
      project.media.set(media.id, media);
      project.ovl.push(brollClip(media, pick.t, lane, duration));
      origins.set(media, item.id);
      if (item.credit) project.credits = [...new Set([...(project.credits ?? []), item.credit])];
      added++;
    } catch (error) {
      signal.throwIfAborted();
      // The other moments may have better luck.
      onFailure(error);
    }
  };
  try {
    for (const pick of brollPicks(words, duration, limit)) {
      if (added >= limit) break;
      signal.throwIfAborted();
      tell(`Finding a clip for “${pick.k}”…`);
      await add(pick);
    }
  } finally {
    endMatching();
  }
  return added;
}
