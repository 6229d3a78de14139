/** What changes the picture of a layer, the outlines of shapes, and what is drawn over the page. */
import { type Row, table } from '../../../shell';
import type { BitmapId, DesignDocument, DesignLayer, PhotoAdjust, ShapeLayer } from '../types';
import type { Drawing, LayerPicture } from './layer-types';

/**
 * A step between a layer's painter and the page: mask 200, warp 250, styles 300. Opacity and blend come after the last
 * one. `toTarget` leads from page pixels to device pixels of the target.
 */
export interface LayerEffect extends Row {
  suits(layer: DesignLayer, drawing: Drawing): boolean;
  apply(picture: LayerPicture, layer: DesignLayer, toTarget: DOMMatrixReadOnly, drawing: Drawing): LayerPicture;
  /** How far it reaches beyond what it is given, in page pixels. The picture has that much room already. */
  reach?(layer: DesignLayer): number;
  /** Fields of the layer that no other step looks at: as long as they alone change, only this one is done anew. */
  readonly fields?: readonly string[];
}

export const layerEffects = table<LayerEffect>('layerEffects');

/** What is done to a photo's pixels after its sliders, levels and curve. */
export interface AdjustStep extends Row {
  suits(adj: PhotoAdjust): boolean;
  /** Answers a new canvas; the one it gets is kept as it is. */
  apply(picture: HTMLCanvasElement, adj: PhotoAdjust): HTMLCanvasElement;
  /** The same away from the page, for what takes long. */
  away?(picture: HTMLCanvasElement, adj: PhotoAdjust): Promise<HTMLCanvasElement>;
  /** It works on pictures no wider than this. */
  readonly most?: number;
  /** Whether a smaller picture would come out coarser: then the view works on more pixels than it shows. */
  fine?(adj: PhotoAdjust): boolean;
}

export const adjustSteps = table<AdjustStep>('adjustSteps');

export interface ShapeKind extends Row {
  readonly label: string;
  /** Adds the outline of the shape's box around the origin. */
  outline(path: CanvasPath, shape: Pick<ShapeLayer, 'w' | 'h'> & Partial<ShapeLayer>): void;
  /** Only ever a stroke. */
  readonly line?: boolean;
  /** Width and height of a new one, as factors of a third of the page; 1 and 1 when absent. */
  readonly first?: readonly [w: number, h: number];
  /** Fields that a new one of that width begins with. */
  fields?(w: number): Partial<ShapeLayer>;
}

export const shapeKinds = table<ShapeKind>('shapeKinds');

/** Drawn over the page in stage pixels, after every frame, in order. */
export interface Overlay extends Row {
  draw(context: CanvasRenderingContext2D, doc: DesignDocument): void;
}

export const overlays = table<Overlay>('overlays');

/** Bitmaps that a design needs beyond those of its layers. */
export interface DocumentBitmaps extends Row {
  ids(doc: DesignDocument): Iterable<BitmapId>;
}

export const documentBitmaps = table<DocumentBitmaps>('documentBitmaps');
