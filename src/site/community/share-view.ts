/** Sharing: what, then under which title. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { isUnreachable, query } from '../../base';
import { beginForm, forgetWords, keepWords, LONGEST_TITLE, readWords } from './draft-words';
import type { ShareDraft } from './drafts';
import { hasEditors } from './editors';
import { joined, KIND_NAMES, lengthText, sizeText } from './kinds';
import { Unfit } from './media';
import type { Panel } from './panel-state';
import { errorNote, icon, kindIcon, spinner } from './parts';
import { api, Refused, readAuthor, refusalText, rememberUpload, writeAuthor } from './service';
import { type Source, sourcesFor } from './sources';
import { toast } from './toast';

/**
 * Only an Unfit error carries wording meant for the person, so its message is shown as it is.
 * Every other error gets one of two fixed sentences, which keeps technical messages out of the
 * panel.
 */
export function failureText(error: unknown): string {
  if (error instanceof Unfit) return error.message;
  if (isUnreachable(error)) return 'The sound encoder couldn’t load. Check your connection and try again.';
  return 'Couldn’t get that ready. Try again.';
}

/**
 * Turns a chosen source into the draft that the form edits. The outcome lands in panel.sharing,
 * and shareView picks the next view from it. A source that yields no draft sets no error either,
 * so the list of sources simply shows again.
 */
async function prepare(panel: Panel, source: Source): Promise<void> {
  const state = panel.sharing;
  if (state.busy) return;
  // Busy is set before the first await, so a second press during the wait returns at the check
  // above instead of starting a second draft. The old error goes at the same time.
  Object.assign(state, { busy: true, error: '' });
  panel.draw();
  try {
    const draft = await source.make();
    state.draft = draft && beginForm(draft);
  } catch (error) {
    state.error = failureText(error);
  }
  // Reached after success and failure alike; otherwise the source buttons would stay disabled. The
  // draw has to come before the focus, because the title field exists only once the form has taken
  // the place of the list.
  state.busy = false;
  panel.draw();
  if (state.draft) panel.focus('[name=title]');
}

/**
 * Builds the body for the submit call. Missing texts become empty strings, so those fields are
 * present in every request, while thumb, preview, duration and size are added only when the draft
 * has them.
 */
function formOf({
  desc = '',
  dur,
  file,
  h,
  kind,
  preview,
  tags = '',
  thumb,
  title = '',
  w,
}: ShareDraft): FormData {
  const form = new FormData();
  // The licence answer can be a fixed yes because share() goes on only when its box is ticked. The
  // author comes from the stored name and not from the draft, since keep() in form() saves it
  // separately.
  const fields = { kind, title: title.trim(), desc: desc.trim(), tags, author: readAuthor(), ok: 'yes' };
  for (const [name, value] of Object.entries(fields)) form.set(name, value);
  form.set('file', file, file.name);
  if (thumb) form.set('thumb', thumb, 'thumb.jpg');
  if (preview) form.set('preview', preview, 'preview.mp3');
  // A duration of 0 or none at all is left out. The height goes along only when there is a width.
  if (dur) form.set('dur', String(dur));
  if (w) {
    form.set('w', String(w));
    form.set('h', String(h));
  }
  return form;
}

/**
 * Checks the form, uploads the draft and moves the panel on to the thanks. On failure the draft
 * stays in the state, so the form returns with everything that was typed and can be sent again.
 */
async function share(panel: Panel, event: SubmitEvent): Promise<void> {
  event.preventDefault();
  const state = panel.sharing;
  const { draft } = state;
  // Read before the first await: the browser clears currentTarget once the event has been
  // dispatched.
  const form = event.currentTarget as HTMLFormElement;
  if (!draft || state.busy) return;
  // Names the first thing that could be lacking. A title of “ a ” trims to one character and gives
  // title; “ab” gives licence, which is then only a candidate, and the tick box on the next line
  // decides whether it is really missing.
  const missing = (draft.title ?? '').trim().length < 2 ? 'title' : 'licence';
  const isReady = missing === 'licence' && query<HTMLInputElement>('[name=ok]', form)?.checked;
  if (!isReady) {
    // The same refusal is built here as the service's errors use, so one function words both, and
    // nothing is uploaded for a form that isn't complete.
    state.error = refusalText(new Refused(missing));
    panel.draw();
    query(missing === 'title' ? '[name=title]' : '[name=ok]', form)?.focus();
    return;
  }
  Object.assign(state, { busy: true, error: '' });
  panel.draw();
  try {
    const { id, token } = await api('submit', formOf(draft));
    // An answer without both strings counts as a failure. Without the token this browser could not
    // delete the upload later.
    if (typeof id !== 'string' || typeof token !== 'string') throw new Refused('server');
    // The order matters: uploads.ts takes these rows apart by position as id, token, title, kind
    // and time.
    rememberUpload([id, token, (draft.title ?? '').trim(), draft.kind, Date.now()]);
    // The kept words go only after the service has accepted the upload; before that they are what
    // a new attempt starts from.
    forgetWords();
    Object.assign(state, { done: id, draft: null });
    // With the panel closed nobody would see the thanks or the error in it, so the toast tells the
    // outcome instead.
    if (!panel.isOpen) toast('Thanks! It’s shared.');
    // It isn't in the list that is shown.
    panel.browsing.isLoaded = false;
  } catch (error) {
    state.error = refusalText(error);
    if (!panel.isOpen) toast(state.error, 'warn');
  }
  state.busy = false;
  panel.draw();
}

