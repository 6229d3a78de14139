/** Clips and music while the player is open. The platform decodes; exact pictures are for files. */
import {
  type Close,
  hiddenVideo,
  listen,
  releaseAddress,
  releaseVideo,
  stopOtherPlayers,
} from '../../../shell';
import { type DesignLayer, IMB, type LayerFrame, type LayerId, type VideoLayer } from '../../core';
import type { Accompaniment, Accompanist, Film } from '../motion';
import { USUAL_VOLUME } from './music';

/** A file that plays again and again. */
class Loop {
  readonly video: HTMLVideoElement;
  private readonly url: string;

  constructor(file: Blob, volume: number) {
    this.url = URL.createObjectURL(file);
    this.video = hiddenVideo(this.url);
    this.video.loop = true;
    this.video.volume = Math.min(1, volume);
    this.video.muted = volume === 0;
  }

  async playFrom(seconds: number): Promise<void> {
    const { video } = this;
    const at = video.duration > 0 ? seconds % video.duration : seconds;
    if (video.currentTime !== at) video.currentTime = at;
    try {
      await video.play();
    } catch (error) {
      // Closed meanwhile, or a file that can't be played.
      if ((error as DOMException).name !== 'NotAllowedError') return;
      video.muted = true;
      await video.play().catch(() => {});
    }
  }

  close(): void {
    this.video.pause();
    releaseVideo(this.video);
    releaseAddress(this.url);
  }
}

const fileOf = (id: string | undefined) => (id ? IMB.get(id)?.blob : null);

const shownClips = ({ layers }: { readonly layers: readonly DesignLayer[] }) =>
  layers.filter((layer): layer is VideoLayer => layer.type === 'video' && !layer.hidden);

/** Each clip of the page that shows, from where that begins; those of the next one are loaded. */
class PlayingClips {
  readonly frames = new Map<LayerId, LayerFrame>();
  private readonly loops = new Map<VideoLayer, Loop>();
  private stopListening: Close[] = [];

  constructor(private readonly film: Film) {}

  load(index: number): readonly VideoLayer[] {
    const { pages } = this.film;
    const clips = shownClips(pages[index % pages.length]!);
    for (const clip of clips) {
      const file = this.loops.has(clip) ? null : fileOf(clip.src);
      if (!file) continue;
      const loop = new Loop(file, clip.vol ?? 1);
      loop.video.currentTime = clip.start ?? 0;
      this.loops.set(clip, loop);
    }
    return clips;
  }

  begin(index: number): void {
    this.letGo();
    const clips = this.load(index);
    for (const clip of clips) this.play(clip);
    const needed = new Set([...clips, ...this.load(index + 1)]);
    for (const [clip, loop] of this.loops) {
      if (needed.has(clip)) continue;
      loop.close();
      this.loops.delete(clip);
    }
  }

  private play(clip: VideoLayer): void {
    const loop = this.loops.get(clip);
    if (!loop) return;
    const { video } = loop;
    // Until it has got there, the clip's still shows the same.
    const show = () => {
      if (video.seeking || video.readyState < video.HAVE_CURRENT_DATA) return;
      this.frames.set(clip.id, { img: video, w: video.videoWidth, h: video.videoHeight });
    };
    this.stopListening.push(listen(video, 'playing', show), listen(video, 'seeked', show));
    void loop.playFrom(clip.start ?? 0);
  }

  private letGo(): void {
    for (const stop of this.stopListening) stop();
    this.stopListening = [];
    this.frames.clear();
    for (const { video } of this.loops.values()) video.pause();
  }

  close(): void {
    this.letGo();
    for (const loop of this.loops.values()) loop.close();
    this.loops.clear();
  }
}

function open(film: Film, first: number): Accompaniment {
  const clips = new PlayingClips(film);
  const { music } = film.doc;
  const file = fileOf(music?.id);
  const song = file ? new Loop(file, music?.vol ?? USUAL_VOLUME) : null;
  let before: number | null = null;
  const begin = (index: number) => {
    clips.begin(index);
    // It goes on from page to page. Whoever leafs back hears it as it is in the film.
    if (song && (before === null || index !== before + 1)) void song.playFrom(film.pages[index]!.begin);
    before = index;
  };
  if (song || film.pages.some((page) => shownClips(page).length > 0)) stopOtherPlayers('design');
  // Sound may begin only within the press.
  begin(first);
  before = null;
  return {
    frames: clips.frames,
    page: begin,
    close() {
      clips.close();
      song?.close();
    },
  };
}

export const CLIPS_AND_MUSIC: Accompanist = { id: 'clips and music', open };
