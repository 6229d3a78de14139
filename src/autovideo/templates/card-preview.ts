/** The pictures on the cards of templates: found when a card first shows, and played while somebody looks at it. */
import { BUSY, type StockItem } from '../../library';
import { failureCode, oneByOne, query, wantsLessMotion } from '../../shell';
import { loadLookFont } from '../text-look';
import { findStockVideo } from './find-stock';
import type { VideoTemplate } from './record';

/** So many of what is found are used, so that cards with the same words differ. */
const BEST = 4;
const MOST_FAILURES = 3;
/** After so long, cards may search again in a catalogue that had no searches left for them. */
const AGAIN_MS = 15_000;
/** Where only photos were found, they follow each other as fast as the template's clips, within reason. */
const QUICKEST_MS = 500;
const SLOWEST_MS = 2000;

export class CardPreviews {
  readonly #templates = new WeakMap<Element, VideoTemplate>();
  readonly #found = new WeakMap<Element, StockItem[]>();
  /** A hundred searches at once would be too many for any site. */
  readonly #lanes = Array.from({ length: 3 }, oneByOne);
  readonly #inView = new Set<Element>();
  readonly #waiting = new Set<Element>();
  /** In a row. After some, the other cards do without: they would all fail. */
  #failures = 0;
  #isClosed = false;
  #again: ReturnType<typeof setTimeout> | undefined;
  #watching: IntersectionObserver | undefined;
  #stop: (() => void) | undefined;
  #playing: Element | undefined;

  /** For each card's picture, whenever the cards are drawn. */
  readonly watch = (picture: Element, template: VideoTemplate): void => {
    if (this.#templates.get(picture) === template) return;
    this.#templates.set(picture, template);
    this.#found.delete(picture);
    this.#watching ??= new IntersectionObserver((entries) => this.#show(entries), { rootMargin: '200px 0px' });
    this.#inView.delete(picture);
    // Asked anew, the observer tells about it again.
    this.#watching.unobserve(picture);
    this.#watching.observe(picture);
  };

  #show(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const template = this.#templates.get(target);
      if (isIntersecting) this.#inView.add(target);
      else this.#inView.delete(target);
      if (!isIntersecting || !template) continue;
      loadLookFont(template.prev?.font ?? template.texts[0]?.font);
      this.#look(target);
    }
  }

  #look(picture: Element): void {
    if (this.#found.has(picture) || this.#waiting.has(picture)) return;
    const lane = this.#lanes[this.#waiting.size % this.#lanes.length]!;
    this.#waiting.add(picture);
    void lane(() => this.#find(picture));
  }

  #lookAgainSoon(): void {
    this.#again ??= setTimeout(() => {
      this.#again = undefined;
      for (const picture of this.#inView) this.#look(picture);
    }, AGAIN_MS);
  }

  async #find(picture: Element): Promise<void> {
    this.#waiting.delete(picture);
    const template = this.#templates.get(picture);
    // Whoever scrolls on doesn't wait for what lies behind; it is looked for when it comes back.
    if (!template || !this.#inView.has(picture)) return;
    const words = template.q || template.name;
    if (this.#isClosed || this.#failures >= MOST_FAILURES || !picture.isConnected || !navigator.onLine) return;
    let found: StockItem[] | undefined;
    try {
      found = await findStockVideo(words, template.aspect);
      this.#failures = 0;
    } catch (error) {
      if (failureCode(error) === BUSY) this.#lookAgainSoon();
      else this.#failures++;
    }
    if (this.#templates.get(picture) !== template || !found?.length) return;
    const best = Math.min(BEST, found.length);
    const first = (words.length + template.id.length) % best;
    this.#found.set(picture, [...found.slice(first, best), ...found.slice(0, first)]);
    paint(picture, found[first]);
  }

  play(picture: Element): void {
    if (this.#playing === picture) return;
    this.pause();
    const found = this.#found.get(picture);
    const template = this.#templates.get(picture);
    const [first] = found ?? [];
    if (!first || !template) return;
    this.#playing = picture;
    this.#stop = first.preview ? playFilm(picture, first.preview) : playPhotos(picture, found!, template);
  }

  pause(picture = this.#playing): void {
    if (!picture || picture !== this.#playing) return;
    this.#stop?.();
    this.#playing = undefined;
  }

  close(): void {
    this.#isClosed = true;
    clearTimeout(this.#again);
    this.pause();
    this.#watching?.disconnect();
  }
}

function paint(picture: Element, item: StockItem | undefined): void {
  const image = query<HTMLImageElement>('img', picture);
  if (!image || !item) return;
  if (item.thumb) {
    // What can't be loaded leaves the card's colour.
    image.onload = () => {
      image.hidden = false;
    };
    image.onerror = () => {
      image.hidden = true;
    };
    image.src = item.thumb;
  } else if (item.preview) {
    // A folder of films has no pictures of them: their first one shows.
    addFilm(picture, item.preview);
  }
}

function addFilm(picture: Element, address: string): HTMLVideoElement {
  query('video', picture)?.remove();
  const film = document.createElement('video');
  Object.assign(film, { src: address, muted: true, loop: true, playsInline: true, preload: 'metadata' });
  query('img', picture)?.after(film);
  return film;
}

function playFilm(picture: Element, address: string): () => void {
  const still = query<HTMLVideoElement>('video', picture);
  const film = still ?? addFilm(picture, address);
  // It may be taken away before it has begun.
  film.play().catch(() => {});
  return () => {
    film.pause();
    if (!still) film.remove();
  };
}

function playPhotos(picture: Element, photos: readonly StockItem[], { slots }: VideoTemplate): () => void {
  if (photos.length < 2 || wantsLessMotion()) return () => {};
  let shown = 0;
  const pace = Math.min(SLOWEST_MS, Math.max(QUICKEST_MS, slots[0]!.dur * 1000));
  const timer = setInterval(() => paint(picture, photos[++shown % photos.length]), pace);
  return () => {
    clearInterval(timer);
    paint(picture, photos[0]);
  };
}
