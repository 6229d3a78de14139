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
import { type Destination, growFile, type VideoDocument, VX, vDuration, vPause } from '../../core';
import { framesOf, MIX_RATE, type MixedStretches, mixStretches, stemOf } from './pieces';
import type { MixRole } from './types';

interface Stem {
  name: string;
  /** What the progress dialog says. */
  label?: string;
  roles?: readonly MixRole[];
  surround?: boolean;
}

const STEMS: readonly Stem[] = [
  { name: 'Dialogue', roles: ['dia'] },
  { name: 'Music', roles: ['mus'] },
  { name: 'Effects', roles: ['sfx'] },
  { name: 'M&E (music and effects)', roles: ['mus', 'sfx'] },
  { name: 'Full mix' },
  { name: 'Full mix 5.1 (L R C LFE Ls Rs)', label: '5.1 surround', surround: true },
];
const UNNAMED = 'My video';

/** Writes a mix into a file as it is made. */
async function writeMix(file: Destination, format: WavFormat, stretches: AsyncIterable<Float32Array[]>) {
  let position = 0;
  const write = async (data: Uint8Array<ArrayBuffer>) => {
    await file.write({ type: 'write', position, data });
    position += data.length;
  };
  await write(wavHeader(format));
  for await (const ch of stretches) await write(wavBytes(ch, format.bits));
  if (wavDataBytes(format) % 2) await write(new Uint8Array(1));
}

const wavOf = (surround: boolean | undefined, frames: number): WavFormat => ({
  channels: surround ? 6 : 2,
  rate: MIX_RATE,
  bits: 24,
  frames,
  speakers: surround ? SURROUND_51 : undefined,
});

function rangeOf({ inPt, outPt }: VideoDocument): [from: number, to: number] {
  return inPt !== null && outPt !== null && outPt > inPt ? [inPt, outPt] : [0, vDuration()];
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
      renderStems(name, { ...VX }, signal, (fraction, label) => dialog.set(fraction, label)),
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

async function renderStems(
  name: string,
  project: VideoDocument,
  signal: AbortSignal,
  tell: (fraction: number, label: string) => void,
): Promise<Blob> {
  const [from, to] = rangeOf(project);
  const frames = framesOf({ project, from, to });
  const formats = STEMS.map(({ surround }) => wavOf(surround, frames));
  const bytes = formats.reduce((sum, format) => sum + wavDataBytes(format), 0);
  const files: Destination[] = [];
  try {
    // All are begun first: a new file makes room by removing what earlier ones have left.
    for (const _ of STEMS) files.push(await growFile('audio/wav', bytes));
    const entries: ZipEntry[] = [];
    for (const [i, { name: stem, label = stem, roles, surround }] of STEMS.entries()) {
      const mix: MixedStretches = {
        project: stemOf(project, roles),
        from,
        to,
        surround,
        onProgress(fraction) {
          signal.throwIfAborted();
          tell((i + fraction) / STEMS.length, label);
        },
      };
      await writeMix(files[i]!, formats[i]!, mixStretches(mix));
      const data = await files[i]!.finish();
      entries.push({ name: `${name} - 0${i + 1} ${stem}.wav`, data: data! });
    }
    return await zipMany(entries);
  } catch (error) {
    for (const file of files) await file.abandon();
    throw error;
  }
}
