/** Icons, QR codes, photo frames and grids. */
import * as v from 'valibot';
import { type HandleKey, type LayerType, layerTypes } from '../tables/layer-types';
import { leftSections, rightSections } from '../tables/panels';
import { clipShape, colour, gradientFill, someNumber, words } from '../tables/schemas';
import { typeInProperties } from '../view/panels';
import { installFrameFilling } from './fill-frame';
import { paintFrame } from './frames';
import { iconForSvg, paintIcon } from './icons';
import { ELEMENT_FIELDS, ELEMENT_SECTIONS } from './panels';
import { paintQr, qrForSvg } from './qr';

const icon: LayerType<'icon'> = {
  id: 'icon',
  name: 'Icon',
  sign: '✦',
  fields: {
    icon: v.string(),
    color: v.nullish(gradientFill),
    sw: v.nullish(someNumber),
    fillIcon: v.nullish(v.boolean()),
  },
  paint: paintIcon,
  // An icon of two strokes shows where they meet when it is see-through.
  single: ({ fillIcon }) => !fillIcon,
  colours: ['color'],
  svg: iconForSvg,
};

/** A code that isn't square can't be read. */
const CORNERS: readonly HandleKey[] = ['nw', 'ne', 'se', 'sw', 'rot'];

export function installElements(): void {
  layerTypes.add(
    {
      id: 'frame',
      name: 'Photo frame',
      sign: '▢',
      fields: { clip: v.nullish(clipShape), seed: v.nullish(someNumber), radius: v.nullish(someNumber) },
      paint: paintFrame,
    },
    icon,
    {
      id: 'qr',
      name: 'QR code',
      sign: '▦',
      fields: { text: words, color: v.nullish(colour), bg: v.nullish(colour) },
      paint: paintQr,
      // The code is as high as it is wide, whatever its box.
      overhang: ({ w, h }) => Math.max(0, w - h),
      colours: ['color', 'bg'],
      handles: () => CORNERS,
      doublePress: () => typeInProperties('imQrT'),
      svg: qrForSvg,
    },
  );
  leftSections.add(...ELEMENT_SECTIONS);
  rightSections.add(...ELEMENT_FIELDS);
  installFrameFilling();
}
