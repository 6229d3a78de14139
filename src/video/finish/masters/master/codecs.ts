/** The formats of master files, and how FFmpeg is told about them. */
import { isSameRate } from '../../../core';

export interface MasterCodec {
  readonly label: string;
  readonly container: 'mov' | 'mxf';
  readonly profile: string;
  readonly pixels: string;
  /** Megabits in a second at 1920 × 1080 and 29.97 frames. */
  readonly mbps: number;
}

const codec = (
  label: string,
  container: MasterCodec['container'],
  profile: string,
  pixels: string,
  mbps: number,
): MasterCodec => ({ label, container, profile, pixels, mbps });

export const MASTER_CODECS = {
  phq: codec('ProRes 422 HQ (.mov)', 'mov', '3', 'yuv422p10le', 220),
  p422: codec('ProRes 422 (.mov)', 'mov', '2', 'yuv422p10le', 147),
  plt: codec('ProRes 422 LT (.mov)', 'mov', '1', 'yuv422p10le', 102),
  pxy: codec('ProRes 422 Proxy (.mov)', 'mov', '0', 'yuv422p10le', 45),
  p4444: codec('ProRes 4444 (.mov)', 'mov', '4', 'yuv444p10le', 330),
  dhq: codec('DNxHR HQ (.mxf)', 'mxf', 'dnxhr_hq', 'yuv422p', 180),
  dsq: codec('DNxHR SQ (.mxf)', 'mxf', 'dnxhr_sq', 'yuv422p', 120),
  dlb: codec('DNxHR LB (.mov)', 'mov', 'dnxhr_lb', 'yuv422p', 36),
  pxq: codec('ProRes 4444 XQ (.mov)', 'mov', '5', 'yuv444p10le', 500),
  dhqx: codec('DNxHR HQX 10-bit (.mxf)', 'mxf', 'dnxhr_hqx', 'yuv422p10le', 180),
  d444: codec('DNxHR 444 10-bit (.mxf)', 'mxf', 'dnxhr_444', 'yuv444p10le', 360),
} as const satisfies Record<string, MasterCodec>;

export type MasterKey = keyof typeof MASTER_CODECS;

export const masterBitDepth = (key: MasterKey) => (MASTER_CODECS[key].pixels === 'yuv422p' ? 8 : 10);

/** "ProRes 422 HQ" */
export const masterName = (key: MasterKey) => MASTER_CODECS[key].label.replace(/ \(.*/, '');

/** The NTSC rates are fractions. */
export function rateText(rate: number): string {
  const whole = Math.round(rate);
  return isSameRate(rate, (whole * 1000) / 1001) && !isSameRate(rate, whole)
    ? `${whole * 1000}/1001`
    : String(rate);
}

/** The rate that is meant by one of two or three decimals: an hour of film is else a few frames off. */
export function exactRate(rate: number): number {
  const [top, bottom = 1] = rateText(rate).split('/').map(Number);
  return top! / bottom;
}

/**
 * Reads the camera file from that second on. Where its sound isn't wanted, FFmpeg lets a transport stream begin with the
 * first picture, however much later than the sound that is; not when its times are moved, by next to nothing.
 */
export const cameraFrom = (seconds: number) => [
  '-itsoffset',
  '0.000001',
  '-ss',
  seconds.toFixed(6),
  '-i',
  'camera',
];

export const ITU_709 = 'color_primaries=bt709:color_trc=bt709:colorspace=bt709';

const COLOUR_TAGS = [
  '-color_primaries',
  'bt709',
  '-color_trc',
  'bt709',
  '-colorspace',
  'bt709',
  '-color_range',
  'tv',
];

/** How pictures are coded. */
export function pictureArgs(key: MasterKey, rate: number): string[] {
  const { pixels, profile } = MASTER_CODECS[key];
  const isProRes = key.startsWith('p');
  return [
    // The colours are written into each frame as well, where ProRes keeps them.
    ...['-vf', `scale=out_color_matrix=bt709:out_range=tv,format=${pixels},setparams=${ITU_709}:range=tv`],
    // MXF takes its rate from here, and no other.
    ...['-r', rateText(rate), '-c:v', isProRes ? 'prores_ks' : 'dnxhd', '-profile:v', profile],
    ...(isProRes ? ['-vendor', 'apl0'] : []),
    ...['-pix_fmt', pixels, ...COLOUR_TAGS],
  ];
}

/** For pictures that are coded already. */
export const copyArgs = (rate: number) => ['-r', rateText(rate), '-c:v', 'copy', ...COLOUR_TAGS];

/** The end of the command that writes the master. */
export const fileArgs = (timecode: string, name: string) => [
  '-c:a',
  'pcm_s24le',
  '-ar',
  '48000',
  '-timecode',
  timecode,
  '-y',
  name,
];

export const MASTER_SIZES = [
  ['720', '1280 × 720'],
  ['1080', '1920 × 1080'],
  ['2160', '3840 × 2160 (4K)'],
] as const;
export type MasterSize = (typeof MASTER_SIZES)[number][0];

const FULL_HD = 1920 * 1080;

/** Megabytes. */
export function masterMegabytes(
  key: MasterKey,
  [width, height]: readonly [number, number],
  rate: number,
  seconds: number,
): number {
  return (MASTER_CODECS[key].mbps * ((width * height) / FULL_HD) * (rate / 29.97) * seconds) / 8;
}

/** A browser saves files of this size safely. */
const REEL_MEGABYTES = 1100;
export const LARGEST_MEGABYTES = 1500;

export const reelCount = (megabytes: number) => Math.max(1, Math.ceil(megabytes / REEL_MEGABYTES));

/** The parts of a long master, which meet where a frame ends. */
export function reelRanges(from: number, to: number, reels: number, rate: number): [number, number][] {
  const seam = (reel: number) =>
    reel === reels ? to : from + Math.round((((to - from) * reel) / reels) * rate) / rate;
  return Array.from({ length: reels }, (_, reel) => [seam(reel), seam(reel + 1)]);
}
