/** Exports a project as a video file, from the press to what is said in the end. */
import {
  cancelled,
  countSaveAndNudge,
  embeddedHost,
  isUnreachable,
  saveBlob,
  showProgressModal,
  showToast,
} from '../../../shell';
import { exportedDocument, prepareRender } from '../operations';
import type { ExportOptions, VideoDocument } from '../types';
import { chooseFile, type Destination, growFile } from './destination';
import { isHeard, OPUS_IN_MP4, planExport } from './plan';
import { renderVideo } from './render';

/**
 * Resolves to `true` once the file is saved, to the Blob when `returnBlob` asked for one, to
 * 'cancel' after a stop, and to `null` when the file picker, the plan, the rendering or the saving
 * yields nothing.
 */
export async function runExport(
  options: ExportOptions,
  project: VideoDocument = exportedDocument(),
): Promise<true | Blob | 'cancel' | null> {
  const { name, container = 'mp4' } = options;
  const file = `${name}.${container}`;
  let stopped = false;
  let destination: Destination | null = null;
  try {
    // The picker needs the press that led here, so nothing is awaited before it.
    const toDisk = container === 'mp4' && options.stream && !options.returnBlob && !embeddedHost;
    if (toDisk) destination = await chooseFile(name);
  } catch {
    // A picker that throws ends the export without a message; no progress window is open yet.
    return null;
  }
  const own = options.ui
    ? null
    : showProgressModal(`Exporting ${file}`, () => {
        stopped = true;
      });
  const ui = options.ui ?? own;
  const tell = (fraction: number, status?: string) => ui?.set(options.pre?.(fraction) ?? fraction, status);
  // A stop comes from the window's own button or from the caller's `isCancelled`; `check` turns
  // either into a throw that unwinds the rendering.
  const isStopped = () => stopped || Boolean(options.isCancelled?.());
  const check = () => {
    if (isStopped()) throw cancelled();
  };
  try {
    await prepareRender(project);
    const plan = await planExport(options, project);
    if (!plan) {
      own?.close();
      await destination?.abandon();
      return null;
    }
    // Bits per second times seconds, over 8: 8,000,000 for the pictures and 192,000 for sound make
    // 61,440,000 bytes a minute. The sound's part is counted even when the plan has none.
    const bytes = ((plan.bitrate + 192_000) * (plan.to - plan.from)) / 8;
    // A file picked above is kept; otherwise one is made here, once the plan has given its size.
    destination ??= await growFile(`video/${container}`, bytes, options.returnBlob ? 'media' : 'export');
    const finished = await renderVideo({ plan, options, project, destination, tell, check });
    own?.close();
    // The word on the saved file comes with it.
    const isOpus = container === 'mp4' && plan.audio?.mux === 'opus' && isHeard(project);
    if (isOpus && !options.returnBlob) showToast(OPUS_IN_MP4, 'tip');
    // `null` means that the file already lies where it was picked, so there is nothing left to
    // save.
    if (!finished) {
      showToast(`Saved ${file}`);
      countSaveAndNudge();
      return true;
    }
    if (options.returnBlob) return finished;
    return (await saveBlob(file, finished)) ? true : null;
  } catch (error) {
    own?.close();
    // `renderVideo` gives up only its writer when it fails; the destination is given up here, if
    // there is one yet.
    await destination?.abandon();
    // Encoders and files that break off say "aborted" as well.
    if (isStopped()) {
      if (!options.ui) showToast('Export cancelled.');
      return 'cancel';
    }
    showToast(exportProblem(error), 'warn');
    return null;
  }
}

function exportProblem(error: unknown): string {
  if (isUnreachable(error)) return 'The video exporter could not load. Check your connection.';
  return `Export failed: ${error instanceof Error ? error.message : String(error)}`;
}
