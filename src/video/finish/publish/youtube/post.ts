/** Posts the video to the user's YouTube channel, straight from their own computer. */
import { html } from 'lit-html';
import * as v from 'valibot';
import {
  copyField,
  Failure,
  failureCode,
  fieldRow,
  fmtPercent,
  isCancel,
  linkField,
  openDialog,
  optionsHtml,
  outsideLink,
  readSetting,
  showToast,
  writeSetting,
} from '../../../../shell';
import { type OutputSize, VX, vDuration } from '../../../core';
import { chapterList, chapterText, savedThumbnail } from '../../stills';
import { canPost, RENDERED, renderVideo } from '../render';
import { withSecondChance } from '../second-chance';
import {
  lastsFor,
  type Privacy,
  type Uploaded,
  type VideoDetails,
  YouTubeUpload,
  ytAuth,
  ytChannel,
  ytSetThumbnail,
} from './account';

/**
 * Name under which the dialog's choices are kept between visits by `readSetting` and
 * `writeSetting`.
 */
const KEY = 'velmoran.yt';
/**
 * Both fields survive bad storage: `optional` fills in a missing value and `fallback` replaces one
 * of the wrong kind, so a damaged privacy choice becomes private and never public.
 */
const Kept = v.object({
  privacy: v.optional(v.fallback(v.picklist(['private', 'unlisted', 'public']), 'private'), 'private'),
  /** Begins every description. */
  footer: v.optional(v.fallback(v.string(), ''), ''),
});

/**
 * In seconds, compared with the length of the project.
 */
const LONGEST_SHORT = 180;
const MOST_TAGS = 30;
/** Of all tags, with the commas between them, and quotes around those with a space. */
const MOST_TAG_LETTERS = 500;
/**
 * Counted in UTF-8 bytes, not in letters: "é" takes two of them, so a text that passes the field's
 * own limit of 5000 letters can still be too long.
 */
const MOST_DESCRIPTION_BYTES = 5000;
/** Rendering takes a while; a token that ends meanwhile is renewed before, while the press still counts. */
const ROOM_TO_RENDER = 45 * 60;

const WATCHERS = [
  ['private', 'Only me (private)'],
  ['unlisted', 'Anyone with the link'],
  ['public', 'Everyone (public)'],
] as const;
const SIZES = [
  ['1080', '1080p'],
  ['720', '720p'],
  ['2160', '4K'],
] as const;

/**
 * Both conditions must hold, and a length of exactly 180 seconds still counts.
 */
export const isShort = () => VX.aspect === '9:16' && vDuration() <= LONGEST_SHORT;

/** YouTube refuses texts with angle brackets. These look almost the same. */
export const withoutBrackets = (text: string) => text.replaceAll('<', '‹').replaceAll('>', '›');

/**
 * Keeps tags in the order typed, without blanks, up to both limits. The count starts at -1 because
 * the first tag has no comma before it: "cake, home baking" gives -1 + 5 + 14 = 18, the length of
 * `cake,"home baking"`.
 */
export function tagsOf(text: string): string[] {
  let letters = -1;
  return withoutBrackets(text)
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean)
    .slice(0, MOST_TAGS)
    .filter((tag) => {
      // A tag that goes over still adds to the count, so every later one is dropped too, even a
      // short one that would fit. What stays is an unbroken beginning of the list.
      letters += tag.length + (/\s/.test(tag) ? 3 : 1);
      return letters <= MOST_TAG_LETTERS;
    });
}

interface Texts {
  title: string;
  description: string;
  tags: string;
}

/** What was typed for a video that didn't go out: the next try begins with it, unless something else is offered by then. */
let unsent: { offer: string; texts: Texts } | null = null;

/**
 * All that one press of the button decided, read from the dialog before it closes.
 */
interface Post {
  details: VideoDetails;
  res: OutputSize;
  thumbnail: Blob | null;
}

/**
 * Rendering and uploading share one progress dialog. The file and the upload are kept outside the
 * callback, so when it runs again it doesn't render anew and goes on with the same upload.
 */
