/** Posts the video to the user's TikTok account, or puts it into their drafts. */
import { html, nothing } from 'lit-html';
import * as v from 'valibot';
import {
  failureCode,
  fieldRow,
  formatTime,
  isCancel,
  openDialog,
  outsideLink,
  readSetting,
  SITE_HOST,
  safeAddress,
  showToast,
  TIKTOK,
  withBusy,
  writeSetting,
} from '../../../../shell';
import { VX, vDuration } from '../../../core';
import { canPost } from '../render';
import { isSignedIn, ttApi, ttForget, ttSignIn } from './account';
import {
  Creator,
  emptyPost,
  isPaid,
  type PrivacyLevel,
  type TikTokPost,
  TT_ERRORS,
  TT_PRIVACY,
  whatIsMissing,
} from './form';
import { type Status, sendToTikTok } from './send';

const KEY = 'velmoran.ttform';
const Form = v.object({ footer: v.optional(v.fallback(v.string(), ''), '') });
const LONGEST = 600;

/** Captions of posts that didn't go out, by project: whoever tries again finds them. */
const unsent = new Map<string | null, string>();

async function signIn(signing: Promise<string>): Promise<void> {
  try {
    await signing;
  } catch (error) {
    const code = failureCode(error);
    if (code === 'popup') showToast(`Allow pop-ups for ${SITE_HOST} to sign in with TikTok.`, 'warn');
    else if (code !== 'closed') showToast("Couldn't sign in to TikTok.", 'warn');
    return;
  }
  await ttPostDialog();
}

