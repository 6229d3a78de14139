/** The clip maker's markup: options on top, clips left, the preview, this clip right, the whole video below. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { whereSpeechGoes } from '../../audio/dsp';
import {
  arrive,
  closeSheet,
  counted,
  formatClock,
  formatTime,
  icon,
  openLinkDialog,
  pickFiles,
  query,
  showContextMenu,
  showSheet,
  showToast,
} from '../../shell';
import { type MediaRecord, openPage, VX, workPages } from '../../video/core';
import { listeningModel } from '../listening';
import { addOwnClip, edgesChanged, hoverBar, onHandleKey, pressBar, setEdge } from './bar-input';
import { ckExport, editInTimeline } from './export';
import { deleteClip } from './keys';
import { chooseOption, OPTIONS, switchTitles } from './options';
import { postedText, postText } from './post-text';
import { togglePreview } from './preview';
import { ckFormat } from './project';
import { ckSaveSoon, isTooLarge, otherWork } from './saved';
import { CLIP_LENGTHS, FEATURE_LABELS } from './scoring';
import { ckRenderList, ckSelect, rebuildPreview } from './select';
import { ckOpen, ckReadSpeech, ckUse, closeVideo, openOther } from './source';
import { CK, selectedClip, sourceSeconds } from './state';
import type { ClipRecord, Feature, PostText } from './types';

/**
 * Applies to each of the two lists in the empty state separately, so six stored works and six
 * project videos can stand there together.
 */
const MOST_OFFERED = 6;

/**
 * Does nothing when the picker gives back an empty list, as the first entry is undefined then.
 * Trouble with the file itself is told by ckOpen in a toast, so callers can drop the promise.
 */
export async function chooseVideo(): Promise<void> {
  const [file] = await pickFiles({ accept: 'video/*,.mkv,.mov,.avi,.mts,.mxf', multiple: false });
  if (file) await ckOpen(file);
}

/** Beside another file there may be what other tabs have left. */
function changeVideo({ currentTarget }: Event): void {
  const others = otherWork();
  // With no other work stored, the file picker opens at once instead of a menu with a single
  // entry.
  if (others.length === 0) {
    void chooseVideo();
    return;
  }
  // The listener sits on the button, so currentTarget measures the button even when the press
  // landed on its icon or label. The menu hangs 4 pixels below it.
  const { left, bottom } = (currentTarget as HTMLElement).getBoundingClientRect();
  const goOn = ({ id, name }: (typeof others)[number]) =>
    ['clips', `Go on with “${name}”`, '', () => void openOther(id), true] as const;
  const open = ['folder', 'Open a video…', '', () => void chooseVideo(), true] as const;
  showContextMenu([open, null, ...others.map(goOn)], left, bottom + 4);
}

/**
 * The cast only satisfies the types: selects and a textarea come through here too, and they have a
 * value just the same.
 */
const textOf = (event: Event) => (event.target as HTMLInputElement).value;
const isTicked = (event: Event) => (event.target as HTMLInputElement).checked;

// ---------------------------------------------------------------- File bar

/** The editor's pages lie beside the clips. */
function tabs(): TemplateResult {
  // Pages without a tab drop out here, which is what lets the template below read tab!.title.
  const pages = workPages.rows().filter(({ tab }) => tab);
  const show = async (id: string) => {
    // Awaited so that the page is opened only after the change to the editor has finished.
    await arrive('video');
    openPage(id);
  };
  return html`<div class="seg subtabs">
    <button data-go="video">Editor</button><button aria-current="page">Clips</button>
    ${pages.map(({ id, label, tab }) => html`<button title=${tab!.title} @click=${() => void show(id)}>${label}</button>`)}
  </div>`;
}

/**
 * Must follow the same rule as the list that fileBar hands to the export, where no ticks means all
 * clips. Of 5 clips, 0 ticked gives "Export all 5 clips", 1 gives "Export selected" and 3 give
 * "Export 3 clips".
 */
function exportLabel(ticked: number): string {
  if (ticked > 0) return ticked > 1 ? `Export ${ticked} clips` : 'Export selected';
  const { length } = CK.clips;
  return length > 1 ? `Export all ${length} clips` : 'Export clip';
}

