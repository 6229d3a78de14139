/** Files into the editor: one as the clip, several joined, or put into the clip that is open. */
import {
  arrive,
  clamp,
  confirmDialog,
  currentView,
  fileTakers,
  formatTime,
  isPicture,
  isVideo,
  pickFiles,
  showToast,
  waitMs,
  withBusy,
  yieldToEventLoop,
} from '../../shell';
import {
  aboutCut,
  aboutDecoded,
  aboutUnreadSound,
  allCredits,
  type Channels,
  type DecodedAudio,
  decodeAudioFile,
  getAudioContext,
  type NamedAudio,
  noteCopied,
  type PlanarAudio,
  resample,
  SampleCopier,
  toChannels,
} from '../dsp';
import { fitToClip, insertionRange } from './commands';

import { inTurn, replaceRange, showNew } from './edit';
import { makeExampleClip } from './example-clip';
import { undoToastAction } from './history';
import { openInEditor } from './open-in-editor';
import { keepClip, openAudioFile, scheduleSave, setAudio } from './operations';
import { A } from './state';

/** What a tool does once its file is open waits until the editor shows it. */
const FOLLOW_UP_MS = 150;

/** A file, or sound that is decoded already. */
export type SoundSource = File | NamedAudio;

const nameOf = (source: SoundSource) =>
  source instanceof File ? source.name.replace(/\.[^.]*$/, '') : source.name;

/** A file that couldn't be opened, and why. */
class Unopened extends Error {
  constructor(
    readonly file: File,
    override readonly cause: unknown,
  ) {
    super(file.name);
  }
}

async function decoded(source: SoundSource): Promise<DecodedAudio> {
  if (!(source instanceof File)) return source;
  try {
    return await decodeAudioFile(source);
  } catch (error) {
    throw new Unopened(source, error);
  }
}

/** Says what is the matter with one of several files; `otherwise` when nothing is known of it. */
async function tellFailure(error: unknown, otherwise: string): Promise<void> {
  const text =
    error instanceof Unopened
      ? await aboutUnreadSound([[error.file, error.cause]], () => otherwise)
      : otherwise;
  showToast(text, 'warn');
}

/** What to tell of a file whose sound couldn't be read, given the error that decoding ended with. */
export async function openErrorText(file: File, error: unknown): Promise<string> {
  if (error instanceof RangeError) return `“${file.name}” is too long for this device.`;
  if (file.size === 0) return `“${file.name || 'This file'}” is empty.`;
  const isFilm = file.type.startsWith('video/') || /\.(mp4|m4v|mov|webm|mkv|avi|3gp)$/i.test(file.name);
  return aboutUnreadSound([[file, error]], () =>
    isFilm
      ? 'No sound could be found in this video. If it does have sound, try an MP4 or MP3 copy of it.'
      : `“${file.name}” could not be read. It may be damaged. MP3, WAV, M4A, FLAC and MP4 all work.`,
  );
}

/** Asks before edits go that are kept nowhere else. */
async function mayDropEdits(): Promise<boolean> {
  if (A.len === 0 || !A.dirty || A.isExample || (await keepClip())) return true;
  return confirmDialog(
    'Open a new file?',
    'Your edits to the current clip will be lost unless you export them first.',
    'Open file',
  );
}

async function openOne(file: File): Promise<boolean> {
  if (!(await mayDropEdits())) return false;
  try {
    const sound = await withBusy(`Opening ${file.name}`, async () => {
      await yieldToEventLoop();
      // The browser stops for a moment when it sets up its output: better here than at the first press on Play.
      getAudioContext();
      const decoded = await decodeAudioFile(file);
      if (!decoded.ch[0]?.length) throw new Error('There is no sound in it.');
      return decoded;
    });
    setAudio(sound.ch, sound.sr, nameOf(file));
    await arrive('audio');
    const flaws = aboutDecoded(sound);
    showToast(flaws ? `Opened ${file.name}. ${flaws}` : `Opened ${file.name}`, flaws ? 'warn' : '');
    return true;
  } catch (error) {
    showToast(await openErrorText(file, error), 'warn');
    return false;
  }
}

/** Lays sounds of the same rate and number of channels end to end. */
async function layInRow(parts: readonly Channels[]): Promise<{ ch: Channels; starts: number[] }> {
  const starts: number[] = [];
  let length = 0;
  for (const part of parts) {
    starts.push(length);
    length += part[0]?.length ?? 0;
  }
  if (parts.length === 1) return { ch: parts[0]!, starts };
  const ch = parts[0]!.map(() => new Float32Array(length));
  const copier = new SampleCopier();
  for (const [index, part] of parts.entries()) {
    for (const [channel, samples] of part.entries()) await copier.copy(ch[channel]!, starts[index]!, samples);
  }
  noteCopied(ch, ...parts);
  return { ch, starts };
}