async function send({ details, res, thumbnail }: Post): Promise<Uploaded> {
  let file: Blob | undefined;
  let upload: YouTubeUpload | undefined;
  return withSecondChance(
    'Posting to YouTube',
    async (dialog, signal) => {
      file ??= await renderVideo(dialog, signal, { name: details.snippet.title, res, q: 'high' });
      // Checked after rendering, which may have outlived the token. Once there is an upload, a
      // further run isn't stopped here.
      if (!upload && !lastsFor(120)) throw new Failure('auth');
      dialog.set(RENDERED, 'Uploading to YouTube…');
      upload ??= new YouTubeUpload(file, details);
      // Uploading fills the 0.38 of the bar that follows `RENDERED`: halfway through, it stands at
      // `RENDERED` + 0.19.
      const video = await upload.run(signal, (fraction) =>
        dialog.set(RENDERED + 0.38 * fraction, `Uploading… ${fmtPercent(fraction)}`),
      );
      if (thumbnail) await ytSetThumbnail(video.id, thumbnail);
      return video;
    },
    () => ytAuth(120),
  );
}

/**
 * Keyed by failure code. A code that isn't here gets the general message in `post`.
 */
const REFUSALS: Readonly<Record<string, string>> = {
  youtubeSignupRequired: 'This Google account has no YouTube channel yet. Make one on youtube.com first.',
  quotaExceeded: 'YouTube says the upload limit for today is reached. Try again tomorrow.',
  uploadLimitExceeded: 'YouTube says the upload limit for today is reached. Try again tomorrow.',
};

/**
 * Signs in, makes sure there is a channel, then sends and shows the result. It handles its own
 * failures with a toast, so the button can start it without waiting.
 */
async function post(given: Post): Promise<void> {
  try {
    await ytAuth(ROOM_TO_RENDER);
  } catch (error) {
    // A sign-in that went through without the upload permission needs other advice than one that
    // didn't happen.
    showToast(
      failureCode(error) === 'scope'
        ? 'Velmoran needs permission to upload to your channel. Try again and tick the box.'
        : 'Sign in to YouTube to post.',
      'warn',
    );
    return;
  }
  // For `ytChannel`, only undefined stops the post here; null goes on, and the closing dialog then
  // says "your channel".
  try {
    // Nobody should wait for a video that has nowhere to go.
    if ((await ytChannel()) === undefined) throw new Failure('youtubeSignupRequired');
    const video = await send(given);
    // Reached only when the video is up. After a failure or a cancel the typed texts stay for the
    // next try.
    unsent = null;
    showPosted(given.details, video, await ytChannel());
  } catch (error) {
    // Neither a cancel nor a failure with the code "render" gets a message here; anything else
    // does.
    const code = failureCode(error);
    if (!isCancel(error) && code !== 'render') showToast(REFUSALS[code] ?? "Couldn't post to YouTube.", 'warn');
  }
}

function showPosted(
  { snippet, status }: VideoDetails,
  { id, status: now }: Uploaded,
  channel: string | null | undefined,
): void {
  // Asked for public or unlisted, but the answer says private. Without a status in the answer no
  // note is shown.
  const isHeldBack = status.privacyStatus !== 'private' && now?.privacyStatus === 'private';
  openDialog({
    title: 'Posted',
    width: 440,
    body: html`<p class="muted">“${snippet.title}” is on ${channel ?? 'your channel'}. YouTube needs a few minutes to process it.</p>
      ${linkField('ytU', `https://youtu.be/${id}`)}
      ${
        isHeldBack
          ? html`<p class="note warn">YouTube kept it private for now. Velmoran is still waiting for YouTube to approve public posting. You can make it public in YouTube Studio.</p>`
          : ''
      }`,
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Copy link',
        async onClick(_, overlay, button) {
          if (await copyField(overlay.querySelector('#ytU'))) button.textContent = 'Copied';
        },
      },
      {
        label: 'Open YouTube Studio',
        cls: 'primary',
        onClick: () => void window.open(`https://studio.youtube.com/video/${id}/edit`, '_blank', 'noopener'),
      },
    ],
  });
}

