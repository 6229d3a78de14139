/** The same automatic edit for many videos, each of which is saved as a file. */
import { html } from 'lit-html';
import {
  type Choice,
  cleanMediaName,
  counted,
  failureCode,
  isCancel,
  openDialog,
  pickFiles,
  saveBlob,
  selectRow,
  showToast,
  withProgress,
  zipMany,
} from '../../shell';
import {
  emptyDocument,
  newClip,
  type OutputSize,
  releaseMedia,
  type VideoDocument,
  vExportRun,
  vPause,
} from '../../video/core';
import { importSeen } from '../import-seen';
import type { MakeTools } from '../templates/apply';
import { autoEditForm } from './auto/form';
import { type AutoEditOptions, autoEditOptions, SOCIAL_LUFS } from './auto/options';
import { autoEdit } from './auto/run';
import { type Missing, withoutText } from './missing';

/**
 * The values are handed to the export as the output size, so they have to be sizes it knows.
 */
const QUALITIES: readonly Choice[] = [
  ['1080', '1080p'],
  ['720', '720p (faster)'],
];

/**
 * Holds the name and data under the keys with which several videos go straight into the zip.
 */
interface FinishedVideo {
  name: string;
  data: Blob;
  missing: readonly Missing[];
}

interface Job {
  options: AutoEditOptions;
  res: OutputSize;
}

/** Edits and exports one file, without touching the open video. `label` tells which one it is. Fails as `importSeen` does. */
async function editFile(
  file: File,
  { options, res }: Job,
  label: string,
  { report, signal }: MakeTools,
): Promise<FinishedVideo> {
  report(0, `${label}: Opening…`);
  // Each file gets a document of its own, so files can't affect each other and there is nothing to
  // undo.
  const project: VideoDocument = { ...emptyDocument(), bg: '#000000' };
  try {
    const media = await importSeen(file, signal);
    project.media.set(media.id, media);
    // The picture must be more than a tenth taller than wide to start as tall: 1080 by 1920 does,
    // as 1920 is over 1188, while a square starts as wide. With "keep" this is the final shape.
    project.aspect = media.height > 1.1 * media.width ? '9:16' : '16:9';
    project.v1 = [newClip(media, 'v1')];
    // Editing takes the first half of a file's progress: 0.78 from the music step becomes 0.39.
    const tell = (fraction: number, text: string) => report(fraction / 2, `${label}: ${text}`);
    const missing = await autoEdit(options, project, { report: tell, signal });
    const name = cleanMediaName(media.name);
    const made = await vExportRun(
      {
        name,
        res,
        fps: 30,
        q: 'high',
        codec: 'avc',
        lufs: options.lufs ? SOCIAL_LUFS : null,
        returnBlob: true,
        ui: {
          // Texts that already begin with the label are passed on as they are, so it isn't shown
          // twice.
          set: (fraction, text = '') => report(fraction, text.startsWith(label) ? text : `${label}: ${text}`),
        },
        // Puts the fraction into the second half, after the editing: 0.4 becomes 0.7.
        pre: (fraction) => 0.5 + fraction / 2,
        label,
        isCancelled: () => signal.aborted,
      },
      project,
    );
    // Checked before the result is, so that a cancelled export counts as a cancel and not as a
    // file that failed.
    signal.throwIfAborted();
    if (!(made instanceof Blob)) throw new Error(`${file.name} couldn't be exported`);
    return { name: `${name} (edited).mp4`, data: made, missing };
  } finally {
    // Runs after a failure too, and covers whatever the edit added to the project's media, such as
    // music, so that files don't pile up in memory during a long batch.
    for (const media of project.media.values()) releaseMedia(media);
  }
}

/** One video as it is, several together. */
async function save(videos: readonly FinishedVideo[]): Promise<boolean> {
  // With no finished videos this answers false and saves nothing.
  const [only] = videos;
  if (videos.length === 1) return saveBlob(only!.name, only!.data);
  return videos.length > 0 && saveBlob('Velmoran videos.zip', await zipMany(videos));
}

