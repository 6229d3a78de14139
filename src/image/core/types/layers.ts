/**
 * The layers of a design. A layer is plain data: it is saved, undone and sent to others as it stands here. Lengths
 * are page pixels, angles degrees clockwise. What each type can do stands in the table `layerTypes`.
 */
import type { PhotoAdjust } from './adjust';
import type { GradientFill, Shadow, Stroke } from './fill';

/** An id of `IMB`. */
export type BitmapId = string;
export type LayerId = string;

/** Fractions of a bitmap or box. */
export interface Fractions {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Outlines that a picture can be cut to, beside the rounded rectangle. */
export type ClipShape = 'ellipse' | 'arch' | 'blob';

export interface StyleOptions {
  on: boolean;
  c: string;
  /** Blur, offset and width, as far as the style has them. */
  b?: number;
  x?: number;
  y?: number;
  w?: number;
}
export type StyleKey = 'shadow' | 'glow' | 'stroke' | 'inner';

export interface LayerWarp {
  mode: string;
  /** -1 to 1. */
  amt?: number;
  /** For free corners: top left, top right, bottom right, bottom left, as fractions of the box. */
  c?: [u: number, v: number][];
}

export interface LayerAnimation {
  in?: string;
  dur?: number;
  /** Seconds from the page's start; none staggers the layers by itself. */
  delay?: number | null;
  loop?: string;
}

interface Layer {
  id: LayerId;
  name: string;
  /** The box before it is turned; turns and flips go about its middle. */
  x: number;
  y: number;
  w: number;
  h: number;
  rot?: number;
  /** 0 to 1; 1 when absent. */
  opacity?: number;
  blend?: GlobalCompositeOperation;
  hidden?: boolean;
  /** Drawn, but can't be picked up. */
  locked?: boolean;
  flipX?: boolean;
  flipY?: boolean;
  shadow?: Shadow | null;
  /** What of the layer shows: opaque places of this bitmap. */
  mask?: BitmapId | null;
  /** The mask before its edge was refined, and how that was done. */
  maskRaw?: BitmapId | null;
  refine?: Record<string, number>;
  /** Layers with the same id select, move and scale together. */
  group?: string | null;
  fx?: Partial<Record<StyleKey, StyleOptions>>;
  warp?: LayerWarp | null;
  anim?: LayerAnimation;
}

/** A picture, or a drawing. */
export interface PixelLayer extends Layer {
  type: 'image' | 'raster';
  src: BitmapId;
  /** The part of the bitmap that fills the box; all of it when absent. */
  crop?: Fractions | null;
  adj?: PhotoAdjust;
  /** Percent of half the shorter side. */
  radius?: number;
  border?: Stroke | null;
  clip?: ClipShape | null;
  /** Of the outline "blob", as shapes of that kind have it. */
  seed?: number;
  /** A kept file that the picture was made from, and the design in which its contents are edited since. */
  smart?: { id: BitmapId; name?: string; pid?: string } | null;
}

export interface TextLayer extends Layer {
  type: 'text';
  text: string;
  font?: string;
  weight?: number;
  size: number;
  color?: GradientFill;
  align?: 'left' | 'center' | 'right';
  /** Line height as a factor of the size; 1.2 when absent. */
  lh?: number;
  /** Letter spacing. */
  ls?: number;
  upper?: boolean;
  italic?: boolean;
  pad?: number;
  /** The colour of the label behind the text. */
  bgc?: string | null;
  stroke?: Stroke | null;
  /** -100 to 100; above 0 the line bends upwards. */
  curve?: number;
  /** Words of a template: long ones get smaller to keep their place, until somebody chooses a size. */
  fits?: boolean;
}

export interface ShapeLayer extends Layer {
  type: 'shape';
  /** An id of `shapeKinds`. */
  kind: string;
  fill?: GradientFill | null;
  stroke?: Stroke | null;
  radius?: number;
  dash?: boolean;
  /** Points of a star, sides of a polygon. */
  sides?: number;
  /** How far in a star's inner points lie, in percent. */
  inner?: number;
  seed?: number;
  amp?: number;
  waves?: number;
  phase?: number;
  cols?: number;
  dot?: number;
}

/** An empty place for a photo. */
export interface FrameLayer extends Layer {
  type: 'frame';
  clip?: ClipShape | null;
  seed?: number;
  radius?: number;
}

export interface IconLayer extends Layer {
  type: 'icon';
  icon: string;
  color?: GradientFill;
  /** Line width in a space of 24 units. */
  sw?: number;
  fillIcon?: boolean;
}

export interface QrLayer extends Layer {
  type: 'qr';
  text: string;
  color?: string;
  bg?: string;
}

/** Changes the colours of all that lies below it. */
export interface AdjustLayer extends Layer {
  type: 'adjust';
  adj?: PhotoAdjust;
}

export interface ChartLayer extends Layer {
  type: 'chart';
  kind: string;
  csv: string;
  pal?: number;
  fg?: string;
  muted?: string;
  font?: string;
  title?: string;
  unit?: string;
  center?: string;
  legend?: boolean;
  grid?: boolean;
  values?: boolean;
}

export interface TableLayer extends Layer {
  type: 'table';
  csv: string;
  header?: boolean;
  stripe?: boolean;
  lines?: boolean;
  align?: 'left' | 'center' | 'right';
  fg?: string;
  hdr?: string;
  bgc?: string | null;
  line?: string;
  size?: number;
  font?: string;
}

/** An anchor with the handles of the curves into and out of it, as fractions of the box. */
export interface PathPoint {
  u: number;
  v: number;
  iu: number;
  iv: number;
  ou: number;
  ov: number;
}

export interface PathLayer extends Layer {
  type: 'path';
  pts: PathPoint[];
  closed?: boolean;
  fill?: GradientFill | null;
  stroke?: Stroke | null;
  dash?: boolean;
}

export interface GraphicLayer extends Layer {
  type: 'svg';
  svg: string;
  /** Takes the place of every "currentColor". */
  color?: string | null;
}

export interface VideoLayer extends Layer {
  type: 'video';
  /** The entry holds the first frame, and the film as its file. */
  src: BitmapId;
  crop?: Fractions | null;
  clip?: ClipShape | null;
  seed?: number;
  radius?: number;
  vol?: number;
  /** Where in the film the page begins, in seconds. */
  start?: number;
  /** What has to be written under a work with it, a line each. */
  credit?: string;
}

export type DesignLayer =
  | PixelLayer
  | TextLayer
  | ShapeLayer
  | FrameLayer
  | IconLayer
  | QrLayer
  | AdjustLayer
  | ChartLayer
  | TableLayer
  | PathLayer
  | GraphicLayer
  | VideoLayer;

export type LayerTypeId = DesignLayer['type'];
type LayersByType = { [L in DesignLayer as L['type']]: L };
export type LayerOf<T extends LayerTypeId> = LayersByType[T];

/** A layer as it is handed in: what is missing gets its default. */
export type NewLayer<T extends LayerTypeId = LayerTypeId> = T extends LayerTypeId
  ? Omit<LayerOf<T>, 'id' | 'name' | 'type'> & { type: T; id?: LayerId; name?: string }
  : never;