function fileBar(media: MediaRecord | null): TemplateResult {
  const ticked = CK.clips.filter(({ pick }) => pick);
  // What the button exports: the ticked clips, or the whole list when none is ticked. It is empty
  // only when there are no clips at all, and then the button is disabled.
  const meant = ticked.length > 0 ? ticked : CK.clips;
  return html`<div class="filebar">${tabs()}${
    media
      ? html`<span class="sep"></span>
        <button class="btn ghost" id="ckOpen2" title="Change video" aria-label="Change video"
          @click=${changeVideo}>${icon('folder')}<span class="lbl">Change video</span></button>
        <b class="vtitle" id="ckName">${media.name}</b><span class="meta">${formatClock(media.duration)}</span>
        <span class="grow"></span>
        <button class="btn ghost" id="ckClose" title="Close video" aria-label="Close video"
          @click=${closeVideo}>${icon('x')}<span class="lbl">Close video</span></button>
        <button class="btn primary" id="ckExportSel" ?disabled=${meant.length === 0}
          title=${ticked.length === 0 ? 'Tick clips to export only those' : nothing}
          @click=${() => void ckExport(meant)}>${icon('export')}${exportLabel(ticked.length)}</button>`
      : nothing
  }</div>`;
}

// ---------------------------------------------------------------- Nothing open yet

function offered(
  name: string,
  seconds: number,
  thumb: string | undefined,
  press: () => unknown,
): TemplateResult {
  return html`<button class="card" @click=${press}>
    <span class="thumb">${thumb ? html`<img src=${thumb} alt="">` : nothing}</span>
    <b>${name}</b><small>${formatClock(seconds)}</small></button>`;
}

function emptyState(isEmpty: boolean): TemplateResult {
  // readSource marks the clip maker's own records with hiddenInBin. Without that check, its
  // private copy of a file could be offered as one more video of the project.
  const own = [...VX.media.values()]
    .filter(({ kind, missing, hiddenInBin }) => kind === 'video' && !missing && !hiddenInBin)
    .slice(0, MOST_OFFERED);
  const works = otherWork().slice(0, MOST_OFFERED);
  return html`<div id="ckEmpty" class="pane empty" ?hidden=${!isEmpty}>
    <h2>Find the best moments</h2>
    <p>Open a long video, like a podcast, a talk or a stream. You get short clips for Shorts, Reels and TikTok, ready to post.</p>
    <div class="ways"><button class="btn lg primary" id="ckOpenB" @click=${chooseVideo}>${icon('film')}Open a video</button>
      <button class="btn lg" id="ckLink" @click=${() => openLinkDialog('clips')}>${icon('link')}Open a link</button></div>
    <p>or drop it here</p>
    <p class="hint">${whereSpeechGoes(listeningModel())}</p>
    ${
      works.length > 0
        ? html`<h4>Or go on with your clips</h4>
          <div class="own">${works.map(({ id, name, dur = 0, thumb }) => offered(name, dur, thumb, () => openOther(id)))}</div>`
        : nothing
    }
    ${
      own.length > 0
        ? html`<h4>Or use a video from your project</h4>
          <div class="own">${own.map((media) => offered(media.name, media.duration, media.thumb, () => ckUse(media)))}</div>`
        : nothing
    }
  </div>`;
}

// ---------------------------------------------------------------- Options

function options(): TemplateResult {
  const { opts } = CK;
  // A choice by the user changes the select without lit-html knowing. live compares with the
  // element itself rather than with the value drawn last, so a choice that the state didn't take
  // over is set back at the next drawing.
  return html`<div class="pane ckopts">
    <div class="phead"><h2>Options for all clips</h2>${sheetEnd()}</div>
    <div class="tbar" role="toolbar" aria-label="Options for all clips">
      ${OPTIONS.map(
        ({ key, label, line, choices }) =>
          html`${line ? html`<span class="sep"></span>` : nothing}<label class="ckopt">${label}${
            key === 'hl' ? html`<i style="background:${opts.hl}"></i>` : nothing
          }<select id="ck_${key}" @change=${(event: Event) => void chooseOption(key, textOf(event))}>${choices.map(
            ([value, name]) =>
              html`<option value=${value} .selected=${live(value === opts[key])}>${name}</option>`,
          )}</select></label>`,
      )}
      <span class="sep"></span>
      <label class="check"><input type="checkbox" id="ck_title" .checked=${live(opts.title)}
        @change=${(event: Event) => switchTitles(isTicked(event))}>Title at the start</label>
    </div></div>`;
}

