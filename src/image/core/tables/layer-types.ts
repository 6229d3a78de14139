/** What each type of layer can do. Nothing else in the editor asks which type a layer has. */
import type * as v from 'valibot';
import { type Row, table } from '../../../shell';
import type { BitmapId, DesignLayer, Drawable, GradientFill, LayerId, LayerOf, LayerTypeId } from '../types';

/** What a layer that moves by itself shows at a moment. */
export interface LayerFrame {
  readonly img: CanvasImageSource;
  /** Size in pixels. */
  readonly w: number;
  readonly h: number;
}

/** A layer as it will stand on the target, in device pixels, turned and flipped. Nobody draws into it any more. */
export interface LayerPicture {
  readonly cv: HTMLCanvasElement;
  /** Where its corner lies on the target. */
  readonly x: number;
  readonly y: number;
}

/** For what a layer is drawn. */
export interface Drawing {
  /** Device pixels to a page pixel. */
  readonly scale: number;
  /** Bitmaps at full size, for files; else they may be as small as the screen shows them. */
  readonly full: boolean;
  /** Hidden layers too. */
  readonly force?: boolean;
  /** The text that is being typed in the view's own box, which only the view leaves out. */
  readonly typing?: string | null;
  /** What takes long may come with a later frame: only the view, which is drawn again then. */
  readonly soon?: boolean;
  /** Seconds since the page began, while the design plays. */
  readonly time?: number;
  /** What layers show then that move by themselves. Those without one stand still. */
  readonly frames?: ReadonlyMap<LayerId, LayerFrame>;
  /** The part of a text's letters that has been typed. */
  readonly typed?: number;
  /** The part of the target, in its pixels, outside of which all is cut off. */
  readonly within?: Required<DOMRectInit>;
}

export const ALL_HANDLES = ['nw', 'ne', 'se', 'sw', 'n', 'e', 's', 'w', 'rot'] as const;
export type HandleKey = (typeof ALL_HANDLES)[number];

/** A field, or one inside another: "stroke.w". */
export type FieldPath = string;

export interface SvgTools {
  /** The value of "fill" or "stroke" for what fills the box. */
  paint(fill: GradientFill | null | undefined): string;
  /** Marks what throws the layer's shadow; all of it, unless this is called. */
  cast(markup: string): string;
}

export interface LayerType<T extends LayerTypeId = LayerTypeId> extends Row {
  readonly id: T;
  /** What a new one is called; empty for those that get their name from what they show. */
  readonly name: string;
  /** Stands before the name in the list of layers. */
  readonly sign: string;
  /** The fields of its own, for designs that come from outside. */
  readonly fields: v.ObjectEntries;
  /**
   * Draws it into its box, which lies around the origin, in page pixels. Turn, flips and shadow are set; opacity and
   * blend come later, once.
   */
  paint(context: CanvasRenderingContext2D, layer: LayerOf<T>, drawing: Drawing): void;
  /** How far it is drawn beyond its box, in page pixels, beside its shadow. */
  overhang?(layer: LayerOf<T>): number;
  /** It is drawn in one stroke, which can be given opacity and blend at once. */
  single?(layer: LayerOf<T>): boolean;
  /** Takes the place of `paint` for what changes the page below it: the picture it makes of what is drawn so far. */
  above?(
    below: CanvasRenderingContext2D,
    layer: LayerOf<T>,
    page: Pick<Drawable, 'w' | 'h'>,
    drawing: Drawing,
  ): LayerPicture | null;
  /** Whether what it makes of a place depends on the colours in that very place alone. */
  local?(layer: LayerOf<T>): boolean;
  /** Works out ahead, away from the page, what it will be drawn with at full size. */
  prepare?(layer: LayerOf<T>): Promise<unknown>;
  /** Completes when all that it is drawn with is there, or can't be had: its font, its picture. */
  ready?(layer: LayerOf<T>): Promise<unknown>;
  /** Bitmaps that it names, beside its mask. */
  bitmaps?(layer: LayerOf<T>): readonly (BitmapId | null | undefined)[];
  /** Files among the bitmaps that it keeps, but isn't drawn with. */
  files?(layer: LayerOf<T>): readonly (BitmapId | null | undefined)[];
  /** The bitmap that painting tools work on. */
  pixels?(layer: LayerOf<T>): BitmapId;
  /** Lengths and colours among its own fields. */
  readonly lengths?: readonly FieldPath[];
  readonly colours?: readonly FieldPath[];
  /** Gives it the height that its content needs, after it or its width has changed. */
  layOut?(layer: LayerOf<T>): void;
  /** Makes the page that is edited ready for a copy from another one, as part of the same step. */
  beforePaste?(layer: LayerOf<T>): void;
  /** What two quick presses on it do. */
  doublePress?(layer: LayerOf<T>): void;
  /** All when absent. */
  handles?(layer: LayerOf<T>): readonly HandleKey[];
  /** Corners change its shape, and keep it only with Shift. Photos and texts do it the other way round. */
  readonly free?: boolean;
  /** Whether it is there to be picked up at a point of the page. In all of its box when absent. */
  isAt?(layer: LayerOf<T>, x: number, y: number): boolean;
  /** For what is no thing on the page: it can't be picked up there. */
  readonly untouchable?: boolean;
  /** Its form in an SVG file, in its box around the origin; without one it is put there as a picture. */
  svg?(layer: LayerOf<T>, tools: SvgTools): string | null;
}

export const layerTypes = table<LayerType>('layerTypes');

/** None for a type that nobody has built: such a layer stays in the file and draws nothing. */
export function typeOf(layer: DesignLayer): LayerType | undefined {
  return layerTypes.find(layer.type);
}
