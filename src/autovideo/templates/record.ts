/** A video template: timed spots for somebody's clips, with titles, captions and music. */
import type { Aspect, ClipEffects, ClipGrade, ClipTransition, TextItem, TimelineClip } from '../../video/core';

/** One place on the main track. */
export interface TemplateSlot {
  /** Seconds on the timeline until the next slot begins. */
  dur: number;
  fit?: TimelineClip['fit'];
  speed?: number;
  fx?: Partial<ClipGrade>;
  efx?: Partial<ClipEffects>;
  tr?: ClipTransition;
}

/** A sound effect of the library at its time. */
export interface SoundCue {
  k: string;
  /** Seconds from the start. */
  t: number;
  /** 0.75 when missing. */
  vol?: number;
}

/** `start` and `dur` in seconds of the video, and whatever else a text may have; never its id or lane. */
export type TemplateText = Partial<Omit<TextItem, 'id' | 'lane' | 'words' | 'kf'>> & {
  text: string;
  start: number;
  dur: number;
};

/** How a template's card shows its first words. */
export interface TemplatePreview {
  font: string;
  weight: number;
  style: TextItem['style'];
  color: string;
  boxColor?: string;
  upper?: boolean;
  title: string;
}

export type TemplateAspect = '16:9' | '9:16' | '1:1';

export interface VideoTemplate {
  /** Only in templates made from a project. Their slots lie as the clips did, each pulled forward by its transition. */
  v?: 1;
  id: string;
  name: string;
  aspect?: Aspect;
  bg?: string;
  slots: TemplateSlot[];
  texts: TemplateText[];
  /** Captions of what the clips say, word by word or in lines. */
  caps?: 'words' | 'lines' | null;
  capStyle?: Partial<TextItem> | null;
  /** A key of the library's music. */
  music?: string | null;
  musicVol?: number;

  // What the catalogue shows.
  cat?: string;
  /** Words by which to find clips for it. */
  q?: string;
  style?: string;
  prev?: TemplatePreview;

  // Of shorts, which the shorts maker fills.
  /** Key of the short's format. */
  vv?: string;
  look?: string;
  /** Lines over its card. */
  prevList?: readonly string[];
  sfx?: SoundCue[];
  /** Never stored or sent. */
  voice?: File;
}
