/** Puts a small copy of the video where friends can watch it and write what they think of each moment. */
import { html } from 'lit-html';
import * as v from 'valibot';
import {
  cleanFileName,
  copyField,
  Failure,
  failureCode,
  fieldRow,
  fmtPercent,
  isCancel,
  linkField,
  openDialog,
  SERVICES,
  showToast,
} from '../../../../shell';
import { VX, vDuration } from '../../../core';
import { DriveUpload, driveFetch, driveJson, ensureFolder, GD, gdAuthOnce, whyNot } from '../drive/connection';
import { canPost, RENDERED, renderVideo } from '../render';
import { withSecondChance } from '../second-chance';
import { keepReview, type ReviewLink } from './links';

/**
 * `path` brings its own slash, and its variable parts must already be encoded, as the callers in
 * the comments do.
 */
export const reviewApi = (path = '') => `${SERVICES}/api/review${path}`;

/**
 * The id goes into the link's path as it is, so anything but letters, digits, "_" and "-" is
 * refused.
 */
const Registered = v.object({ id: v.pipe(v.string(), v.regex(/^[\w-]+$/)), key: v.string() });

async function register(fileId: string, title: string): Promise<v.InferOutput<typeof Registered>> {
  const response = await fetch(reviewApi(), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ fileId, title, author: GD.name, dur: vDuration() }),
  }).catch((error: unknown) => {
    throw new Failure('network', { cause: error });
  });
  // A body that isn't JSON becomes null, fails the schema and ends as "api", like a refusal.
  // "network" is kept for a request that got no answer.
  const answer = v.safeParse(Registered, await response.json().catch(() => null));
  if (!response.ok || !answer.success) throw new Failure('api');
  return answer.output;
}

/** The id of Drive's permission for everybody who knows the address. */
const ANYONE = 'anyoneWithLink';
const permissionsOf = (fileId: string) => `drive/v3/files/${encodeURIComponent(fileId)}/permissions`;

/** From now on only its owner can watch the copy. */
export async function closeCopy(fileId: string): Promise<void> {
  // A permission or file that no longer exists counts as closed, so this can be called twice.
  // Other failures go on to the caller.
  await driveFetch(`${permissionsOf(fileId)}/${ANYONE}`, { method: 'DELETE' }).catch((error: unknown) => {
    if (!['notFound', 'http 404'].includes(failureCode(error))) throw error;
  });
}

async function share(title: string): Promise<ReviewLink> {
  // Taken before anything is awaited, so the link names the project that was open at the start.
  const { pid } = VX;
  // These three lie outside the callback so that a further run of it goes on from what is done. If
  // the connection breaks during the upload, `file` and `upload` are already set, and nothing is
  // rendered again.
  let file: Blob | undefined;
  let upload: DriveUpload | undefined;
  let fileId: string | undefined;
  return withSecondChance(
    'Making the review link',
    async (dialog, signal) => {
      file ??= await renderVideo(dialog, signal, { name: title, res: '720', q: 'std' });
      dialog.set(RENDERED, 'Uploading to your Drive…');
      // The inner `ensureFolder` has to finish first, since its result is the parent of "Reviews".
      upload ??= new DriveUpload(file, {
        name: `${cleanFileName(title) || 'My video'}.mp4`,
        appProperties: { velmoran: 'review' },
        parents: [await ensureFolder('Reviews', await ensureFolder('Velmoran'))],
      });
      // Rendering has filled the bar to 0.6; half of the upload brings it to 0.775 and all of it
      // to 0.95. The rest is left for the steps below.
      fileId ??= await upload.run(signal, (fraction) =>
        dialog.set(RENDERED + 0.35 * fraction, `Uploading… ${fmtPercent(fraction)}`),
      );
      // The last point at which cancelling needs no cleaning up of permissions, as the copy hasn't
      // been opened to others yet.
      signal.throwIfAborted();
      await driveJson(permissionsOf(fileId), { json: { role: 'reader', type: 'anyone' } });
      try {
        const { id, key } = await register(fileId, title);
        // Nobody would know the link any more, nor that it can be turned off.
        signal.throwIfAborted();
        // `URL` needs a full address as its base, and `location.href` serves when `SERVICES` is
        // empty. The leading slash replaces whatever path the base has.
        const url = new URL(`/r/${id}`, SERVICES || location.href).href;
        return { id, key, title, url, made: Date.now(), pid, fileId, account: GD.email };
      } catch (error) {
        // Without a link that the user knows of, the copy must not stay open. A failure to close
        // it is swallowed so that the first error reaches the caller. `fileId` is kept, so another
        // run opens the same copy again.
        await closeCopy(fileId).catch(() => {});
        throw error;
      }
    },
    gdAuthOnce,
  );
}

function showLink({ url }: ReviewLink): void {
  openDialog({
    title: 'Review link ready',
    width: 460,
    body: html`${linkField('rvU', url)}
      <p class="hint">Send this to anyone. Their comments show up under Export → Review comments.</p>`,
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Copy link',
        cls: 'primary',
        async onClick(_, overlay) {
          if (await copyField(overlay.querySelector('#rvU'))) showToast('Link copied');
        },
      },
    ],
  });
}

async function make(title: string): Promise<void> {
  // Signing in has its own `try`, so that its failure gets a message of its own and nothing is
  // rendered before it.
  try {
    await gdAuthOnce();
  } catch {
    showToast('Sign in to Google Drive to share a review link.', 'warn');
    return;
  }
  try {
    const link = await share(title);
    // Kept before it is shown: the stored key is what allows the link to be turned off later.
    keepReview(link);
    showLink(link);
  } catch (error) {
    // Whoever cancelled needs no message, and after "render" the user has already been told.
    if (isCancel(error) || failureCode(error) === 'render') return;
    showToast(whyNot(error, "Couldn't make the review link."), 'warn');
  }
}

export function vShareReview(): void {
  // Tells the user why it can't go on, and otherwise pauses the playback.
  if (!canPost('Review links work')) return;
  openDialog({
    title: 'Share for review',
    width: 460,
    sub: 'Velmoran makes a 720p copy, puts it in your Google Drive and gives you a link. People who open it can watch and leave comments at exact moments, without an account.',
    body: fieldRow(
      'Title',
      html`<input type="text" id="rvT" maxlength="100" .value=${VX.pname || 'My video'}>`,
      'rvT',
    ),
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Make the link',
        cls: 'primary',
        onClick(close, overlay) {
          // Read before the dialog closes. A title of nothing but spaces is trimmed to an empty
          // one and becomes "My video".
          const title = overlay.querySelector<HTMLInputElement>('#rvT')?.value.trim() || 'My video';
          close();
          void make(title);
        },
      },
    ],
  });
}