// ---------------------------------------------------------------- List

function inOrder(): ClipRecord[] {
  // toSorted answers with a copy. CK.clips keeps its own order, whichever order the list shows.
  if (CK.sort === 'time') return CK.clips.toSorted((a, b) => a.s - b.s);
  // The user's own clips score 0 and would sink to the end, so they are put first: with a scored
  // and b manual, 1 - 0 is positive and b goes ahead. Only when both are of the same sort does the
  // difference become 0 and the score decide, highest first.
  return CK.clips.toSorted(
    (a, b) => Number(b.manual ?? false) - Number(a.manual ?? false) || b.score - a.score,
  );
}

function card(clip: ClipRecord): TemplateResult {
  const { id, s, e, title, score, reasons, manual, thumb, pick } = clip;
  // A double click sends its single clicks first, so the card is usually selected by now.
  // Selecting it again would stop the preview and send it back to 0. A preview that is playing is
  // left alone, because the toggle would pause it.
  const play = () => {
    if (CK.sel !== id) ckSelect(id);
    if (!CK.playing) void togglePreview();
  };
  // The tick is written into the record itself. The drawing that follows is needed beyond this
  // card: the export button's label and the button for selecting all depend on the ticks as well.
  const tick = (event: Event) => {
    clip.pick = isTicked(event);
    ckRenderList();
    ckSaveSoon();
  };
  // CSS wants a slash where the format has a colon, so 9:16 becomes 9/16.
  return html`<div class="ckcard ${id === CK.sel ? 'cur' : ''}" data-id=${id}>
    <button aria-label=${title || 'Clip'} aria-current=${id === CK.sel ? 'true' : nothing}
      @click=${() => CK.sel !== id && ckSelect(id)} @dblclick=${play}></button>
    <div class="pic" style="aspect-ratio:${ckFormat().replace(':', '/')}">${thumb ? html`<img src=${thumb} alt="">` : nothing}<b>${
      manual ? 'Yours' : score
    }</b></div>
    <div><h3>${title}</h3><time>${formatTime(s, 0)} – ${formatTime(e, 0)} · ${Math.round(e - s)} s</time>
      <p>${reasons.join(' · ')}</p></div>
    <input type="checkbox" title="Select for export" aria-label="Select for export" .checked=${live(pick ?? false)} @change=${tick}>
  </div>`;
}

function list(): TemplateResult {
  const { clips, an, opts } = CK;
  // every() is true for an empty list, hence the check of the length. With 4 of 5 ticked this is
  // false, so a press ticks all five; the next press, after the redraw, clears them.
  const all = clips.length > 0 && clips.every(({ pick }) => pick);
  const tickAll = () => {
    for (const clip of clips) clip.pick = !all;
    ckRenderList();
    ckSaveSoon();
  };
  const sort = (event: Event) => {
    CK.sort = textOf(event) === 'time' ? 'time' : 'score';
    ckRenderList();
  };
  // The offer to read the speech shows only when listening was tried without getting words,
  // captions are wanted and the video has sound. An empty array of words counts as read; only null
  // brings the note.
  const unread = an?.speechTried && !an.words && opts.caps !== 'none' && CK.media?.hasAudio ? an : null;
  // The cards are keyed by clip id, so each keeps its own elements when the order changes. That
  // needs ids that are unique within the list.
  return html`<div class="pane cklist">
    <div class="phead"><h2 id="ckCount">${clips.length === 0 ? 'No clips yet' : counted(clips.length, 'clip')}</h2>
      <select id="ckSort" aria-label="Order" @change=${sort}>
        <option value="score" .selected=${live(CK.sort === 'score')}>Best first</option>
        <option value="time" .selected=${live(CK.sort === 'time')}>In order</option></select>
      <button class="btn ghost" id="ckAll" ?disabled=${clips.length === 0} @click=${tickAll}>${all ? 'Clear selection' : 'Select all'}</button></div>
    <div class="pbody">
      ${
        unread
          ? html`<div class="note warn failed"><span>Captions need the speech read first. ${unread.unheard ?? ''}</span>
              <button class="btn" id="ckSpeech" title=${whereSpeechGoes(listeningModel())} @click=${ckReadSpeech}>${icon('cc')}Read speech</button></div>`
          : nothing
      }
      ${
        isTooLarge(CK.media)
          ? html`<div class="note warn">Over 2 GB, this video is too big to keep in the browser. Export your clips before you close the page.</div>`
          : nothing
      }
      ${clips.length === 0 ? html`<p class="hint">Draw a clip on the bar, or press New clip.</p>` : nothing}
      <div id="ckList">${repeat(inOrder(), ({ id }) => id, card)}</div>
    </div></div>`;
}

