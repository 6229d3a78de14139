/** What people choose for an AI picture, and what they chose last time. */
import * as v from 'valibot';
import { type Choice, readSetting } from '../../shell';
import { type Aspect, aspectParts, VX } from '../../video/core';

/**
 * The key under which the choices are read back; with another one, earlier choices are no longer
 * found.
 */
export const SETTING = 'velmoran.vcover';

/**
 * Also the fallback for a stored style that isn't in the list, so it has to stay one of the values
 * below.
 */
const ALBUM_COVER = 'album cover art, bold composition, high detail';

/** What the model is told, and what people read. */
export const PICTURE_STYLES: readonly Choice[] = [
  ['', 'Let the AI choose'],
  [ALBUM_COVER, 'Album cover'],
  ['cinematic photo, dramatic light, high detail', 'Photo'],
  ['digital painting, rich colours, painterly', 'Painting'],
  ['flat vector illustration, clean shapes, bold colours', 'Illustration'],
  ['3D render, soft studio lighting', '3D'],
  ['neon glow, dark background, synthwave colours', 'Neon'],
  ['anime illustration, detailed background', 'Anime'],
  ['vintage 70s record sleeve, film grain, muted colours', 'Vintage'],
  ['minimal, lots of empty space, one strong shape', 'Minimal'],
];

export type PictureShape = 'proj' | '1:1' | '16:9' | '9:16';

export const PICTURE_SHAPES: readonly (readonly [shape: PictureShape, label: string])[] = [
  ['proj', 'Same shape as the video'],
  ['1:1', 'Square (album cover)'],
  ['16:9', 'Wide'],
  ['9:16', 'Tall (Shorts, TikTok)'],
];

/**
 * 'proj' takes the project's own aspect. A result of 0 or NaN becomes 16 / 9; 9:16 gives 0.5625,
 * which the prompt calls tall.
 */
export function ratioOf(shape: PictureShape, aspect: Aspect = VX.aspect): number {
  const [width, height] = aspectParts(shape === 'proj' ? aspect : shape);
  return width / height || 16 / 9;
}

/**
 * Each field falls back on its own, so one unreadable value doesn't cost the others. A shape of
 * null means that none was chosen yet.
 */
const Settings = v.object({
  ask: v.fallback(v.string(), ''),
  use: v.fallback(v.boolean(), true),
  txt: v.fallback(v.boolean(), false),
  title: v.fallback(v.string(), ''),
  style: v.fallback(v.picklist(PICTURE_STYLES.map(([style]) => style as string)), ALBUM_COVER),
  shape: v.fallback(v.nullable(v.picklist(PICTURE_SHAPES.map(([shape]) => shape))), null),
  zoom: v.fallback(v.boolean(), true),
});
type Stored = v.InferOutput<typeof Settings>;

export interface PictureSettings extends Stored {
  shape: PictureShape;
}

/** Of last time, as far as they suit a project with this song, or without one. */
export function pictureSettings(song: string | null): PictureSettings {
  // Parsing an empty object yields all the defaults. The stored request isn't used again: it is
  // replaced below. Without a stored shape, a song gets a square and other projects their own
  // shape.
  const stored = readSetting(SETTING, Settings, v.parse(Settings, {}));
  return {
    ...stored,
    ask: song === null ? '' : 'A cover for this song',
    title: song ?? stored.title,
    shape: stored.shape ?? (song === null ? 'proj' : '1:1'),
  };
}
