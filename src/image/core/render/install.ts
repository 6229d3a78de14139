/** The layers that every design is made of. */
import * as v from 'valibot';
import { svgShape, svgText } from '../files/svg/layers';
import { imOpenProject, imStartDoc } from '../operations';
import { forgetAdjusted, prepareAdjusted } from '../photo/adjusted';
import { layerEffects, shapeKinds } from '../tables/drawing';
import { ALL_HANDLES, type HandleKey, type LayerType, layerTypes } from '../tables/layer-types';
import {
  alignment,
  bitmapId,
  clipShape,
  colour,
  fontName,
  fontWeight,
  fractions,
  gradientFill,
  letterSize,
  letterStroke,
  photoAdjust,
  plainId,
  someNumber,
  someRoom,
  stroke,
  words,
} from '../tables/schemas';
import { textReady } from '../text/fonts';
import { imLayoutText, textOverhang } from '../text/lines';
import { paintText } from '../text/paint-text';
import { adjustBelow } from './adjust-layer';
import { hasColourAt } from './colour-at';
import { forgetLayerPictures } from './layer-picture';
import { maskEffect } from './mask-effect';
import { SHAPE_KINDS } from './outlines';
import { paintPicture } from './paint-picture';
import { paintShape } from './paint-shape';
import { stylesEffect } from './styles';

const maybe = v.nullish;

/**
 * What photos and drawings have in common. `installPainters` spreads it into both and adds the id,
 * name and sign of each.
 */
const PIXELS: Omit<LayerType<'image' | 'raster'>, 'id' | 'name' | 'sign'> = {
  fields: {
    src: bitmapId,
    crop: maybe(fractions),
    adj: v.optional(photoAdjust),
    radius: maybe(someNumber),
    border: maybe(stroke),
    clip: maybe(clipShape),
    seed: maybe(someNumber),
    smart: maybe(v.object({ id: bitmapId, name: v.optional(v.string()), pid: v.optional(plainId) })),
  },
  paint: paintPicture,
  // `imExportCanvas` waits for this just before it draws the layer.
  prepare: ({ src, adj }) => prepareAdjusted(src, adj),
  // Tells `imDrawLayer` that the layer is one stroke, which can be painted straight onto the page
  // even when see-through. With a border or shadow, the parts would show through each other, so
  // they are put together first. A border of width 0 counts as none.
  single: ({ border, shadow }) => !border?.w && !shadow,
  bitmaps: ({ src }) => [src],
  files: ({ smart }) => [smart?.id],
  pixels: ({ src }) => src,
  lengths: ['border.w'],
  colours: ['border.c'],
};

/**
 * There is no `n` or `s`, as the height of text comes from its lines: the sides change the width,
 * and the corners scale the letters.
 */
const TEXT_HANDLES: readonly HandleKey[] = ['nw', 'ne', 'se', 'sw', 'e', 'w', 'rot'];

const LINE_HANDLES: readonly HandleKey[] = ['e', 'w', 'rot'];

const text: LayerType<'text'> = {
  id: 'text',
  name: 'Text',
  sign: 'T',
  fields: {
    text: words,
    size: letterSize,
    font: maybe(fontName),
    weight: v.optional(fontWeight),
    color: maybe(gradientFill),
    align: maybe(alignment),
    lh: maybe(someRoom),
    ls: maybe(someNumber),
    upper: maybe(v.boolean()),
    italic: maybe(v.boolean()),
    pad: maybe(someRoom),
    bgc: maybe(colour),
    stroke: maybe(letterStroke),
    curve: maybe(someNumber),
    fits: maybe(v.boolean()),
  },
  paint: paintText,
  svg: svgText,
  overhang: textOverhang,
  // The background, the outline and the shadow each add a stroke that overlaps the letters.
  single: ({ stroke, shadow, bgc }) => !stroke?.w && !shadow && !bgc,
  ready: textReady,
  layOut: imLayoutText,
  lengths: ['size', 'ls', 'pad', 'stroke.w'],
  colours: ['color', 'bgc', 'stroke.c'],
  handles: () => TEXT_HANDLES,
};

const shape: LayerType<'shape'> = {
  id: 'shape',
  name: 'Shape',
  sign: '◆',
  fields: {
    kind: v.string(),
    fill: maybe(gradientFill),
    stroke: maybe(stroke),
    radius: maybe(someNumber),
    dash: maybe(v.boolean()),
    sides: maybe(someNumber),
    inner: maybe(someNumber),
    seed: maybe(someNumber),
    amp: maybe(someNumber),
    waves: maybe(someNumber),
    phase: maybe(someNumber),
    cols: maybe(someNumber),
    dot: maybe(someNumber),
  },
  paint: paintShape,
  svg: svgShape,
  // The 6 stands in only when there is no stroke or it has no width set; a width of 0 stays 0.
  overhang: ({ stroke }) => stroke?.w ?? 6,
  // Fill or stroke alone is one stroke. Both together overlap along the outline, where a
  // see-through shape would show the fill beneath the stroke.
  single: ({ fill, stroke, shadow }) => !shadow && !(fill && stroke?.w),
  lengths: ['stroke.w'],
  colours: ['fill', 'stroke.c'],
  // Looked up at each call, so kinds that are added later count as well. A kind that isn't found
  // gets all handles.
  handles: ({ kind }) => (shapeKinds.find(kind)?.line ? LINE_HANDLES : ALL_HANDLES),
  free: true,
};

const adjust: LayerType<'adjust'> = {
  id: 'adjust',
  name: 'Adjustment',
  sign: '◐',
  fields: { adj: v.optional(photoAdjust) },
  // Empty because `imDrawLayer` turns to `above` for this type and doesn't get to `paint`.
  paint() {},
  above: adjustBelow,
  // Blurring and sharpening take in neighbouring pixels; without them, each pixel depends on
  // itself alone.
  local: ({ adj }) => !adj?.blur && !adj?.sharp,
  handles: () => [],
  untouchable: true,
};

/**
 * Empties both stores only when the operation says that another design is open, and hands the
 * answer on, so callers of the operation still get it.
 */
function forgetIf(isOther: boolean): boolean {
  if (isOther) {
    forgetAdjusted();
    forgetLayerPictures();
  }
  return isOther;
}

/**
 * Has to run before anything is drawn: `imDrawLayer` passes over a layer whose type isn't
 * registered.
 */
export function installPainters(): void {
  shapeKinds.add(...SHAPE_KINDS);
  layerTypes.add(
    { ...PIXELS, id: 'image', name: 'Photo', sign: '▣' },
    { ...PIXELS, id: 'raster', name: 'Drawing', sign: '✎', isAt: hasColourAt },
    text,
    shape,
    adjust,
  );
  layerEffects.add(maskEffect, stylesEffect);
  // Another design has other pictures.
  imStartDoc.extend(
    'forget pictures',
    (next) =>
      async (...design) =>
        forgetIf(await next(...design)),
  );
  // The stores are emptied only after opening has finished. If it fails with an error, they stay
  // as they are, for the design that is still open.
  imOpenProject.extend('forget pictures', (next) => async (id) => forgetIf(await next(id)));
}