// ---------------------------------------------------------------- This clip

function why(clip: ClipRecord): TemplateResult | typeof nothing {
  // Clips without features, and the user's own, have no score to explain.
  const { f, manual, score } = clip;
  if (!f || manual) return nothing;
  const bars = (Object.entries(FEATURE_LABELS) as [Feature, string][]).flatMap(([feature, label]) => {
    // Bars are relative to the best clip in the list, not absolute, so they can change when other
    // clips come or go. With a highest value of 0.6, a clip at 0.3 gets 50%, while one at 0.06 has
    // a share of 0.1 and is left out, as it takes more than 0.15 to be shown. A highest value of
    // 0.01 or less counts as nothing, which also keeps the division away from zero.
    const highest = Math.max(0, ...CK.clips.map((other) => other.f?.[feature] ?? 0));
    const share = highest > 0.01 ? Math.min(1, f[feature] / highest) : 0;
    return share > 0.15
      ? [
          html`<span>${label}</span><i role="img" aria-label="${Math.round(100 * share)}%" style="--p:${100 * share}%"></i>`,
        ]
      : [];
  });
  if (bars.length === 0) return nothing;
  return html`<details class="vsec" open><summary>Why it scored ${score}</summary>
    <div class="vsecb"><div class="ckwhy" id="ckWhy">${bars}</div></div></details>`;
}

/**
 * Until the user writes something, the text is made anew at each call, so it follows words that
 * are read later. Once clip.post is set, it wins.
 */
const postOf = (clip: ClipRecord): PostText => clip.post ?? postText(clip, CK.an?.words ?? null, ckFormat());

async function copyPost(clip: ClipRecord): Promise<void> {
  const post = postOf(clip);
  try {
    // The clip's title goes over the stored one, which serves only when the clip's is empty. Where
    // the browser has no clipboard object, the access throws inside the try and ends in the same
    // message as a refusal.
    await navigator.clipboard.writeText(postedText({ ...post, title: clip.title || post.title }));
    showToast('Copied. Paste it into TikTok, Reels or Shorts.');
  } catch {
    showToast('Copy did not work in this browser. Select the text and copy it.', 'warn');
  }
}

function post(clip: ClipRecord): TemplateResult {
  const { hook, tags } = postOf(clip);
  const write = (field: 'hook' | 'tags') => (event: Event) => {
    // The first keystroke stores the whole text, not just this field: editing the hashtags also
    // fixes the hook as it was generated. Nothing is drawn anew, since the field shows the typing
    // already.
    clip.post = { ...postOf(clip), [field]: textOf(event) };
    ckSaveSoon();
  };
  // Unlike the note in the list, this doesn't ask whether listening was tried, nor whether
  // captions are wanted.
  const isUnread = !CK.an?.words && CK.media?.hasAudio;
  const hint = isUnread
    ? 'Read the speech first to get a hook from what is said'
    : 'The first thing people read';
  return html`<details class="vsec" open><summary>Text for your post</summary><div class="vsecb" id="ckPost">
    <div class="field"><div class="frow"><label for="ckHook">Hook</label></div>
      <textarea id="ckHook" rows="2" placeholder=${hint} .value=${live(hook)} @input=${write('hook')}></textarea></div>
    <div class="field"><div class="frow"><label for="ckTags">Hashtags</label></div>
      <input id="ckTags" .value=${live(tags)} @input=${write('tags')}></div>
    <button class="btn" id="ckCopy" @click=${() => void copyPost(clip)}>${icon('copy')}Copy title, hook and hashtags</button>
  </div></details>`;
}

