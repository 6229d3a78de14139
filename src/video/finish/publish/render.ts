/** What all ways of posting a video have in common. */
import { cancelled, embeddedHost, Failure, type ProgressModal, SITE_HOST, showToast } from '../../../shell';
import { type ExportOptions, vDuration, vExportRun, vPause } from '../../core';

/** The part of the progress that belongs to rendering. */
export const RENDERED = 0.6;

/** Whether there is something to post, and a place from which it can be; tells why not. */
export function canPost(what: string): boolean {
  if (embeddedHost) showToast(`${what} on ${SITE_HOST}.`);
  else if (vDuration() === 0) showToast('Add a video first.');
  else {
    vPause();
    return true;
  }
  return false;
}

/** The finished video. Fails with "render" when the user has been told why there is none. */
export async function renderVideo(
  dialog: Omit<ProgressModal, 'close'>,
  signal: AbortSignal,
  options: Pick<ExportOptions, 'name' | 'res' | 'q'>,
): Promise<Blob> {
  const file = await vExportRun({
    ...options,
    fps: 30,
    codec: 'avc',
    lufs: -14,
    returnBlob: true,
    ui: dialog,
    isCancelled: () => signal.aborted,
    pre: (fraction) => RENDERED * fraction,
    label: 'Rendering',
  });
  if (file instanceof Blob) return file;
  throw file === 'cancel' ? cancelled() : new Failure('render');
}
