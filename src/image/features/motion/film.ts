/**
 * A design as a film: pages one after the other, each with its time. What else moves or sounds in it, clips and music
 * say, joins by the rows and the operation of this file.
 */
import { operation, type Row, table } from '../../../shell';
import {
  type DesignDocument,
  type DesignLayer,
  type Drawable,
  IM,
  type LayerFrame,
  type LayerId,
  type LayerTypeId,
  pagesOf,
} from '../../core';
import type { PageTransition } from './kinds';
import { hasEntrance, hasLoop, imPageDur } from './timing';

export interface FilmPage extends Drawable {
  /** Seconds from the film's beginning, and how long it shows. */
  readonly begin: number;
  readonly dur: number;
  /** The way from the page before to this one. */
  readonly trans: PageTransition;
}

export interface Film {
  readonly doc: DesignDocument;
  readonly pages: readonly FilmPage[];
  readonly seconds: number;
}

export function filmOf(doc: DesignDocument): Film {
  let seconds = 0;
  const pages = pagesOf(doc).map((page, i): FilmPage => {
    const { dur: wished, trans = 'fade' } = doc.pages?.[i] ?? {};
    const begin = seconds;
    const dur = imPageDur({ dur: wished, layers: page.layers });
    seconds += dur;
    return { ...page, begin, dur, trans: i === 0 ? 'cut' : (trans as PageTransition) };
  });
  return { doc, pages, seconds };
}

/** A reason why a design is worth playing. */
export interface MotionSign extends Row {
  moves(layers: readonly DesignLayer[], doc: DesignDocument | null): boolean;
  /** Whether it may be heard, too. */
  sounds?(layers: readonly DesignLayer[], doc: DesignDocument): boolean;
}

export const motionSigns = table<MotionSign>('motionSigns');

/** Whether a page with these layers moves or sounds. */
export function hasMotion(layers: readonly DesignLayer[], doc: DesignDocument | null = IM.doc): boolean {
  return motionSigns.rows().some((sign) => sign.moves(layers, doc));
}

export const ANIMATION_SIGN: MotionSign = {
  id: 'animation',
  moves: (layers) => layers.some((layer) => hasEntrance(layer) || hasLoop(layer)),
};

/** The exact pictures of one layer, for a file. */
export interface LayerFrames {
  /**
   * The one for that moment, in seconds from the page's beginning; asked for in the order of time. It is good until the
   * next call or `close`.
   */
  at(seconds: number): Promise<LayerFrame | null>;
  close(): void;
}

/** A type of layer that looks different at each moment by itself. Its painter draws what stands in `drawing.frames`. */
export interface MovingType extends Row {
  readonly id: LayerTypeId;
  open(layer: DesignLayer): Promise<LayerFrames | null>;
}

export const movingTypes = table<MovingType>('movingTypes');

/** Plays beside the pictures while the player is open. */
export interface Accompaniment {
  /** What moving layers show right now. */
  readonly frames?: ReadonlyMap<LayerId, LayerFrame>;
  /** That page begins, also for another time. */
  page?(index: number): void;
  close(): void;
}

export interface Accompanist extends Row {
  /** Called within the press that opens the player. */
  open(film: Film, first: number): Accompaniment;
}

export const accompanists = table<Accompanist>('accompanists');

export type Stereo = readonly [left: Float32Array, right: Float32Array];

/**
 * The sound of a whole film at 48,000 Hz, in stretches of any length that follow each other; none for a silent one. The
 * exporter takes each when its pictures are due. `lost` hears of what should sound and can't.
 */
export const openFilmSound = operation(
  'openFilmSound',
  async (_film: Film, _signal: AbortSignal, _lost: () => void): Promise<AsyncIterable<Stereo> | null> => null,
);
