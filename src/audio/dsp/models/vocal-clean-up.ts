/** Takes out the music that a model leaves in the vocals. */
import { mixToMono } from '../basics/channels';
import { hann, makeFFT } from '../basics/fft';
import { detectVocalActivity } from './vocal-gaps';

/** Frames of the leftover clean-up. */
export const VOCAL_STFT = { NF: 2048, H: 512 } as const;
const { NF, H } = VOCAL_STFT;
const BINS = NF / 2 + 1;

export type CleanMode = 'normal' | 'strong';

/** How far above the leftover to take away, the least that stays, and the gain where nobody sings. */
const MODES = {
  normal: { over: 1, floor: 0.08, gate: 0.03 },
  strong: { over: 1.7, floor: 0.03, gate: 0.004 },
} as const;

export interface CleanResult {
  vocals: Float32Array<ArrayBuffer>[];
  /** 1 per frame that is sung. */
  act: Uint8Array;
  hopS: number;
  /** Per bin, the share of the leftover that the model lets through. */
  beta: Float64Array;
}

type Stereo = readonly Float32Array[];

const fft = makeFFT(NF);
const window = hann(NF).map(Math.sqrt);

/** The spectrum of one frame, whose middle lies at sample `frame * H`. */
class Spectrum {
  readonly re = new Float64Array(NF);
  readonly im = new Float64Array(NF);

  read(x: Float32Array, frame: number): void {
    const start = frame * H - NF / 2;
    for (let i = 0; i < NF; i++) this.re[i] = (x[start + i] ?? 0) * window[i]!;
    this.im.fill(0);
    fft(this.re, this.im);
  }

  size(bin: number): number {
    return Math.hypot(this.re[bin]!, this.im[bin]!);
  }
}

/** Song, model's vocals and the other model's: what each frame says about voice and leftover. */
class FrameReader {
  readonly song = new Spectrum();
  readonly vocals = new Spectrum();
  private readonly stem = new Spectrum();
  /** How strong the voice is, and what else sounds, per bin. */
  readonly voice = new Float64Array(BINS);
  readonly leftover = new Float64Array(BINS);

  constructor(private readonly mode: CleanMode) {}

  read(frame: number, song: Float32Array, vocals: Float32Array, stem: Float32Array | undefined): void {
    this.song.read(song, frame);
    this.vocals.read(vocals, frame);
    if (stem) this.stem.read(stem, frame);
    for (let bin = 0; bin < BINS; bin++) {
      const own = this.vocals.size(bin);
      let voice = own;
      if (stem) {
        const other = this.stem.size(bin);
        voice = this.mode === 'strong' ? Math.min(own, other) : 0.6 * own + 0.4 * other;
      }
      this.voice[bin] = voice;
      // The estimate has the vocals' phase.
      const scale = own > 0 ? voice / own : 0;
      this.leftover[bin] = Math.hypot(
        this.song.re[bin]! - this.vocals.re[bin]! * scale,
        this.song.im[bin]! - this.vocals.im[bin]! * scale,
      );
    }
  }
}

/** How much of the leftover gets into the vocals where nobody sings, per bin. */
function passedThrough(samples: readonly { voice: Float64Array; leftover: Float64Array }[]): Float64Array {
  const beta = new Float64Array(BINS);
  if (samples.length < 8) return beta;
  const at = Math.floor(samples.length * 0.6);
  return beta.map((_, bin) => {
    const ratios = samples.map(({ voice, leftover }) => voice[bin]! / (leftover[bin]! + 1e-9));
    return Math.min(1.5, ratios.sort((a, b) => a - b)[at]!);
  });
}

/** Full where somebody sings; it opens fast and closes within some 15 ms. */
function frameGains(act: Uint8Array, gate: number, hopS: number): Float64Array {
  const closing = 1 - Math.exp(-1 / Math.max(1, 0.015 / hopS));
  let gain = act[0] ? 1 : gate;
  return Float64Array.from(act, (active) => {
    const aim = active ? 1 : gate;
    gain += (aim - gain) * (aim > gain ? 0.6 : closing);
    return gain;
  });
}

/** All sounds in two channels of one length; `stem` holds a second model's vocals. */
export function cleanVocalLeftovers(
  song: Stereo,
  vocals: Stereo,
  stem: Stereo | null,
  rate: number,
  mode: CleanMode,
  progress: (fraction: number) => void = () => {},
): CleanResult {
  const { over, floor, gate } = MODES[mode];
  const length = song[0]!.length;
  const frames = Math.ceil(length / H) + 1;
  const hopS = H / rate;
  const reader = new FrameReader(mode);

  const [songMono, vocalsMono, stemMono] = [
    mixToMono(song),
    mixToMono(vocals),
    stem ? mixToMono(stem) : undefined,
  ];
  const from = Math.floor((120 * NF) / rate);
  const to = Math.min(NF / 2, Math.ceil((8000 * NF) / rate));
  const energies = { voice: new Float64Array(frames), leftover: new Float64Array(frames) };
  const every = Math.max(1, Math.floor(frames / 700));
  const kept: { frame: number; voice: Float64Array; leftover: Float64Array }[] = [];
  for (let frame = 0; frame < frames; frame++) {
    reader.read(frame, songMono, vocalsMono, stemMono);
    let voice = 0;
    let leftover = 0;
    for (let bin = from; bin <= to; bin++) {
      voice += reader.voice[bin]! ** 2;
      leftover += reader.leftover[bin]! ** 2;
    }
    energies.voice[frame] = voice;
    energies.leftover[frame] = leftover;
    if (frame % every === 0)
      kept.push({ frame, voice: reader.voice.slice(), leftover: reader.leftover.slice() });
    if (frame % 512 === 0) progress((0.35 * frame) / frames);
  }
  const act = detectVocalActivity(energies.voice, energies.leftover, hopS);
  const beta = passedThrough(kept.filter(({ frame }) => !act[frame]));
  const gains = frameGains(act, gate, hopS);

  const weights = new Float32Array(length);
  const cleaned = [0, 1].map((c) => {
    const out = new Float32Array(length);
    const { re, im } = reader.vocals;
    for (let frame = 0; frame < frames; frame++) {
      reader.read(frame, song[c]!, vocals[c]!, stem?.[c]);
      for (let bin = 0; bin < BINS; bin++) {
        const own = reader.vocals.size(bin);
        const voice = reader.voice[bin]!;
        const wanted =
          Math.max(voice * floor, voice - over * beta[bin]! * reader.leftover[bin]!) * gains[frame]!;
        const scale = own > 0 ? wanted / own : 0;
        re[bin] = re[bin]! * scale;
        im[bin] = im[bin]! * scale;
        if (bin === 0 || bin === NF / 2) {
          im[bin] = 0;
          continue;
        }
        re[NF - bin] = re[bin]!;
        im[NF - bin] = -im[bin]!;
      }
      fft(re, im, true);
      const start = frame * H - NF / 2;
      for (let i = Math.max(0, -start); i < NF && start + i < length; i++) {
        out[start + i] = out[start + i]! + re[i]! * window[i]!;
        if (c === 0) weights[start + i] = weights[start + i]! + window[i]! ** 2;
      }
      if (frame % 512 === 0) progress(0.35 + 0.3 * (c + frame / frames));
    }
    return out;
  });
  for (const channel of cleaned) {
    for (let i = 0; i < length; i++) channel[i] = channel[i]! / Math.max(0.001, weights[i]!);
  }
  return { vocals: cleaned, act, hopS, beta };
}
