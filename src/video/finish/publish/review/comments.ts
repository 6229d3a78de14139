/** What people have written about shared videos; a press leads to the moment that they mean. */
import { html, nothing } from 'lit-html';
import * as v from 'valibot';
import {
  confirmDialog,
  type DialogHandle,
  formatTime,
  go,
  icon,
  openDialog,
  showToast,
  withBusy,
} from '../../../../shell';
import { switchProject, vSeek } from '../../../core';
import { GD, gdAuthOnce } from '../drive/connection';
import { dropReview, myReviews, type ReviewLink } from './links';
import { closeCopy, reviewApi } from './share';

/**
 * Each link costs a request, and all go out together. `myReviews` lists the newest first, so older
 * links beyond these twelve aren't shown.
 */
const MOST = 12;

/**
 * A comment needs a time it can be placed at and a text. Without either it is dropped whole, while
 * a bad `name` or `done` is merely replaced.
 */
const Comment = v.object({
  t: v.pipe(v.number(), v.finite(), v.minValue(0)),
  name: v.fallback(v.string(), ''),
  text: v.string(),
  done: v.fallback(v.boolean(), false),
});
type Comment = v.InferOutput<typeof Comment>;

/** One comment that can't be read doesn't hide the others. */
const Comments = v.object({ comments: v.array(v.fallback(v.nullable(Comment), null)) });

export interface Reviewed {
  link: ReviewLink;
  /** `null` when they couldn't be fetched. */
  comments: Comment[] | null;
}

/**
 * Null means that the answer couldn't be used, an empty list that nobody has written yet;
 * `showReviews` words the two differently.
 */
export function readComments(answer: unknown): Comment[] | null {
  const read = v.safeParse(Comments, answer);
  return read.success ? read.output.comments.filter((comment) => comment !== null) : null;
}

/**
 * A refusal, a broken connection and a body that isn't JSON all end as null comments. One bad link
 * therefore doesn't make `Promise.all` in `vReviews` fail for the others.
 */
async function fetchComments(link: ReviewLink): Promise<Reviewed> {
  const answer = await fetch(reviewApi(`/${encodeURIComponent(link.id)}`))
    .then((response) => (response.ok ? response.json() : null))
    .catch(() => null);
  return { link, comments: readComments(answer) };
}

async function showMoment({ pid }: ReviewLink, { t }: Comment): Promise<void> {
  // The switch must be done before seeking, since the time belongs to the shared project. If it
  // doesn't succeed, nothing moves. A link without a project seeks in the one that is open.
  if (pid !== null && !(await switchProject(pid))) return;
  go('video');
  vSeek(t, true);
}

/** Tells the user when the link is still there. */
async function remove({ id, key, fileId, account }: ReviewLink): Promise<boolean> {
  // The copy is closed before the link is deleted. Should closing fail, the link stays in the list
  // with its key, and removal can be tried again. Older links have no `fileId` and skip this.
  if (fileId) {
    try {
      await gdAuthOnce();
      // Has to be checked before `closeCopy`, which takes "not found" for success: in another
      // account's Drive the copy could seem closed while it was still open to everyone.
      if (account && account !== GD.email) {
        showToast(`The video lies in the Drive of ${account}. Sign in there to turn the link off.`, 'warn');
        return false;
      }
      await closeCopy(fileId);
    } catch {
      showToast('Sign in to Google Drive to turn this link off. It still works.', 'warn');
      return false;
    }
  }
  const response = await fetch(reviewApi(`/${encodeURIComponent(id)}/remove`), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ key }),
  }).catch(() => null);
  // A 404 means that the service no longer has the link, so it is forgotten here too. Any other
  // refusal, or no answer at all, keeps it.
  if (response?.ok || response?.status === 404) {
    dropReview(id);
    showToast('Review link removed');
    return true;
  }
  showToast("Couldn't remove the link.", 'warn');
  return false;
}

async function askToRemove(all: readonly Reviewed[], link: ReviewLink): Promise<void> {
  const sure = await confirmDialog(
    'Remove this review link?',
    'People with the link can no longer watch or comment, and its comments are deleted. The video stays in your Google Drive.',
    'Remove',
  );
  const isGone = sure && (await withBusy('Removing the link', () => remove(link), { after: 300 }));
  // Found by identity, which works because the list hands on the very `link` object it was given.
  // After "Cancel" or a failure the full list opens again, with the comments already fetched;
  // after the last link has gone, nothing opens.
  const left = isGone ? all.filter((reviewed) => reviewed.link !== link) : all;
  if (left.length > 0) showReviews(left);
}

function showReviews(all: readonly Reviewed[]): void {
  const comment = (link: ReviewLink, given: Comment) => {
    // `dialog` is assigned only further down, which is fine because this runs on a click, after
    // the dialog has opened.
    const press = () => {
      dialog.close();
      void showMoment(link, given);
    };
    return html`<button class="rvc ${given.done ? 'done' : ''}" @click=${press}>
      <time>${formatTime(given.t, 1)}</time><b>${given.name || 'Someone'}</b><span>${given.text}</span>
      ${given.done ? icon('check') : nothing}</button>`;
  };
  // `toSorted` orders a copy by time and leaves the fetched list alone. With null comments both
  // `?.` expressions give undefined, and only the last paragraph appears.
  const block = ({ link, comments }: Reviewed) => {
    const { title, url } = link;
    return html`<section class="rvl">
      <header><h3>${title}</h3><a class="btn ghost" href=${url} target="_blank" rel="noopener">Open</a>
        <button class="btn ghost" title="Turn this link off and delete its comments"
          @click=${() => void askToRemove(all, link)}>Remove link</button></header>
      ${comments?.toSorted((a, b) => a.t - b.t).map((given) => comment(link, given))}
      ${comments?.length === 0 ? html`<p class="muted">No comments yet.</p>` : nothing}
      ${comments ? nothing : html`<p class="muted">The comments can't be loaded right now.</p>`}
    </section>`;
  };
  const dialog: DialogHandle = openDialog({
    title: 'Review comments',
    width: 560,
    body: html`${all.map(block)}<p class="hint">Click a comment to jump to that moment.</p>`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}

export async function vReviews(): Promise<void> {
  const links = myReviews().slice(0, MOST);
  if (links.length === 0) {
    showToast('Share a video for review first (Export → Share for review).');
    return;
  }
  showReviews(await withBusy('Loading comments', () => Promise.all(links.map(fetchComments)), { after: 300 }));
}
