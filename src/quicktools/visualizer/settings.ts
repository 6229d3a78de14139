/** What one can choose for a visualizer video. */

export const STYLES = [
  ['bars', 'Bars'],
  ['mirror', 'Mirror'],
  ['circle', 'Circle'],
  ['wave', 'Wave'],
] as const;

export const VISUALIZER_COLOURS = [
  ['#e3c58c', 'Gold'],
  ['#5ad1ff', 'Ice'],
  ['#ff4fa3', 'Pink'],
  ['#7cff6b', 'Lime'],
  ['#ffffff', 'White'],
  ['rainbow', 'Rainbow'],
] as const;

export const BACKGROUNDS = [
  ['dark', 'Dark'],
  ['color', 'Colour glow'],
  ['blur', 'Blurred picture'],
  ['photo', 'Picture'],
] as const;

export const SHAPES = [
  ['16:9', '16:9 YouTube'],
  ['9:16', '9:16 TikTok, Reels'],
  ['1:1', '1:1 Square'],
] as const;

/** The shorter side in pixels. */
export const SIZES = [
  [1080, '1080p'],
  [720, '720p (faster)'],
] as const;

type Value<T extends readonly (readonly [unknown, string])[]> = T[number][0];

export interface VisualizerSettings {
  style: Value<typeof STYLES>;
  color: Value<typeof VISUALIZER_COLOURS>;
  bg: Value<typeof BACKGROUNDS>;
  title: string;
  artist: string;
  /** The cover. */
  art: HTMLCanvasElement | null;
  /** Shows how far the song is. */
  bar: boolean;
  shape: Value<typeof SHAPES>;
  res: Value<typeof SIZES>;
}

export const usualSettings = (): VisualizerSettings => ({
  style: 'bars',
  color: '#e3c58c',
  bg: 'dark',
  title: '',
  artist: '',
  art: null,
  bar: true,
  shape: '16:9',
  res: 1080,
});

/** A ring has room for more of them. */
export const barsOf = ({ style }: Pick<VisualizerSettings, 'style'>): number => (style === 'circle' ? 72 : 64);
