/** What is sent, as a file. */
import { encodeAs, fitForFile, toStereo } from '../../audio/dsp';
import type { SentFile, SentItem, SentSound } from './types';

const LONGEST_NAME = 60;

/** A name that any system takes for a file. */
export function cleanItemName(name: string): string {
  // Runs of forbidden characters turn into one space before the spaces are merged: `a/b: c`
  // becomes `a b c`.
  const clean = name
    .replace(/[\\/:*?"<>|]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  // A name of nothing but such characters is empty by now.
  return clean.slice(0, LONGEST_NAME) || 'Untitled';
}

async function soundFile(item: SentSound): Promise<File> {
  const { sounds, quieter } = await fitForFile([toStereo(item.ch)], 'wav-16');
  // Only the file is returned, so word of a lowered level has to travel on the item.
  if (quieter) item.note = `It is ${quieter}`;
  const wav = await encodeAs('wav-16', sounds[0]!, item.sr);
  return new File([wav], `${cleanItemName(item.name)}.wav`, { type: 'audio/wav' });
}

function plainFile({ kind, name, blob }: SentFile): File {
  const isWebm = blob.type.includes('webm');
  const ending = kind === 'image' ? 'png' : isWebm ? 'webm' : 'mp4';
  const type = blob.type || (kind === 'image' ? 'image/png' : 'video/mp4');
  return new File([blob], `${cleanItemName(name)}.${ending}`, { type });
}

export async function sentItemFile(item: SentItem): Promise<File> {
  // Kept on the item, so a second call answers with the same file and encodes nothing. After a
  // failure nothing is kept, and the next call tries again.
  item.file ??= item.kind === 'audio' ? await soundFile(item) : plainFile(item);
  return item.file;
}
