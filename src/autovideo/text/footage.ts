/** Finds a picture for every scene: free clips and photos, or one that an AI paints. */
import {
  hasNone,
  isExplained,
  type Orient,
  type StockItem,
  stockFailureText,
  stockSearch,
} from '../../library';
import { Failure, imAiImage, isCancel, orCancelled, withoutAiNotice } from '../../shell';
import { aspectParts } from '../../video/core';
import { isRefused } from '../refusals';
import { fetchStock } from '../stock-file';
import { isTall, type TextToVideoRequest } from './request';
import type { TimedScene } from './timing';
import type { Report } from './voice';

export interface SceneFile {
  file: File;
  isAi: boolean;
}

type Wishes = Pick<TextToVideoRequest, 'aspect' | 'pics'>;

function orientationFor(request: Wishes): Orient {
  if (request.aspect === '1:1') return '';
  return isTall(request) ? 'portrait' : 'landscape';
}

/**
 * Every way to search for a scene, the most exact first. A picture of another shape is cut to fit. The public catalogue
 * isn't asked for several words that nobody has chosen: it hardly ever has them all.
 */
export function searchesFor(
  { show, spare }: Pick<TimedScene, 'show' | 'spare'>,
  orientation: Orient,
  isSparing = false,
): (readonly [words: string, orientation: Orient])[] {
  const words = show.split(/\s+/);
  const [first = ''] = words;
  const exact = isSparing && spare ? [first] : [...new Set([show, words.slice(0, 2).join(' '), first])];
  return [
    ...exact.map((query) => [query, orientation] as const),
    ...(orientation && !isSparing ? [[first, ''] as const] : []),
    // Nobody has chosen these words for what they show.
    ...(spare ? [...words.slice(1), spare].map((query) => [query, orientation] as const) : []),
  ];
}

/** Clips this long can be slowed down to fill what is missing. */
const LONG_ENOUGH = 6;

/** A clip that nothing else shows yet, long enough to be played as it is if there is one. */
export function bestClip(
  found: readonly StockItem[],
  used: ReadonlySet<string>,
  needed: number,
): StockItem | undefined {
  const fitting = found.filter(({ id, dur }) => !used.has(id) && dur >= Math.min(needed, LONG_ENOUGH));
  return fitting.find(({ dur }) => dur >= needed) ?? fitting[0];
}

/** Looks for one video's pictures, none of them twice. */
class Footage {
  private readonly used = new Set<string>();
  /** The AI has refused, and would do so for every scene. */
  private isPainting = true;
  /** Why nothing can be searched, where that is known. */
  reason = '';

  constructor(
    private readonly request: Wishes,
    private readonly signal: AbortSignal,
  ) {}

  /** Something to see in a scene; `null` when there is nothing at all. */
  async sceneMedia(scene: TimedScene): Promise<SceneFile | null> {
    const { pics } = this.request;
    const paintsFirst = pics === 'ai' || (pics === 'mix' && scene.i % 3 === 2);
    return (
      (paintsFirst ? await this.paint(scene) : null) ??
      (pics === 'photo' ? null : await this.find('video', scene)) ??
      (await this.find('photo', scene)) ??
      (paintsFirst ? null : await this.paint(scene))
    );
  }

  private async find(kind: 'video' | 'photo', scene: TimedScene): Promise<SceneFile | null> {
    const isSparing = kind === 'photo' && (hasNone('video') || hasNone('photo'));
    for (const [words, orientation] of searchesFor(scene, orientationFor(this.request), isSparing)) {
      this.signal.throwIfAborted();
      try {
        const found = await orCancelled(stockSearch('pixabay', kind, words, 1, orientation), this.signal);
        const item =
          kind === 'video'
            ? bestClip(found, this.used, scene.sd + 0.8)
            : found.find(({ id }) => !this.used.has(id));
        if (!item) continue;
        this.used.add(item.id);
        return { file: await fetchStock(item, undefined, this.signal), isAi: false };
      } catch (error) {
        this.signal.throwIfAborted();
        if (isExplained(error)) this.reason = stockFailureText(error);
      }
    }
    return null;
  }

  private async paint({ picture, show }: TimedScene): Promise<SceneFile | null> {
    if (!this.isPainting) return null;
    const { aspect } = this.request;
    const [width, height] = aspectParts(aspect);
    const look = 'cinematic photo, high detail';
    const style = aspect === '9:16' ? `vertical composition, ${look}` : look;
    try {
      const image = await withoutAiNotice(() => imAiImage(picture || show, style, width / height, this.signal));
      const type = image.type || 'image/jpeg';
      return { file: new File([image], `AI · ${show.slice(0, 30)}.jpg`, { type }), isAi: true };
    } catch (error) {
      this.signal.throwIfAborted();
      if (isRefused(error) || isCancel(error)) this.isPainting = false;
      return null;
    }
  }
}

/** Nobody looks at one picture for longer. */
const LONGEST_SHOT = { '9:16': 5.5, others: 7 };
const WORKERS = 3;

/**
 * What each scene shows, by its place: one file, two when it is long, none when nothing was found. Fails with "pics" when
 * there is nothing for any of them.
 */
export async function findFootage(
  scenes: readonly TimedScene[],
  request: Wishes,
  report: Report,
  signal: AbortSignal,
): Promise<SceneFile[][]> {
  const footage = new Footage(request, signal);
  const longest = request.aspect === '9:16' ? LONGEST_SHOT['9:16'] : LONGEST_SHOT.others;
  const found: SceneFile[][] = scenes.map(() => []);
  const waiting = [...scenes];
  let done = 0;
  const work = async () => {
    for (let scene = waiting.shift(); scene; scene = waiting.shift()) {
      signal.throwIfAborted();
      const first = await footage.sceneMedia(scene);
      const files = first ? [first] : [];
      if (first && scene.sd > longest && request.pics !== 'ai') {
        const show = scene.show.split(/\s+/).slice(0, 2).join(' ');
        const second = await footage.sceneMedia({ ...scene, show, i: scene.i + 1 });
        if (second) files.push(second);
      }
      found[scene.i] = files;
      done++;
      report(done / scenes.length, `Finding footage (${done} of ${scenes.length}): ${scene.show}`);
    }
  };
  await Promise.all(Array.from({ length: WORKERS }, work));
  if (found.every((files) => files.length === 0)) {
    throw new Failure('pics', footage.reason ? { cause: footage.reason } : {});
  }
  return found;
}