function thanks(panel: Panel, id: string): TemplateResult {
  const another = () => {
    // The draft was already set to null when the upload succeeded, so emptying done is enough to
    // bring shareView back to the list of sources.
    panel.sharing.done = '';
    panel.draw();
  };
  return html`<div class="empty" role="status"><h3>Thanks! It’s shared.</h3>
    <p>It’s in the community now for everyone to use. It can take up to half a minute to show up in the list.</p>
    <div class="ways"><button class="btn primary lg" @click=${() => panel.show(id)}>View it</button>
      <button class="btn lg" @click=${another}>Share something else</button><button class="btn lg" @click=${() => panel.choose('mine')}>My uploads</button></div></div>`;
}

function sources(panel: Panel): TemplateResult {
  const { busy, error } = panel.sharing;
  const begun = readWords();
  return html`<div class="cmsources">${errorNote(error)}
    <p>Share designs, pictures, sounds, beats, melodies and colour looks you made. It shows up for everyone right away, and anyone may use it for free.</p>
    <div class="starters">${sourcesFor(panel.ctx).map(
      (source) =>
        html`<button ?disabled=${busy} @click=${() => prepare(panel, source)}>${icon(source.icon)}<b>${source.label}</b><small>${source.sub}</small></button>`,
    )}</div>
    ${busy ? html`<p class="wait" role="status">${spinner}Getting it ready…</p>` : nothing}
    ${begun && !busy ? html`<p class="hint">You began to share ${begun.title ? `“${begun.title}”` : 'something'}. Choose it again, and what you typed is there.</p>` : nothing}
    ${hasEditors() ? nothing : html`<p class="hint">To share a design, beat, melody or colour from your work, open it in the <a href="/">editor</a> and press Community.</p>`}</div>`;
}

/** The one picture that the form shows has an address; the next one takes its place. */
let pictured: { blob: Blob; address: string } | null = null;
/**
 * Drawing happens often, so the same blob keeps its address and the image isn't loaded again each
 * time. A different blob first releases the old address, which would otherwise hold its picture in
 * memory until the page closes.
 */
function pictureOf(blob: Blob): string {
  if (pictured?.blob !== blob) {
    if (pictured) URL.revokeObjectURL(pictured.address);
    pictured = { blob, address: URL.createObjectURL(blob) };
  }
  return pictured.address;
}

function form(panel: Panel, draft: ShareDraft): TemplateResult {
  const { busy, error } = panel.sharing;
  const drop = () => {
    forgetWords();
    Object.assign(panel.sharing, { draft: null, error: '' });
    panel.draw();
  };
  // One listener on the form serves all fields, since input events bubble. The tick box matches no
  // branch, so its state lives only in the page and is read from there by share().
  const keep = (event: Event) => {
    const { name, value } = event.target as HTMLInputElement;
    if (name === 'author') writeAuthor(value.trim());
    else if (name === 'title' || name === 'desc' || name === 'tags') {
      // The draft is changed in place without a draw. The next draw hands the same text back to
      // the field, so an error or the busy state doesn't wipe what was typed.
      draft[name] = value;
      keepWords(draft);
    }
  };
  return html`<div class="cmtwo cmshare">
    <div><div class="pic thumb ${draft.kind} ${draft.kind === 'image' ? 'see' : ''}">${draft.thumb ? html`<img src=${pictureOf(draft.thumb)} alt="">` : kindIcon(draft.kind)}</div>
      <p class="what"><b>${KIND_NAMES[draft.kind][0]}</b><small>${joined(sizeText(draft.file.size), lengthText(draft.dur))}</small>
        <button class="lnk" ?disabled=${busy} @click=${drop}>Pick something else</button></p></div>
    <form class="fields" novalidate @input=${keep} @submit=${(event: SubmitEvent) => share(panel, event)}>
      <div class="field"><div class="frow"><label for="cmTitle">Title</label></div>
        <input type="text" id="cmTitle" name="title" maxlength=${LONGEST_TITLE} placeholder="What is it?" autocomplete="off" .value=${draft.title ?? ''}></div>
      <div class="field"><div class="frow"><label for="cmDesc">Description</label><small>optional</small></div>
        <textarea id="cmDesc" name="desc" rows="3" maxlength="300" placeholder="What’s it good for? How did you make it?" .value=${draft.desc ?? ''}></textarea></div>
      <div class="field"><div class="frow"><label for="cmTags">Tags</label><small>optional, separated by commas, like: birthday, pink, poster</small></div>
        <input type="text" id="cmTags" name="tags" maxlength="120" autocomplete="off" .value=${draft.tags ?? ''}></div>
      <div class="field"><div class="frow"><label for="cmName">Your name</label><small>optional, shown with your upload</small></div>
        <input type="text" id="cmName" name="author" maxlength="24" autocomplete="nickname" .value=${readAuthor()}></div>
      <label class="check"><input type="checkbox" name="ok"><span>I made this myself or have the right to share it, it contains no other people’s photos, music or logos without permission, and anyone may use it for free, also commercially (CC0).</span></label>
      ${errorNote(error)}
      <div class="send"><button class="btn primary" ?disabled=${busy}>${busy ? html`${spinner}Sharing…` : 'Share it'}</button>
        <p class="hint">No links, contact details, swearing, politics or religion. Anything that breaks the rules is removed.</p></div>
    </form></div>`;
}

export function shareView(panel: Panel): TemplateResult {
  const { done, draft } = panel.sharing;
  // A finished upload goes before a draft, and the list of sources is what remains when there is
  // neither.
  if (done) return thanks(panel, done);
  return draft ? form(panel, draft) : sources(panel);
}