function rename(clip: ClipRecord, title: string): void {
  clip.title = title;
  // Only a stored text needs the new title; without one, postOf makes it from the clip when asked.
  if (clip.post) clip.post.title = title;
  if (CK.opts.title) {
    // With titles switched on, the title is part of the picture. Dropping the picture has to come
    // before ckRenderList, which draws those that are missing; otherwise the card would keep the
    // old title.
    delete clip.thumb;
    rebuildPreview();
  }
  ckRenderList();
  ckSaveSoon();
}

/** What is being typed stays, whatever is drawn anew meanwhile. */
function edgeField(clip: ClipRecord, edge: 's' | 'e'): TemplateResult {
  const [id, label] = edge === 's' ? ['ckS', 'Start'] : ['ckE', 'End'];
  // Text that isn't a number leaves the edge as it was. The field is then written by hand, because
  // lit-html skips a value equal to the one it drew last: if the edge stays at 12.0 after someone
  // typed "abc", a redraw alone would leave "abc" standing. For the same reason the binding below
  // goes without live, which would overwrite half-typed numbers.
  const type = (event: Event) => {
    const t = Number.parseFloat(textOf(event));
    if (Number.isFinite(t)) setEdge(clip, edge, t);
    (event.target as HTMLInputElement).value = clip[edge].toFixed(1);
    edgesChanged(clip);
  };
  return html`<div class="field"><div class="frow"><label for=${id}>${label}</label></div>
    <input type="number" id=${id} step="0.1" min="0" .value=${clip[edge].toFixed(1)} @change=${type}></div>`;
}

function thisClip(): TemplateResult {
  const clip = selectedClip();
  // On phones this pane is a sheet, so it is closed before the clip goes. If no clip is selected
  // afterwards, another template takes over and lit-html replaces the whole aside element.
  const remove = () => {
    closeSheet();
    deleteClip();
  };
  const head = html`<div class="phead"><h2>This clip</h2>
    <button class="btn ghost icon" id="ckDel" title="Delete this clip (Delete)" aria-label="Delete this clip"
      ?disabled=${!clip} @click=${remove}>${icon('del')}</button>${sheetEnd()}</div>`;
  // The head stays the same without a clip, with its delete button disabled, so the pane keeps its
  // place.
  if (!clip) {
    return html`<aside class="pane ckclip" aria-label="This clip">${head}
      <div class="pbody"><p class="hint in">Choose a clip, or draw one on the bar.</p></div></aside>`;
  }
  return html`<aside class="pane ckclip" id="ckDetail" aria-label="This clip">${head}
    <div class="pbody">
      <div class="in">
        <div class="field"><div class="frow"><label for="ckTitle">Title</label></div>
          <input id="ckTitle" .value=${live(clip.title)} @input=${(event: Event) => rename(clip, textOf(event))}></div>
        <div class="cktimes">${edgeField(clip, 's')}${edgeField(clip, 'e')}
          <div class="field"><div class="frow"><span>Length</span></div><output id="ckL">${(clip.e - clip.s).toFixed(1)} s</output></div></div>
      </div>
      ${why(clip)}${post(clip)}
    </div>
    <div class="foot"><button class="btn" id="ckEdit" @click=${editInTimeline}>Edit in timeline</button>
      <button class="btn" id="ckExp1" @click=${() => void ckExport([clip])}>${icon('export')}Export</button></div></aside>`;
}

// ---------------------------------------------------------------- Preview and bars

function preview(): TemplateResult {
  const name = CK.playing ? 'Pause' : 'Play';
  // The canvas and the two outputs have no bindings for their content, so whatever is drawn or
  // written into them from elsewhere survives a redraw of the view. The button's name and icon do
  // come from CK.playing, and change only when the view is drawn again.
  return html`<div class="pane ckprev"><div id="ckStage"><canvas id="ckPrev" role="img" aria-label="Preview"></canvas></div>
    <div class="ckctl"><div><output class="tc" id="ckT" aria-live="off"></output><output id="ckLen" aria-live="off"></output></div>
      <button class="btn play" id="ckPlay" title="Play or pause (Space)" aria-label=${name}
        ?disabled=${!selectedClip()} @click=${togglePreview}>${icon(CK.playing ? 'pause' : 'play')}</button><div></div></div></div>`;
}

