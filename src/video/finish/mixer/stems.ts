/** The mix taken apart: a file for each bus, and the whole for two and for six speakers. */
import { SURROUND_51, type WavFormat, wavBytes, wavDataBytes, wavHeader } from '../../../audio/dsp';
import {
  cleanMediaName,
  isCancel,
  saveBlob,
  showToast,
  withProgress,
  type ZipEntry,
  zipMany,
} from '../../../shell';
import {
  exportedDocument,
  exportedPart,
  growFile,
  type VideoDocument,
  VX,
  vDuration,
  vPause,
} from '../../core';
import { aroundPiece, framesOf, MIX_RATE, mixTogether, speakersOf, throughPieces } from './pieces';
import type { MixRole } from './types';

interface Stem {
  name: string;
  roles: readonly MixRole[];
}

const STEMS: readonly Stem[] = [
  { name: 'Dialogue', roles: ['dia'] },
  { name: 'Music', roles: ['mus'] },
  { name: 'Effects', roles: ['sfx'] },
  { name: 'M&E (music and effects)', roles: ['mus', 'sfx'] },
  { name: 'Full mix', roles: ['dia', 'mus', 'sfx'] },
];
/** Made of the first three. */
const SURROUND = 'Full mix 5.1 (L R C LFE Ls Rs)';
const UNNAMED = 'My video';

/** Samples that are written at a time: to turn all of a piece into bytes would stop the page. */
const PIECE = 1 << 17;

interface WavOnDisk {
  add(ch: readonly Float32Array[]): Promise<void>;
  finish(): Promise<Blob>;
  abandon(): Promise<void>;
}

/** A file that is written as its sound is made; `together` is the size of all that are made at the same time. */
async function openWav(format: WavFormat, together: number): Promise<WavOnDisk> {
  const file = await growFile('audio/wav', together);
  let position = 0;
  const write = async (data: Uint8Array<ArrayBuffer>) => {
    await file.write({ type: 'write', position, data });
    position += data.length;
  };
  await write(wavHeader(format));
  return {
    async add(ch) {
      for (let at = 0; at < ch[0]!.length; at += PIECE) {
        const piece = ch.map((channel) => channel.subarray(at, at + PIECE));
        await write(wavBytes(piece, format.bits));
      }
    },
    async finish() {
      if (wavDataBytes(format) % 2) await write(new Uint8Array(1));
      return (await file.finish())!;
    },
    abandon: () => file.abandon(),
  };
}

/** From the in point to the out point, where both are set. */
export function rangeOf(project: VideoDocument): [from: number, to: number] {
  const { inPt, outPt } = project;
  return exportedPart(inPt !== null && outPt !== null && outPt > inPt, project);
}

export async function exportStems(): Promise<void> {
  if (vDuration() === 0) {
    showToast('Add some clips first.');
    return;
  }
  vPause();
  const name = VX.pname ? cleanMediaName(VX.pname) : UNNAMED;
  try {
    const archive = await withProgress('Rendering stems', (dialog, signal) =>
      renderStems(name, { ...exportedDocument() }, signal, (fraction, label) => dialog.set(fraction, label)),
    );
    if (await saveBlob(`${name} stems.zip`, archive)) {
      showToast(
        'Stems saved: dialogue, music, effects, M&E, stereo mix and 5.1, all 24-bit 48 kHz and in sync.',
      );
    }
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't render the stems.", 'warn');
  }
}

/** All go through the project side by side: what several need is mixed once. */
async function renderStems(
  name: string,
  project: VideoDocument,
  signal: AbortSignal,
  tell: (fraction: number, label?: string) => void,
): Promise<Blob> {
  const [from, to] = rangeOf(project);
  const range = { from, to };
  const wav = { rate: MIX_RATE, bits: 24, frames: framesOf(range) } as const;
  const formats: WavFormat[] = [
    ...STEMS.map(() => ({ ...wav, channels: 2 })),
    { ...wav, channels: 6, speakers: SURROUND_51 },
  ];
  const bytes = formats.reduce((sum, format) => sum + wavDataBytes(format), 0);
  const files: WavOnDisk[] = [];
  try {
    for (const format of formats) files.push(await openWav(format, bytes));
    const onProgress = (fraction: number, label?: string) => {
      signal.throwIfAborted();
      tell(fraction, label);
    };
    const roles = STEMS.map((stem) => stem.roles);
    const pieces = throughPieces(range, onProgress, async (piece, done) => {
      const { begin, end, cut } = aroundPiece(piece.from, piece.to, MIX_RATE);
      const heard = await mixTogether(roles, MIX_RATE, done, begin, end, project);
      const sounds = [...heard, await speakersOf(heard, MIX_RATE, project)];
      return sounds.map((sound) => sound.map(cut));
    });
    for await (const sounds of pieces) {
      for (const [i, sound] of sounds.entries()) await files[i]!.add(sound);
    }
    const entries: ZipEntry[] = [];
    for (const [i, stem] of [...STEMS.map((stem) => stem.name), SURROUND].entries()) {
      entries.push({ name: `${name} - 0${i + 1} ${stem}.wav`, data: await files[i]!.finish() });
    }
    return await zipMany(entries);
  } catch (error) {
    for (const file of files) await file.abandon();
    throw error;
  }
}