export function vPostTikTok(): void {
  if (!canPost('Posting works')) return;
  if (isSignedIn()) {
    void ttPostDialog();
    return;
  }
  openDialog({
    title: 'Post to TikTok',
    width: 420,
    body: html`<p class="muted">Sign in with TikTok so Velmoran can post this video to your account.</p>
      <p class="hint">Velmoran only posts when you press Post. See our ${outsideLink('/privacy', 'privacy policy')}.</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Continue with TikTok',
        cls: 'primary',
        onClick(close) {
          // The window opens only out of this press.
          const signing = ttSignIn();
          close();
          void signIn(signing);
        },
      },
    ],
  });
}

async function ttPostDialog(): Promise<void> {
  let creator: Creator;
  try {
    creator = v.parse(
      Creator,
      await withBusy('Checking your TikTok account', () => ttApi('creator'), { after: 300 }),
    );
  } catch (error) {
    const code = failureCode(error);
    if (code === 'access_token_invalid') {
      ttForget();
      vPostTikTok();
    } else showToast(TT_ERRORS[code] ?? "Couldn't reach TikTok. Try again in a moment.", 'warn');
    return;
  }
  showForm(creator);
}

function preview(): string {
  const canvas = document.getElementById('vPrev');
  try {
    return canvas instanceof HTMLCanvasElement ? canvas.toDataURL('image/jpeg', 0.7) : '';
  } catch {
    return '';
  }
}

function showForm(creator: Creator): void {
  const limit = creator.max_video_post_duration_sec || LONGEST;
  const length = vDuration();
  const tooLong = length > limit;
  const picture = preview();
  const width = ['9:16', '4:5', '3:4'].includes(VX.aspect) ? 96 : 150;
  const post = emptyPost(unsent.get(VX.pid) ?? readSetting(KEY, Form, { footer: '' }).footer);
  const change = (more: Partial<TikTokPost>) => {
    Object.assign(post, more);
    if (isPaid(post) && post.privacy === 'SELF_ONLY') post.privacy = '';
    dialog.update();
  };
  type Flag = 'comment' | 'duet' | 'stitch' | 'promotes' | 'own' | 'paid';
  const tick = (id: string, key: Flag, label: unknown, disabled = false) =>
    html`<label class="check"><input type="checkbox" id=${id} .checked=${post[key]} ?disabled=${disabled}
      @change=${(event: Event) => change({ [key]: (event.target as HTMLInputElement).checked })}>${label}</label>`;
  const mode = (draft: boolean, label: string) =>
    html`<label class="check"><input type="radio" name="ttMode" value=${draft ? 'draft' : 'post'} .checked=${post.draft === draft}
      @change=${() => change({ draft })}>${label}</label>`;
  const levels = () =>
    html`<select id="ttP" @change=${(event: Event) => change({ privacy: (event.target as HTMLSelectElement).value as PrivacyLevel })}>
      <option value="" disabled .selected=${post.privacy === ''}>Choose…</option>
      ${(Object.keys(TT_PRIVACY) as PrivacyLevel[])
        .filter((level) => creator.privacy_level_options.includes(level))
        .map(
          (level) =>
            html`<option value=${level} ?disabled=${level === 'SELF_ONLY' && isPaid(post)} .selected=${post.privacy === level}>${TT_PRIVACY[level]}</option>`,
        )}
    </select>`;
  const music = outsideLink(
    `${TIKTOK}/legal/page/global/music-usage-confirmation/en`,
    'Music Usage Confirmation',
  );
  const branded = outsideLink(`${TIKTOK}/legal/page/global/bc-policy/en`, 'Branded Content Policy');
  const agreement = () =>
    post.draft
      ? html`By sending, you agree to TikTok's ${music}.`
      : html`By posting, you agree to TikTok's ${isPaid(post) ? html`${branded} and ` : nothing}${music}. After you post, TikTok may take a few minutes to process the video before it shows on your profile.`;
  const details = () => html`
    ${fieldRow(
      'Caption',
      html`<textarea id="ttT" rows="3" maxlength="2200" placeholder="Say something about your video. Add #hashtags and @mentions."
        .value=${post.caption} @input=${(event: Event) => {
          post.caption = (event.target as HTMLTextAreaElement).value;
        }}></textarea>`,
      'ttT',
    )}
    ${fieldRow('Who can see this video', levels(), 'ttP')}
    ${isPaid(post) ? html`<p class="hint">Branded content can't be private, so “Only me” is turned off.</p>` : nothing}
    <fieldset class="ttset"><legend>Let people</legend>
      ${tick('ttC', 'comment', 'Comment', creator.comment_disabled)}
      ${tick('ttD', 'duet', 'Duet', creator.duet_disabled)}
      ${tick('ttS', 'stitch', 'Stitch', creator.stitch_disabled)}</fieldset>
    ${tick('ttCC', 'promotes', 'This video promotes a brand, product or service')}
    ${
      post.promotes
        ? html`<div class="ttbrand">${tick('ttYB', 'own', html`<span>Your brand <small>(labelled “Promotional content”)</small></span>`)}
          ${tick('ttBC', 'paid', html`<span>Branded content <small>(labelled “Paid partnership”)</small></span>`)}</div>`
        : nothing
    }`;
  const avatar = safeAddress(creator.creator_avatar_url);
  const dialog = openDialog({
    title: 'Post to TikTok',
    workshop: true,
    width: 560,
    body: () => html`
      <div class="ttwho">${avatar ? html`<img src=${avatar} alt="">` : nothing}
        <div><b>${creator.creator_nickname || creator.creator_username || 'Your account'}</b>
          ${creator.creator_username ? html`<small>@${creator.creator_username}</small>` : nothing}</div>
        <button class="btn ghost" id="ttSwitch" @click=${switchAccount}>Switch account</button></div>
      <div class="ttwhat"><figure style="width:${width}px">${picture ? html`<img src=${picture} alt="Your video">` : nothing}
          <figcaption>${formatTime(length, 0)}</figcaption></figure>
        <div role="radiogroup" aria-label="How">${mode(false, 'Post now')}${mode(true, 'Send to my TikTok drafts')}
          <p class="hint">Drafts land in your TikTok inbox so you can add sounds and effects in the app.</p></div></div>
      ${
        tooLong
          ? html`<p class="note warn">This video is ${formatTime(length, 0)} long. TikTok lets this account post up to ${formatTime(limit, 0)}. Trim it first.</p>`
          : nothing
      }
      ${post.draft ? nothing : details()}
      ${tooLong || !whatIsMissing(post, tooLong) ? nothing : html`<p class="muted">${whatIsMissing(post, tooLong)}</p>`}
      <p class="hint">${agreement()}</p>`,
    buttons: () => {
      const missing = whatIsMissing(post, tooLong);
      return [
        { label: 'Cancel', onClick: (close) => close() },
        {
          label: post.draft ? 'Send to drafts' : 'Post',
          cls: 'primary',
          id: 'ttGo',
          disabled: missing !== '',
          title: missing,
          onClick(close) {
            close();
            void send(post, creator);
          },
        },
      ];
    },
  });
  function switchAccount() {
    ttForget();
    const signing = ttSignIn();
    dialog.close();
    void signIn(signing);
  }
}

async function send(post: TikTokPost, creator: Creator): Promise<void> {
  const { pid } = VX;
  unsent.set(pid, post.caption);
  let status: Status;
  try {
    status = await sendToTikTok(post);
  } catch (error) {
    const code = failureCode(error);
    if (isCancel(error) || code === 'render') return;
    showToast(TT_ERRORS[code] ?? "Couldn't post to TikTok.", 'warn');
    return;
  }
  const { fail_reason: reason } = status;
  if (status.status.includes('FAILED')) {
    const why = reason ? ` (${reason.replaceAll('_', ' ')})` : '';
    showToast(TT_ERRORS[reason] ?? `TikTok couldn't use this video${why}.`, 'warn');
    return;
  }
  writeSetting(KEY, {});
  unsent.delete(pid);
  showSent(post, creator, status);
}

function showSent({ draft, privacy }: TikTokPost, creator: Creator, { status }: Status): void {
  const { creator_nickname: nickname, creator_username: username } = creator;
  const posted =
    status === 'PUBLISH_COMPLETE'
      ? `It's on ${nickname || 'your account'} now.`
      : 'TikTok has the video and is still processing it. It will show on your profile in a few minutes.';
  const inbox =
    'Open TikTok on your phone. The video is waiting in your inbox notifications, ready to finish and post.';
  const isHidden = !draft && privacy === 'SELF_ONLY';
  openDialog({
    title: draft ? 'Sent to TikTok' : 'Posted to TikTok',
    width: 420,
    body: html`<p class="muted">${draft ? inbox : posted}${isHidden ? ' It is set to “Only me”. You can change that in TikTok.' : ''}</p>`,
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Open TikTok',
        cls: 'primary',
        onClick: () =>
          void window.open(
            `${TIKTOK}/${username ? `@${encodeURIComponent(username)}` : ''}`,
            '_blank',
            'noopener',
          ),
      },
    ],
  });
}
