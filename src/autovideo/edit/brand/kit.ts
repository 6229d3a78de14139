/** The user's brand: what lies on their videos. It is set once and stays on this device. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../shell';

const SETTING = 'velmoran.brand';

/** A file of My library. */
const own = v.fallback(v.nullable(v.string()), null);
const colour = (usual: string) => v.fallback(v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i)), usual);
const part = (least: number, usual: number) =>
  v.fallback(v.pipe(v.number(), v.minValue(least), v.maxValue(1)), usual);

const Kit = v.object({
  logo: own,
  intro: own,
  outro: own,
  /** An id of `TEXT_FONTS`; empty for the one that captions have. */
  font: v.fallback(v.string(), ''),
  /** Of captions, and of the word in them that is being spoken. */
  color: colour('#ffffff'),
  accent: colour('#ffd23f'),
  corner: v.fallback(v.picklist(['tr', 'tl', 'br', 'bl']), 'tr'),
  /** The logo's width as a part of the frame's. */
  size: part(0.01, 0.14),
  opacity: part(0, 0.9),
  /** New videos get it by themselves. */
  auto: v.fallback(v.boolean(), false),
});

export type VideoBrandKit = v.InferOutput<typeof Kit>;

export const brandGet = (): VideoBrandKit => readSetting(SETTING, Kit, v.parse(Kit, {}));

export function brandSet(kit: VideoBrandKit): void {
  writeSetting(SETTING, kit);
}

/** The colours alone don't count. */
export const brandIsEmpty = ({ logo, intro, outro, font }: VideoBrandKit): boolean =>
  !logo && !intro && !outro && !font;
