/** What FFmpeg says of a file before it does anything with it. */

export interface ProbeInfo {
  vcodec?: string;
  w: number;
  h: number;
  /** How its colours are coded, where it says so: "bt709". */
  matrix?: string;
  /** 0 when it isn't told. */
  fps: number;
  tc?: string;
  /** 0 when it isn't told. */
  seconds: number;
  /** One for each stream of sound. */
  aud: { codec: string; lay?: string }[];
}

const VIDEO = /Stream #0:\d+.*?: Video: ([a-z0-9_]+).*?[ ,](\d{2,5})x(\d{2,5})/;
/** The others of three, after a slash, are something else. */
const MATRIX = /: Video: .*[(, ](bt\w+|smpte\w+|fcc)[/,)]/;
const RATE = /, (\d+(?:\.\d+)?) fps/;
const LENGTH = /Duration: (\d+):(\d+):(\d+(?:\.\d+)?)/;
const TIMECODE = /timecode\s*:\s*(\d\d[:;]\d\d[:;]\d\d[:;.]\d\d)/i;
const SOUND = /Stream #0:\d+.*?: Audio: ([a-z0-9_]+)(.*)/g;
const LAYOUT = /\b(mono|stereo|5\.1|7\.1|\d+ channels)/;

export function parseProbeLog(log: string): ProbeInfo {
  const video = VIDEO.exec(log);
  const [, hours = 0, minutes = 0, seconds = 0] = LENGTH.exec(log) ?? [];
  return {
    vcodec: video?.[1],
    w: Number(video?.[2] ?? 0),
    h: Number(video?.[3] ?? 0),
    matrix: MATRIX.exec(log)?.[1],
    fps: Number(RATE.exec(log)?.[1] ?? 0),
    seconds: Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds),
    tc: TIMECODE.exec(log)?.[1],
    aud: [...log.matchAll(SOUND)].map(([, codec = '', more = '']) => ({ codec, lay: LAYOUT.exec(more)?.[1] })),
  };
}