/** Opens several files as one clip, with a marker where each one after the first starts. */
export async function joinFiles(files: readonly SoundSource[]): Promise<boolean> {
  const first = files[0];
  if (!first || !(await mayDropEdits())) return false;
  const cut: SoundSource[] = [];
  try {
    const joined = await withBusy(`Joining ${files.length} files`, async (busy) => {
      await yieldToEventLoop();
      const sounds: PlanarAudio[] = [];
      for (const file of files) {
        const sound = await decoded(file);
        if (sound.isCut) cut.push(file);
        sounds.push(sound);
        busy.progress((0.5 * sounds.length) / files.length);
      }
      const sr = Math.max(...sounds.map((sound) => sound.sr));
      const channels = clamp(Math.max(...sounds.map(({ ch }) => ch.length)), 1, 2);
      const fitting: Channels[] = [];
      for (const sound of sounds) {
        fitting.push(await resample(toChannels(sound.ch, channels), sound.sr, sr));
        busy.progress(0.5 + (0.5 * fitting.length) / files.length);
      }
      return { ...(await layInRow(fitting)), sr };
    });
    if (!joined.ch[0]?.length) throw new Error('There is no sound in them.');
    setAudio(joined.ch, joined.sr, `${nameOf(first)} (joined)`, {
      markers: joined.starts.slice(1),
      credits: allCredits(files),
    });
    await arrive('audio');
    const told = `Joined ${files.length} files. Markers show where each one starts.`;
    showToast([told, aboutCut(cut)].filter(Boolean).join(' '), cut.length > 0 ? 'warn' : '');
    return true;
  } catch (error) {
    await tellFailure(error, 'Could not open one of the files.');
    return false;
  }
}

/** One sound becomes the clip, several are joined. */
export async function openOrJoin(files: readonly SoundSource[]): Promise<boolean> {
  const [first, ...more] = files;
  if (!first) return false;
  if (more.length > 0) return joinFiles(files);
  if (first instanceof File) return openAudioFile(first);
  return openInEditor(first, first.name, `“${first.name}” opens in the editor.`);
}

/** Clips of fewer samples a second can't hold the treble of music. */
const DULL_BELOW = 32_000;

/** Puts sound into the clip, in place of the selection or at the cursor. */
export async function insertFiles(files: readonly SoundSource[]): Promise<void> {
  if (!A.ch) {
    await openOrJoin(files);
    return;
  }
  if (files.length === 0) return;
  await inTurn(async () => {
    const { ch, sr } = A;
    if (!ch) return;
    const target = insertionRange();
    let isDulled = false;
    const cut: SoundSource[] = [];
    try {
      const inserted = await withBusy('Inserting', async (busy) => {
        await yieldToEventLoop();
        const parts: Channels[] = [];
        for (const file of files) {
          const sound = await decoded(file);
          isDulled ||= sr < DULL_BELOW && sound.sr > sr;
          if (sound.isCut) cut.push(file);
          parts.push(await fitToClip(sound));
          busy.progress(parts.length / files.length);
        }
        return (await layInRow(parts)).ch;
      });
      const length = inserted[0]?.length ?? 0;
      if (length === 0) throw new Error('There is no sound in them.');
      if (await replaceRange(ch, target, inserted, 'Insert file', showNew(target, inserted))) {
        A.credits = allCredits([A, ...files]);
        if (A.isExample) {
          // With sound of their own in it, it is theirs to keep.
          A.isExample = false;
          scheduleSave();
        }
        const told = `Inserted ${formatTime(length / sr)}`;
        const dull = `It sounds duller here, since this clip holds only ${sr / 1000} kHz. Open both files at once to join them clearly.`;
        const flaws = [isDulled && dull, aboutCut(cut)].filter(Boolean).join(' ');
        showToast(flaws ? `${told}. ${flaws}` : told, cut.length > 0 ? 'warn' : '', undoToastAction);
      }
    } catch (error) {
      await tellFailure(error, 'Could not open that file.');
    }
  });
}

/** Lets the user pick files to insert. */
export async function pickAndInsert(): Promise<void> {
  await insertFiles(await pickFiles());
}

/** Lets the user pick files and opens them. Must be called from a press. */
export async function pickAndOpen(): Promise<void> {
  await openPicked(await pickFiles());
}

/**
 * Opens files that were picked; pictures go to their own editor. `then` runs when sound is open: that is how a tool gets
 * its file.
 */
export async function openPicked(files: File[], then?: () => void): Promise<void> {
  const other = files.every(isPicture)
    ? 'image'
    : !then && currentView() === 'home' && files.some(isVideo)
      ? 'video'
      : null;
  const taker = other && files.length > 0 ? fileTakers.find(other) : undefined;
  if (taker) {
    await taker.open(files, 'picked');
    return;
  }
  if (!(await openOrJoin(files)) || !then) return;
  await waitMs(FOLLOW_UP_MS);
  then();
}

export function openExample(): void {
  const { ch, sr } = makeExampleClip();
  setAudio(ch, sr, 'Example', { example: true });
}

export function installOpen(): void {
  openAudioFile.provide(openOne);
}
