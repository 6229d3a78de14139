/** Works through the files one at a time, so that only one lies in memory as sound. */
import {
  askBeforeClosing,
  cleanFileName,
  drawView,
  formatTime,
  saveBlob,
  showToast,
  waitMs,
  yieldToEventLoop,
  type ZipEntry,
  zipMany,
} from '../../shell';
import {
  aboutCut,
  aboutUnreadSound,
  decodeAudioFile,
  type ExportFormat,
  encodeAs,
  fitForFile,
  formatExtension,
} from '../dsp';
import { type BatchFile, BX, batchChoice } from './state';
import { bxStep, offeredSteps } from './steps';

/**
 * Carries the label beside id and setting so that steps left out by a cancel can be named in the
 * status.
 */
type ChosenStep = readonly [id: string, setting: string, label: string];

interface Processed {
  data: Blob;
  /** What the list says of it. */
  status: string;
  /** A cancel has left steps out. */
  isStopped: boolean;
  isCut?: boolean;
}

/** The full bar stays a moment, to be seen. */
const BAR_REST_MS = 800;

/** A name that no file of this run has yet, however it is written. */
export function distinctName(base: string, extension: string, taken: Set<string>): string {
  let name = `${base}.${extension}`;
  // Names are compared in lower case: after "talk.mp3", a file called "Talk" becomes "Talk
  // (2).mp3", the next one "(3)".
  for (let n = 2; taken.has(name.toLowerCase()); n++) name = `${base} (${n}).${extension}`;
  taken.add(name.toLowerCase());
  return name;
}

/**
 * Drops just the last extension, so "talk.v2.wav" keeps "talk.v2"; a name that is empty after
 * cleaning becomes "audio".
 */
const baseOf = (file: File) => cleanFileName(file.name.replace(/\.[^.]*$/, '')) || 'audio';

/**
 * The order is that of the offered steps, not of ticking. Settings are copied out here, so a
 * change made during a run doesn't reach it.
 */
function chosenSteps(): ChosenStep[] {
  return offeredSteps()
    .filter(({ id }) => batchChoice.steps.has(id))
    .map(({ id, value = '', label }) => [id, batchChoice.settings.get(id) ?? value, label]);
}

async function processFile(
  file: File,
  steps: readonly ChosenStep[],
  format: ExportFormat,
  progress: (fraction: number) => void,
): Promise<Processed> {
  let { ch, sr, isCut } = await decodeAudioFile(file);
  // Every step and the encoding count alike: nobody knows beforehand which takes longest.
  const share = 1 / (steps.length + 1);
  let done = 0;
  for (const [id, setting] of steps) {
    // With three steps a share is 0.25, so the second step at its half reports (1 + 0.5) * 0.25 =
    // 0.375.
    ch = await bxStep(id, setting, ch, sr, (part) => progress((done + part) * share));
    done++;
    // Looked at after counting the finished step: a cancel during the last one leaves nothing
    // missing, and the file still counts as done.
    if (BX.cancel) break;
  }
  const missing = steps.slice(done).map(([, , label]) => label);
  const isStopped = missing.length > 0;
  const { sounds, quieter } = await fitForFile([ch], format);
  // Fills the last share: with three steps it goes from 0.75 to 1. A stopped file is encoded too,
  // with the steps it got, and the bar jumps ahead.
  const encoding = (part: number) => progress(1 - share * (1 - part));
  const data = await encodeAs(format, sounds[0]!, sr, { title: baseOf(file) }, encoding);
  const status = [
    isStopped ? 'Stopped' : 'Done',
    formatTime((ch[0]?.length ?? 0) / sr, 0),
    isStopped && `not done: ${missing.join(', ')}`,
    quieter,
  ];
  return { data, status: status.filter(Boolean).join(' · '), isStopped, isCut };
}

/** Starts the run; while one runs, asks it to stop. */
export async function runBatch(): Promise<void> {
  if (BX.running) {
    BX.cancel = true;
    drawView('batch');
    return;
  }
  // Adding files puts a new array into BX, so those added during a run stay out of this loop. The
  // entries themselves are shared, which is how their status reaches the list.
  const files: readonly BatchFile[] = BX.files;
  if (files.length === 0) return;
  const steps = chosenSteps();
  const { format } = batchChoice;
  const names = new Set<string>();
  const written: { name: string; data: Blob }[] = [];
  const failed: [File, unknown][] = [];
  const cut: File[] = [];
  const tell = (entry: BatchFile, status: string, cls: BatchFile['cls']) => {
    Object.assign(entry, { status, cls });
    drawView('batch');
  };

  const stay = askBeforeClosing();
  // Set before the first await, so that a second call finds the run and cancels it instead of
  // starting another.
  Object.assign(BX, { running: true, cancel: false, progress: 0 });
  for (const entry of files) tell(entry, 'Waiting', '');
  for (const [index, entry] of files.entries()) {
    if (BX.cancel) {
      tell(entry, 'Skipped', 'err');
      // Goes on rather than leaving the loop, so that each remaining file is marked as skipped.
      continue;
    }
    const progress = (fraction: number) => {
      // The third of four files at its half gives (2 + 0.5) / 4 = 0.625.
      BX.progress = (index + fraction) / files.length;
      drawView('batch');
    };
    tell(entry, 'Working…', 'run');
    await yieldToEventLoop();
    try {
      const { data, status, isStopped, isCut } = await processFile(entry.file, steps, format, progress);
      if (isCut) cut.push(entry.file);
      // The name is taken once the processing has succeeded, so a failed file uses up no number.
      written.push({ name: distinctName(baseOf(entry.file), formatExtension(format), names), data });
      tell(entry, status, isStopped ? 'err' : 'ok');
    } catch (error) {
      // One bad file doesn't end the run; its error is kept for the message at the end.
      failed.push([entry.file, error]);
      tell(entry, "Couldn't process", 'err');
    }
    progress(1);
  }
  Object.assign(BX, { running: false, cancel: false });
  drawView('batch');
  void waitMs(BAR_REST_MS).then(() => {
    // A new run may have begun during the rest, and the bar is then its own.
    if (BX.running) return;
    BX.progress = null;
    drawView('batch');
  });
  // The hold on closing is released even when saving fails.
  await save(written).finally(stay);
  // In a long list nobody would see it.
  const nothing = 'Nothing was processed.';
  const damage = (which: string) => (written.length > 0 ? `${which} couldn't be processed.` : nothing);
  const flaws = [await aboutUnreadSound(failed, damage), aboutCut(cut)].filter(Boolean).join(' ');
  if (flaws || written.length === 0) showToast(flaws || nothing, 'warn');
}

/**
 * A single result is saved as it is, several go into one archive, and none saves nothing.
 */
async function save(written: readonly (ZipEntry & { data: Blob })[]): Promise<void> {
  const [first, ...more] = written;
  if (!first) return;
  await (more.length === 0
    ? saveBlob(first.name, first.data)
    : saveBlob('Velmoran batch.zip', await zipMany(written)));
}
