/** What this browser can encode, the best first. */
import type { ExportOptions } from '../types';

/**
 * Finds an encoder setup by asking the browser about one candidate after another and taking the
 * first it accepts. Video questions go through `encodes`, which remembers its answers; sound is
 * asked about anew each time. A choice pairs the family, as `mux`, with the exact `codec` string
 * that was accepted, and `null` means that no candidate was.
 */
export type VideoFamily = 'avc' | 'hevc' | 'vp9' | 'vp8' | 'av1';

export interface VideoChoice {
  mux: VideoFamily;
  codec: string;
}

export interface AudioChoice {
  mux: 'aac' | 'opus' | 'mp3';
  codec: string;
}

/**
 * Order matters twice: families further up are preferred when the wished one fails, and within a
 * family the first accepted string wins.
 */
const MP4_CODECS: readonly (readonly [VideoFamily, readonly string[]])[] = [
  ['avc', ['avc1.640034', 'avc1.4d0034', 'avc1.42e034', 'avc1.640028']],
  ['hevc', ['hvc1.1.6.L153.B0', 'hvc1.1.6.L123.B0']],
  ['vp9', ['vp09.00.51.08', 'vp09.00.41.08']],
  ['av1', ['av01.0.12M.08', 'av01.0.08M.08']],
];
const WEBM_CODECS: readonly VideoChoice[] = [
  { mux: 'vp9', codec: 'vp09.00.40.08' },
  { mux: 'vp9', codec: 'vp09.00.10.08' },
  { mux: 'vp8', codec: 'vp8' },
  { mux: 'av1', codec: 'av01.0.08M.08' },
];

/** To ask takes a while and stops the page meanwhile. */
const answers = new Map<string, Promise<boolean>>();

function encodes(codec: string, width: number, height: number, framerate: number, bitrate: number) {
  if (typeof VideoEncoder === 'undefined') return Promise.resolve(false);
  // All that varies between questions is in the key; the AVC format follows from the codec.
  const key = [codec, width, height, framerate, bitrate].join();
  const known = answers.get(key);
  if (known) return known;
  // In this format H.264 units carry their length in front, as MP4 stores them, instead of start
  // codes.
  const format = codec.startsWith('avc') ? { avc: { format: 'avc' as const } } : {};
  const config: VideoEncoderConfig = { codec, width, height, framerate, bitrate, ...format };
  const answer = VideoEncoder.isConfigSupported(config).then(
    ({ supported }) => Boolean(supported),
    () => false,
  );
  // The promise itself is kept, so a second caller shares a question that is still open.
  answers.set(key, answer);
  return answer;
}

/** The wished family first; HEVC only when it is wished for. */
export async function pickVideoCodec(
  wished: ExportOptions['codec'],
  width: number,
  height: number,
  rate: number,
  bitrate: number,
): Promise<VideoChoice | null> {
  const families = MP4_CODECS.filter(([family]) => family !== 'hevc' || wished === 'hevc');
  // Only the wished family moves, as sorting is stable: for 'vp9' the order is vp9, avc, av1.
  // `filter` has made a new array, so the constant keeps its order.
  families.sort(([a], [b]) => Number(b === wished) - Number(a === wished));
  for (const [mux, codecs] of families) {
    for (const codec of codecs) if (await encodes(codec, width, height, rate, bitrate)) return { mux, codec };
  }
  return null;
}

export async function pickWebmCodec(
  width: number,
  height: number,
  rate: number,
  bitrate: number,
): Promise<VideoChoice | null> {
  for (const choice of WEBM_CODECS) {
    if (await encodes(choice.codec, width, height, rate, bitrate)) return choice;
  }
  return null;
}

async function encodesSound(codec: string, bitrate: number): Promise<boolean> {
  // The address can switch the platform's encoders off, to try what others get.
  if (typeof AudioEncoder === 'undefined' || new URLSearchParams(location.search).has('noaenc')) return false;
  // The answer holds for stereo at 48 kHz only.
  const config: AudioEncoderConfig = { codec, sampleRate: 48_000, numberOfChannels: 2, bitrate };
  return AudioEncoder.isConfigSupported(config).then(
    ({ supported }) => Boolean(supported),
    () => false,
  );
}

/** AAC plays everywhere; where no browser encoder is, MP3 comes with the program. */
export async function pickVideoAudioCodec(container: 'mp4' | 'webm' = 'mp4'): Promise<AudioChoice | null> {
  // WebM gets Opus or `null`, whereas MP4 always gets an answer, since MP3 is returned without
  // asking the browser.
  if (container === 'webm')
    return (await encodesSound('opus', 160_000)) ? { mux: 'opus', codec: 'opus' } : null;
  if (await encodesSound('mp4a.40.2', 192_000)) return { mux: 'aac', codec: 'mp4a.40.2' };
  if (await encodesSound('opus', 192_000)) return { mux: 'opus', codec: 'opus' };
  return { mux: 'mp3', codec: 'mp3' };
}