export function vPostYouTube(): void {
  if (!canPost('Posting works')) return;
  const kept = readSetting(KEY, Kept, { privacy: 'private', footer: '' });
  // Two markers are the least, since the start of the video makes a chapter as well.
  const chapters = VX.markers.length >= 2 ? chapterText(chapterList()) : '';
  const short = isShort();
  // The footer goes before the chapters, so cutting at 5000 letters takes away from the end of the
  // chapter list first. Line breaks at the very beginning are dropped.
  const offered: Texts = {
    title: (VX.pname || 'My video').slice(0, 100),
    description: [kept.footer, chapters].filter(Boolean).join('\n\n').replace(/^\n+/, '').slice(0, 5000),
    tags: short ? 'Shorts' : '',
  };
  // Compared as text, so equal contents count as the same offer. Another project, a new name or a
  // moved marker changes it, and then the fresh texts win over the unsent ones.
  const offer = JSON.stringify([VX.pid, offered]);
  const { title, description, tags } = unsent?.offer === offer ? unsent.texts : offered;
  // Notes that don't apply are false or empty here and are filtered out in the body.
  const notes = [
    short && 'Tall and under 3 minutes, so YouTube will show it as a Short.',
    chapters && 'Your markers are added as chapters.',
    'The video goes from your browser straight to your channel.',
  ];
  openDialog({
    title: 'Post to YouTube',
    workshop: true,
    width: 500,
    body: html`
      ${fieldRow('Title', html`<input type="text" id="ytT" maxlength="100" .value=${title}>`, 'ytT')}
      ${fieldRow('Description', html`<textarea id="ytD" rows="4" maxlength="5000" .value=${description}></textarea>`, 'ytD')}
      ${fieldRow('Tags (comma separated)', html`<input type="text" id="ytG" .value=${tags}>`, 'ytG')}
      ${fieldRow('Who can watch', html`<select id="ytP">${optionsHtml(WATCHERS, kept.privacy)}</select>`, 'ytP')}
      ${fieldRow('Quality', html`<select id="ytQ">${optionsHtml(SIZES, '1080')}</select>`, 'ytQ')}
      <div role="radiogroup" aria-label="Audience">
        <label class="check"><input type="radio" name="ytK" value="" checked>Not made for kids</label>
        <label class="check"><input type="radio" name="ytK" value="kids">Made for kids</label>
      </div>
      <p class="hint">${notes.filter(Boolean).join(' ')}</p>
      <p class="hint">${outsideLink('https://www.youtube.com/t/terms', 'YouTube Terms of Service')} · ${outsideLink('https://policies.google.com/privacy', 'Google Privacy Policy')} · ${outsideLink('/privacy', 'Our privacy page')}</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Post',
        cls: 'primary',
        onClick(close, overlay) {
          const value = (id: string) => overlay.querySelector<HTMLInputElement>(id)?.value ?? '';
          const texts: Texts = { title: value('#ytT'), description: value('#ytD'), tags: value('#ytG') };
          const description = withoutBrackets(texts.description);
          // Measured after the brackets are replaced, because "<" is one byte and "‹" is three.
          // Returning before `close` leaves the dialog open with everything that was typed.
          if (new TextEncoder().encode(description).length > MOST_DESCRIPTION_BYTES) {
            showToast('The description is too long for YouTube. Shorten it a little.', 'warn');
            return;
          }
          const privacyStatus = value('#ytP') as Privacy;
          // Only the privacy choice is new; spreading `kept` carries the footer over, which would
          // be lost otherwise.
          writeSetting(KEY, { ...kept, privacy: privacyStatus });
          // Keeps the texts as typed, before brackets are replaced or tags cut, so the next try
          // shows the user's own words.
          unsent = { offer, texts };
          const title = withoutBrackets(texts.title.trim()) || 'My video';
          const kids = value('[name=ytK]:checked') === 'kids';
          const snippet = { title, description, tags: tagsOf(texts.tags), categoryId: '22' };
          const details = { snippet, status: { privacyStatus, selfDeclaredMadeForKids: kids } };
          const res = value('#ytQ') as OutputSize;
          close();
          // Called straight from the click, with no waiting before it: `post` asks for the sign-in
          // at once, while the press still counts.
          void post({ details, res, thumbnail: savedThumbnail() });
        },
      },
    ],
  });
}