/** "3 videos edited and saved", and what they had to do without. */
function savedText(videos: readonly FinishedVideo[]): string {
  // If one of three videos lacks something, the text reads "3 videos edited and saved, 1 of them"
  // and then what is missing. If all of them do, "but" stands in place of the number.
  const lacking = videos.filter(({ missing }) => missing.length > 0);
  const text = `${counted(videos.length, 'video')} edited and saved`;
  if (lacking.length === 0) return text;
  const who = lacking.length < videos.length ? `${lacking.length} of them` : 'but';
  return `${text}, ${who} ${withoutText(lacking.flatMap(({ missing }) => missing))}`;
}

const quoted = (names: readonly string[]) => names.map((name) => `“${name}”`).join(', ');

async function run(files: readonly File[], job: Job): Promise<void> {
  const finished: FinishedVideo[] = [];
  const unseen: string[] = [];
  const failed: string[] = [];
  const { length } = files;
  let isCancelled = false;
  try {
    await withProgress(`Editing ${counted(length, 'video')}`, async ({ set }, signal) => {
      for (const [i, file] of files.entries()) {
        // Each file has an equal share of the bar: the second of four, half done, gives (1 + 0.5)
        // / 4 = 0.375.
        const report = (fraction: number, text: string) => set((i + fraction) / length, text);
        try {
          finished.push(await editFile(file, job, `Video ${i + 1} of ${length}`, { report, signal }));
        } catch (error) {
          // Only a cancel leaves the loop. Any other failure is noted under the file's name, and
          // the next file has its turn.
          if (isCancel(error)) throw error;
          // A file without a picture is an expected case with a message of its own, so it isn't
          // logged as an error.
          const isUnseen = failureCode(error) === 'unseen';
          if (!isUnseen) console.error('[batch video]', error);
          (isUnseen ? unseen : failed).push(file.name);
        }
      }
    });
  } catch (error) {
    if (!isCancel(error)) throw error;
    isCancelled = true;
  }
  // Whatever ended it: somebody has waited for those that are done.
  const isSaved = await save(finished);
  const left = [
    unseen.length > 0 && `${quoted(unseen)} ${unseen.length > 1 ? 'have' : 'has'} only sound, no picture.`,
    failed.length > 0 && `${quoted(failed)} couldn't be edited.`,
  ].filter(Boolean);
  // False when the batch ran to its end but nothing was saved; then only the files left out are
  // told. The full stop is added only where another sentence follows.
  const done = isCancelled
    ? `Batch cancelled.${isSaved ? ` Saved ${counted(finished.length, 'finished video')}.` : ''}`
    : isSaved && `${savedText(finished)}${left.length > 0 ? '.' : ''}`;
  // After a cancel the message doesn't list missing parts, so they don't turn it into a warning
  // either.
  const isLacking = left.length > 0 || (!isCancelled && finished.some(({ missing }) => missing.length > 0));
  const told = [done, ...left].filter(Boolean).join(' ');
  if (told) showToast(told, isLacking ? 'warn' : '');
}

export function vBatch(): void {
  vPause();
  const options = autoEditOptions();
  let files: readonly File[] = [];
  let res = '1080';
  const choose = async () => {
    const chosen = await pickFiles({ accept: 'video/*' });
    // Closing the picker without a choice keeps the earlier files; a new choice replaces them.
    if (chosen.length > 0) files = chosen;
    dialog.update();
  };
  // A function, so that each redraw of the dialog shows the quality chosen last.
  const quality = () =>
    selectRow('bvRes', 'Quality', QUALITIES, res, (value) => {
      res = value;
    });
  const dialog = openDialog({
    title: 'Batch video',
    sub: 'Pick several videos. Each one gets the same edit and is saved as its own MP4.',
    width: 540,
    body: () => html`<div class="btnrow"><button class="btn" id="bvPick" @click=${choose}>Choose videos</button>
        <span class="muted" role="status">${files.length === 0 ? 'No videos chosen' : `${counted(files.length, 'video')} chosen`}</span></div>
      ${autoEditForm(options, () => dialog.update(), quality())}`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Edit and export all',
        id: 'bvGo',
        cls: 'primary',
        onClick(close) {
          // Checked before closing, so the dialog stays open with its choices when there is
          // nothing to edit.
          if (files.length === 0) {
            showToast('Choose some videos first.');
            return;
          }
          close();
          void run(files, { options, res: res as OutputSize });
        },
      },
    ],
  });
}