function newClip(): void {
  const all = sourceSeconds();
  // A new clip begins where the selected one ends, or at 0, but no later than 5 seconds before the
  // end of the video. In one of 600 seconds with a selection ending at 598, it starts at 595, and
  // its end is cut to 600. A video shorter than 5 seconds would give a negative start, so that
  // becomes 0.
  const start = Math.max(0, Math.min(selectedClip()?.e ?? 0, all - 5));
  const [, , length] = CLIP_LENGTHS[CK.opts.len];
  ckSelect(addOwnClip(start, Math.min(all, start + length)).id);
  // ckSelect has drawn the view already, but only ckRenderList also fills in the picture that the
  // new card lacks.
  ckRenderList();
  ckSaveSoon();
}

function bars(): TemplateResult {
  const handle = (id: string, edge: 's' | 'e', label: string) =>
    html`<i class="ckhandle" id=${id} data-edge=${edge} role="slider" tabindex="0" aria-label=${label} aria-valuemin="0"
      aria-valuemax=${sourceSeconds().toFixed(1)} @keydown=${onHandleKey}></i>`;
  // Both canvases share the same two handlers, which get nothing but the pointer event to tell the
  // bars apart.
  const canvas = (id: string, label: string) =>
    html`<canvas id=${id} role="img" aria-label=${label} @pointerdown=${pressBar} @pointermove=${hoverBar}></canvas>`;
  // The hidden attribute of the two heads is fixed markup, not a binding. Once other code shows a
  // head, drawing the view again doesn't hide it.
  return html`<div class="pane ckbar">
    <div class="tbar"><button class="btn" id="ckNew" @click=${newClip}>${icon('plus')}New clip</button><span class="grow"></span>
      <span class="hint">Drag to draw a clip. Edges snap to speech, hold Alt to place them freely.</span></div>
    <div class="ckbars">
      <div>${canvas('ckBar', 'The whole video')}<i class="ckhead" id="ckHead" hidden></i></div>
      <div class="cknear">${canvas('ckNear', 'The chosen clip from near')}<i class="ckhead" id="ckNearHead" hidden></i>
        ${handle('ckHandleS', 's', 'Start of the clip')}${handle('ckHandleE', 'e', 'End of the clip')}</div>
    </div></div>`;
}

// ---------------------------------------------------------------- Phones

/** Stands in the head of what is a sheet there. */
const sheetEnd = () => html`<button class="btn ckdone" @click=${closeSheet}>Done</button>`;

function dock(): TemplateResult {
  const clip = selectedClip();
  // The panel is looked up when the button is pressed, not while the markup is built, as it
  // needn't be in the page yet at the first drawing.
  const sheet = (panel: string) => (event: Event) =>
    showSheet(query(`#view-clips .${panel}`), event.currentTarget as HTMLElement);
  // Options and a new clip make sense without a selection, so those two pass false; the others are
  // disabled until a clip is chosen.
  const button = (drawing: string, label: string, press: (event: Event) => unknown, needsClip = true) =>
    html`<button ?disabled=${needsClip && !clip} @click=${press}>${icon(drawing)}${label}</button>`;
  return html`<nav class="dock" aria-label="Clip tools" ?hidden=${!CK.media}>
    ${button('fx_eq', 'Options', sheet('ckopts'), false)}${button('text', 'This clip', sheet('ckclip'))}
    ${button('plus', 'New clip', newClip, false)}${button('film', 'In timeline', editInTimeline)}
    ${button('export', 'Export this', () => clip && ckExport([clip]))}</nav>`;
}

/**
 * Every pane is built even with no video open, and only hidden switches between the empty state
 * and the rest. The elements, canvases among them, thus outlast opening and closing a video. In
 * return, each part has to cope with empty state: no selected clip, no analysis and a length of 0
 * seconds.
 */
export function clipsView(): TemplateResult {
  const { media } = CK;
  return html`${fileBar(media)}${emptyState(!media)}
    <div id="ckMain" ?hidden=${!media}>${options()}${list()}${preview()}${thisClip()}${bars()}</div>${dock()}`;
}
