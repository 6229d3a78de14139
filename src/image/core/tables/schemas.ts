/** What the fields of a layer may hold when a design comes from outside: the parts that most types have. */
import * as v from 'valibot';

/** A length, angle or factor. */
export const someNumber = v.pipe(v.number(), v.finite());
/** Many times what the sliders go to; wider ones keep the page busy for seconds. */
const MOST_REACH = 600;
/** How far outlines and shadows stand out of a layer, whose picture has to have room for them. */
export const someReach = v.pipe(someNumber, v.toMinValue(-MOST_REACH), v.toMaxValue(MOST_REACH));
/** As stylesheets count it: with any other, the canvas would take neither the font nor its size. */
export const fontWeight = v.pipe(someNumber, v.toMinValue(1), v.toMaxValue(1000));
/** Of a clip or song: 0 to 1. */
export const loudness = v.pipe(someNumber, v.toMinValue(0), v.toMaxValue(1));
export const plainId = v.pipe(v.string(), v.regex(/^[\w-]{1,80}$/));
export const bitmapId = plainId;
/** The same goes for a quote, a backslash or a new line in the name. */
export const fontName = v.pipe(
  v.string(),
  v.transform((family) => family.replace(/["'\\\p{Cc}]/gu, '').slice(0, 100)),
);
/** "#e3c58c", "rgba(0, 0, 0, 0.5)", "transparent" and what else names a colour by itself. */
export const colour = v.pipe(
  v.string(),
  v.regex(/^(#[\da-f]{3,8}|[a-z]{3,24}|(rgb|hsl)a?\([\d.,%\s/deg-]{1,60}\))$/i),
);
export const gradientFill = v.union([
  colour,
  v.object({ a: colour, b: colour, ang: v.optional(someNumber), radial: v.optional(v.boolean()) }),
]);
export const stroke = v.object({ w: someReach, c: colour });
/** Drawn around each letter. */
export const letterStroke = v.object({ w: v.pipe(someNumber, v.toMinValue(0), v.toMaxValue(200)), c: colour });
/** Smaller letters can't be seen, and as many as fit on a page would never be drawn. */
export const letterSize = v.pipe(someNumber, v.toMinValue(1));
/** Boxes are drawn around them, which have no sides below nothing. */
export const someRoom = v.pipe(someNumber, v.toMinValue(0));
export const fractions = v.object({ x: someNumber, y: someNumber, w: someNumber, h: someNumber });
export const clipShape = v.picklist(['ellipse', 'arch', 'blob']);
export const alignment = v.picklist(['left', 'center', 'right']);
/** What a new line or a tab may be part of, at any length that a person types. */
export const words = v.pipe(v.string(), v.maxLength(100_000));
export const curvePoint = v.tuple([someNumber, someNumber]);
/** Many times what any slider goes to; a blur that wide would never be drawn. */
const MOST_ADJUST = 1000;
const adjustment = v.pipe(someNumber, v.toMinValue(-MOST_ADJUST), v.toMaxValue(MOST_ADJUST));
/** Every slider is a number; the curve and the filters are lists. */
export const photoAdjust = v.objectWithRest(
  {
    curve: v.optional(v.array(curvePoint)),
    fl: v.optional(
      v.array(
        v.object({
          k: v.string(),
          v: v.optional(someNumber),
          a: v.optional(someNumber),
          y: v.optional(someNumber),
          c1: v.optional(colour),
          c2: v.optional(colour),
        }),
      ),
    ),
  },
  adjustment,
);
