/** Makes a master file, from the press to what is said in the end. */
import {
  cleanMediaName,
  counted,
  failureCode,
  isCancel,
  isUnreachable,
  saveBlob,
  showToast,
  withProgress,
} from '../../../../shell';
import {
  clearDownloadedExports,
  exportedDocument,
  exportedPart,
  forgetSounds,
  formatTimecode,
  frameRate,
  VX,
  vOutSize,
  vPause,
} from '../../../core';
import { prepareFfmpeg } from '../ffmpeg/engine';
import {
  MASTER_CODECS,
  type MasterKey,
  type MasterSize,
  masterBitDepth,
  masterMegabytes,
  masterName,
  reelCount,
  reelRanges,
} from './codecs';
import { canDeepColour } from './deep-colour';
import { renderMasterDeep } from './render-deep';
import { renderMasterStd } from './render-std';

export interface MasterChoice {
  key: MasterKey;
  size: MasterSize;
  /** Only the part between the in and out points. */
  range: boolean;
  surround: boolean;
}

type Job = { signal: AbortSignal; tell(fraction: number, status?: string): void };

/**
 * The reel's text goes between name and ending, as in "My video - Reel 2.mov".
 */
function fileName(key: MasterKey, reel = ''): string {
  return `${cleanMediaName(VX.pname || 'My video')}${reel}.${MASTER_CODECS[key].container}`;
}

/** The timeline of a master starts with the first hour. */
const startOf = (from: number) => formatTimecode(from, frameRate(), 1);

/** Reels that are saved stay saved, whatever becomes of the next. */
async function makeDeep(
  { key, size, range, surround }: MasterChoice,
  { signal, tell }: Job,
): Promise<string | null> {
  const rate = frameRate();
  const [from, to] = exportedPart(range);
  // At 1920 × 1080 and 29.97 frames, 100 seconds of 'phq' are 2750 MB, which makes 3 reels.
  const reels = reelCount(masterMegabytes(key, vOutSize(size), rate, to - from));
  // Every reel is rendered from this one object. The copy is shallow: lists and clips inside it
  // are still shared with the exported document.
  const project = { ...exportedDocument() };
  for (const [i, part] of reelRanges(from, to, reels, rate).entries()) {
    const label = reels > 1 ? `Reel ${i + 1} of ${reels} · ` : '';
    const file = await renderMasterDeep({
      key,
      size,
      range: part,
      surround,
      project,
      signal,
      // Each reel fills an equal share of the bar: the second of three, half done, stands at (1 +
      // 0.5) / 3 = 0.5. A missing status stays missing and gets no label.
      tell: (fraction, status) => tell((i + fraction) / reels, status && label + status),
    });
    // A reel is saved before the next is rendered. If saving gives nothing back, the remaining
    // reels are skipped, and null keeps the closing message away.
    if (!(await saveBlob(fileName(key, reels > 1 ? ` - Reel ${i + 1}` : ''), file))) return null;
  }
  // Looks through all of the project's media, whether or not the exported part uses them.
  const copies = [...VX.media.values()].filter(({ kind, pro, proFile }) => kind === 'video' && pro && !proFile);
  const clips = counted(copies.length, 'clip');
  const hint =
    copies.length > 0 ? ` ${clips} came from edit copies; relink the camera files for full quality.` : '';
  return `${masterName(key)} master saved: graded in 16-bit float, ${masterBitDepth(key)}-bit file, starts at ${startOf(from)}.${hint}`;
}

/**
 * Surround isn't taken over here: this way has no use for it.
 */
async function makeStandard({ key, size, range }: MasterChoice, { signal, tell }: Job): Promise<string | null> {
  const file = await renderMasterStd(key, size, range, signal, tell);
  const isSaved = await saveBlob(fileName(key), file);
  return isSaved ? `${masterName(key)} master saved. It starts at ${startOf(exportedPart(range)[0])}.` : null;
}

export async function makeMaster(choice: MasterChoice): Promise<void> {
  vPause();
  // The engines need the room more.
  forgetSounds();
  try {
    // What the callback returns is the closing message, or null if there is nothing to say. The
    // converter is made ready first, as both ways of rendering follow it.
    const said = await withProgress(`Making ${MASTER_CODECS[choice.key].label}`, async ({ set }, signal) => {
      await clearDownloadedExports();
      await prepareFfmpeg(set);
      const job: Job = { signal, tell: set };
      if (!canDeepColour()) return makeStandard(choice, job);
      // Only the deep way has a second try. An error from makeStandard, also when it is called by
      // fallBack, goes on to the catch below.
      return makeDeep(choice, job).catch((error) => fallBack(error, choice, job));
    });
    if (said) showToast(said);
  } catch (error) {
    // Whoever cancels knows it already, so no message is shown.
    if (isCancel(error)) return;
    const other = "Couldn't make the master file. Try a lighter format or a shorter part.";
    showToast(obstacle(error) ?? other, 'warn');
  }
}

/** What keeps every master from being made, however light it is. */
function obstacle(error: unknown): string | null {
  // Null means that the cause is unknown, and then another way of rendering may still succeed. A
  // code such as QuotaExceededError matches the pattern below, whatever its capitals.
  if (isUnreachable(error)) return "The pro converter couldn't be loaded. Check your connection and try again.";
  if (!/quota|space/i.test(failureCode(error))) return null;
  return 'There is no room left for the master file. Free some space, or pick a lighter format.';
}

function fallBack(error: unknown, choice: MasterChoice, job: Job): Promise<string | null> {
  // The signal is asked as well, since work that is broken off can fail with an error that doesn't
  // look like a cancel. An obstacle would stop the standard way too. Thrown inside the catch
  // handler, the error rejects the promise and reaches makeMaster's own catch.
  if (isCancel(error) || job.signal.aborted || obstacle(error)) throw error;
  console.error('[deep master]', error);
  showToast("Couldn't make the deep-colour master, so it was made the standard way.", 'warn');
  return makeStandard(choice, job);
}
