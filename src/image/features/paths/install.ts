/** Paths that are drawn with the pen. */
import * as v from 'valibot';
import { publish } from '../../../shell';
import {
  designKeys,
  designTools,
  gradientFill,
  type LayerType,
  layerTypes,
  overlays,
  paintOutline,
  rightSections,
  someNumber,
  stroke,
  svgOutline,
} from '../../core';
import { pathEdit } from './edit-path';
import { imPathFromDoc, isClosed, pathToSvgData, pointsBeyond, tracePath } from './geometry';
import { PATH_FIELDS } from './panel';
import { imPenFinish, PEN_KEYS, PEN_OVERLAY, penTool } from './pen';
import { editPoints, installPointEdit } from './point-edit';

/**
 * Lets a field be null or left out, so a path needs nothing but its points.
 */
const maybe = v.nullish;
const point = v.object({
  ...{ u: someNumber, v: someNumber },
  ...{ iu: someNumber, iv: someNumber },
  ...{ ou: someNumber, ov: someNumber },
});

const path: LayerType<'path'> = {
  id: 'path',
  name: 'Path',
  sign: '✑',
  fields: {
    pts: v.array(point),
    closed: maybe(v.boolean()),
    fill: maybe(gradientFill),
    stroke: maybe(stroke),
    dash: maybe(v.boolean()),
  },
  paint(context, layer) {
    // Only what is closed has an inside.
    const inked = isClosed(layer) ? layer : { ...layer, fill: null };
    paintOutline(context, inked, () => tracePath(context, layer));
  },
  svg(layer, tools) {
    // The same rule as in paint, so that an open path has no fill in the SVG either. The fill is
    // cleared on a copy and stays in the layer for when it is closed again.
    const inked = isClosed(layer) ? layer : { ...layer, fill: null };
    return svgOutline(`<path d="${pathToSvgData(layer)}"`, inked, tools);
  },
  // The second part counts only while points are dragged out of the box: a point at u = 1.2 in a
  // box 100 wide adds 20. Fitting the box after the drag brings it back to about 0.
  overhang: (layer) => (layer.stroke?.w ?? 0) + pointsBeyond(layer),
  single: ({ fill, stroke, shadow }) => !shadow && !(fill && stroke?.w),
  lengths: ['stroke.w'],
  colours: ['fill', 'stroke.c'],
  doublePress: ({ id }) => editPoints(pathEdit, id),
};

export function installPaths(): void {
  layerTypes.add(path);
  designTools.add(penTool);
  designKeys.add(...PEN_KEYS);
  overlays.add(PEN_OVERLAY);
  // Adds the press handling, the overlay and the Escape and Enter key for editing points.
  installPointEdit(pathEdit);
  rightSections.add(PATH_FIELDS);
  publish('__velmoranImage', { imPenFinish, imPathFromDoc });
}
