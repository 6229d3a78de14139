/** The source monitor: a file of its own beside the picture, to mark the part that is wanted. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import {
  byId,
  capturePointer,
  clamp,
  type DialogHandle,
  icon,
  isCovered,
  isTouchScreen,
  isTyping,
  listen,
  openDialog,
  players,
  shortcutKey,
  showToast,
  stopOtherPlayers,
} from '../../../../shell';
import {
  closePage,
  formatTimecode,
  frameRate,
  isPageOpen,
  itemLength,
  itemStart,
  type MediaRecord,
  mediaOf,
  openPage,
  resetProject,
  srcTime,
  type TimelineClip,
  VX,
  v1At,
  vFind,
  vRefresh,
} from '../../../core';
import { type SourceMode, sourceEdit } from './edit';

/**
 * Names the page, the entry among the players and the element in the document alike.
 */
export const SOURCE_PAGE = 'srcMon';
const WIDE_PX = 1200;
/**
 * A photo has no length of its own, so this is how long one lasts when it is put on the timeline.
 */
const PHOTO_SECONDS = 4;
const LEAST_PART = 0.05;
const FASTEST = 8;

/**
 * What is open and how it is marked. `m` is null while nothing is open, and a mark that is null
 * stands for that end of the file.
 */
export const SOURCE_MON = {
  m: null as MediaRecord | null,
  /** The marks, in seconds of the file. */
  inT: null as number | null,
  outT: null as number | null,
  /** The docked monitor gets the keys. */
  focus: false,
};

/**
 * Set only while the monitor is a dialog. Docked beside the picture it stays null, and isPageOpen
 * tells instead.
 */
let dialog: DialogHandle | null = null;
let player: HTMLMediaElement | null = null;
/**
 * Where to go once the file can be sought in, or null when there is nothing to wait for.
 */
let startAt: number | null = null;

/**
 * The player knows best, but its duration is NaN until the metadata is there and may be infinite.
 * Until then the record's own value counts, or 0.
 */
const length = (): number => {
  if (SOURCE_MON.m?.kind === 'image') return PHOTO_SECONDS;
  const { duration } = player ?? {};
  return duration && Number.isFinite(duration) ? duration : (SOURCE_MON.m?.duration ?? 0);
};

const now = () => player?.currentTime ?? 0;

function draw(): void {
  if (dialog) dialog.update();
  else if (isPageOpen(SOURCE_PAGE)) vRefresh();
}

/** Follows the playing file; the rest of the monitor stands. */
function showPlace(): void {
  const head = document.getElementById('smHead');
  // At 15 of 60 seconds the head stands at 25%. An unknown length of 0 counts as 1, which avoids
  // dividing by zero.
  if (head) head.style.left = `${(100 * now()) / (length() || 1)}%`;
  const clock = document.getElementById('smTc');
  if (clock) clock.textContent = formatTimecode(now());
}

/**
 * lit calls this without an element when the old one is taken out, so `player` doesn't keep
 * pointing at it.
 */
function setPlayer(element?: Element): void {
  player = (element as HTMLMediaElement | undefined) ?? null;
}

/**
 * A part that is too short counts as no marks at all: in at 10 and out at 10.03 gives the whole
 * file.
 */
function marked(): [from: number, to: number] {
  const from = SOURCE_MON.inT ?? 0;
  const to = SOURCE_MON.outT ?? length();
  return to - from < LEAST_PART ? [0, length()] : [from, to];
}

function markIn(): void {
  SOURCE_MON.inT = now();
  // An out mark at or before the new in mark is dropped. With out at 10, marking in at 12 leaves
  // 12 to the end.
  if (SOURCE_MON.outT !== null && SOURCE_MON.outT <= SOURCE_MON.inT) SOURCE_MON.outT = null;
  draw();
}

function markOut(): void {
  SOURCE_MON.outT = now();
  if (SOURCE_MON.inT !== null && SOURCE_MON.inT >= SOURCE_MON.outT) SOURCE_MON.inT = null;
  draw();
}

function seek(time: number): void {
  if (player) player.currentTime = clamp(time, 0, length());
  showPlace();
}

function togglePlay(): void {
  if (!player) return;
  if (player.paused) {
    stopOtherPlayers(SOURCE_PAGE);
    // Speed that was raised with L doesn't carry over to the next start.
    player.playbackRate = 1;
    player.play().catch(() => showToast("Couldn't play this file.", 'warn'));
  } else player.pause();
}

/**
 * From a pause the first press plays at normal speed; the next ones go to 2, 4 and 8 times, where
 * it stays.
 */
function faster(): void {
  if (!player) return;
  if (player.paused) togglePlay();
  else player.playbackRate = Math.min(FASTEST, player.playbackRate * 2);
}

function use(mode: SourceMode): void {
  // The record may have been renewed, as missing files are when they are found.
  const m = SOURCE_MON.m && VX.media.get(SOURCE_MON.m.id);
  if (!m || (m.kind === 'audio' && mode === 'top')) return;
  // Has to be read before the monitor closes, because closing clears the marks.
  const [from, to] = marked();
  // The marks stay in a docked monitor, for the next part.
  if (dialog) closeSourceMonitor();
  sourceEdit(m, from, to, mode);
}

const KEYS: Readonly<Record<string, () => void>> = {
  Escape: () => closeSourceMonitor(),
  ' ': togglePlay,
  i: markIn,
  o: markOut,
  k: () => player?.pause(),
  l: faster,
  // There is no playing backwards: each press pauses and goes back one second.
  j() {
    player?.pause();
    seek(now() - 1);
  },
  // One frame of the project, not of the file: 0.04 seconds at 25 frames a second.
  ArrowLeft: () => seek(now() - 1 / frameRate()),
  ArrowRight: () => seek(now() + 1 / frameRate()),
  ',': () => use('insert'),
  '.': () => use('over'),
};

function pressKey(event: KeyboardEvent): void {
  const isDocked = isPageOpen(SOURCE_PAGE);
  if (!SOURCE_MON.m || (!isDocked && !dialog) || isTyping(event.target)) return;
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  // The docked monitor shares the window with the timeline, so it takes keys only after a press
  // inside it or right after opening. A dialog needs no such test.
  if (isDocked && (!SOURCE_MON.focus || isCovered() || byId('view-video').hidden)) return;
  const run = KEYS[event.key.length === 1 ? shortcutKey(event) : event.key];
  if (!run) return;
  event.preventDefault();
  // Together with listening in the capture phase, this keeps the same key from also reaching the
  // timeline's shortcuts.
  event.stopImmediatePropagation();
  run();
}

function dragBar(event: PointerEvent): void {
  const bar = event.currentTarget as HTMLElement;
  const go = ({ clientX }: PointerEvent) => {
    const { left, width } = bar.getBoundingClientRect();
    // The clamp lets the pointer leave the bar during a drag: beyond either edge it stays at the
    // start or the end.
    seek(clamp((clientX - left) / width, 0, 1) * length());
  };
  capturePointer(bar, event);
  // A plain press already seeks, without any movement.
  go(event);
  bar.onpointermove = go;
  bar.onpointerup = bar.onpointercancel = () => {
    bar.onpointermove = null;
  };
}

/** Goes to where it was opened for, once the file is there. */
function goToStart(): void {
  // With readyState 0 not even the length is known. `startAt` is then kept, and the loadedmetadata
  // handler calls this again.
  if (startAt === null || !player?.readyState) return;
  seek(startAt);
  // Cleared, so that a later load doesn't jump back here.
  startAt = null;
}

function viewer({ kind, url, thumb }: MediaRecord): TemplateResult {
  if (kind === 'image') return html`<img src=${thumb || url} alt="">`;
  const loaded = () => {
    goToStart();
    draw();
  };
  // Buttons follow what the player does by itself, such as stopping at the end.
  return kind === 'audio'
    ? html`<span class="smsound">${icon('wave')}</span><audio ${ref(setPlayer)} src=${url} preload="auto"
        @loadedmetadata=${loaded} @timeupdate=${showPlace} @seeked=${showPlace} @play=${draw} @pause=${draw}></audio>`
    : html`<video ${ref(setPlayer)} src=${url} preload="auto" playsinline @loadedmetadata=${loaded}
        @timeupdate=${showPlace} @seeked=${showPlace} @play=${draw} @pause=${draw} @click=${togglePlay}></video>`;
}

function controls(): TemplateResult {
  const { inT, outT } = SOURCE_MON;
  const whole = length() || 1;
  // Marks at 15 and 30 of 60 seconds draw a band that begins at 25% and is 25% wide.
  const [from, to] = [inT ?? 0, outT ?? whole];
  const isMarked = inT !== null || outT !== null;
  // The clock's text and the head's position are no bound values, so rendering again leaves what
  // showPlace wrote there.
  return html`<div id="smBar" role="slider" tabindex="0" aria-label="Place in the file" aria-valuemin="0"
      aria-valuemax=${Math.round(whole)} aria-valuenow=${Math.round(now())} @pointerdown=${dragBar}>
      <i id="smIO" ?hidden=${!isMarked} style="left:${(100 * from) / whole}%;width:${(100 * (to - from)) / whole}%"></i>
      <i id="smHead"></i></div>
    <div class="smrow">
      <button class="btn icon" id="smPlay" title="Play or pause (Space)" aria-label="Play or pause" @click=${togglePlay}>${icon(player && !player.paused ? 'pause' : 'play')}</button>
      <output class="tc" id="smTc" aria-live="off">00:00:00:00</output>
      <button class="btn" id="smIn" title="Mark in (I)" @click=${markIn}>In</button>
      <button class="btn" id="smOut" title="Mark out (O)" @click=${markOut}>Out</button>
      <small id="smDur">${isMarked ? `${formatTimecode(Math.max(0, to - from))} marked` : nothing}</small>
    </div>`;
}

function monitor(inDialog: boolean): TemplateResult {
  const { m } = SOURCE_MON;
  if (!m) return html``;
  const way = (mode: SourceMode, label: string, title: string) =>
    html`<button class="btn" title=${title} @click=${() => use(mode)}>${label}</button>`;
  return html`${
    inDialog
      ? html`<p class="hint">${m.name}</p>`
      : html`<div class="phead"><h2 title=${m.name}>Source · ${m.name}</h2>
          <button class="btn ghost icon" title="Close (Esc)" aria-label="Close" @click=${closeSourceMonitor}>${icon('x')}</button></div>`
  }
    <div class="smview">${viewer(m)}</div>
    ${m.kind === 'image' ? nothing : controls()}
    <div class="smrow" id="smUse">
      ${way('insert', 'Insert', 'Insert at the playhead and push the rest later (,)')}
      ${way('over', 'Overwrite', 'Replace what is at the playhead for the same length (.)')}
      ${m.kind === 'audio' ? nothing : way('top', 'Place on top', 'Put it on a track above, at the playhead')}
      ${way('append', 'Append', 'Add to the end')}
    </div>
    ${isTouchScreen() ? nothing : html`<p class="hint">Space plays, J K L shuttle, I and O mark the part you want, comma inserts and full stop overwrites at the timeline playhead.</p>`}`;
}

/** Beside the picture. */
export const sourceMonitor = () => monitor(false);

/**
 * Serves both forms of the monitor. `dialog` is emptied before the dialog closes, so that a draw
 * in between doesn't update it any more.
 */
function closeSourceMonitor(): void {
  player?.pause();
  const open = dialog;
  dialog = null;
  open?.close();
  if (isPageOpen(SOURCE_PAGE)) closePage(SOURCE_PAGE);
  Object.assign(SOURCE_MON, { m: null, inT: null, outT: null, focus: false });
}

export function openSourceMonitor(media: MediaRecord | undefined, at?: number): void {
  // The record may be undefined, as a double click looks it up by id and can find none. A sound
  // without a url has nothing to play.
  if (!media || (media.kind === 'audio' && !media.url)) return;
  player?.pause();
  // Comes before the new record is set, because the old dialog's onClose sets `m` to null.
  dialog?.close();
  Object.assign(SOURCE_MON, { m: media, inT: null, outT: null, focus: true });
  startAt = at ?? null;
  // Docks only where the window is wide enough and the video view shows; otherwise the monitor
  // opens as a dialog.
  if (innerWidth >= WIDE_PX && !byId('view-video').hidden) {
    if (isPageOpen(SOURCE_PAGE)) vRefresh();
    else openPage(SOURCE_PAGE);
    // The file that shows already isn't loaded anew.
    goToStart();
    return;
  }
  dialog = openDialog({
    title: 'Source monitor',
    body: () => monitor(true),
    width: 640,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    // The Close button doesn't go through closeSourceMonitor, so the player is stopped and the
    // record let go here too.
    onClose() {
      dialog = null;
      player?.pause();
      SOURCE_MON.m = null;
    },
  });
}

/** Opens the file of the clip under the playhead at the very picture that shows. */
export function matchFrame(): void {
  // A selected clip goes before the one at the playhead. A selected text or sound is passed over.
  const chosen = VX.sel && (VX.sel.kind === 'v1' || VX.sel.kind === 'ovl') ? VX.sel : null;
  const clip = (chosen ? vFind(chosen) : v1At(VX.time)?.a?.c) as TimelineClip | null | undefined;
  const media = clip && mediaOf(clip);
  if (!clip || !media) {
    showToast('Put the playhead over a clip.');
    return;
  }
  // Clips on the main track have no `start`, as their place follows from those before them.
  const kind = 'start' in clip ? 'ovl' : 'v1';
  // The playhead may be outside a selected clip. For one from 10 to 14 seconds and a playhead at
  // 20, this gives 4, its end.
  const local = clamp(VX.time - itemStart(kind, clip as never), 0, itemLength(kind, clip as never));
  openSourceMonitor(media, clamp(srcTime(clip, local), 0, media.duration));
}

export function listenToSourceMonitor(): void {
  players.add({ id: SOURCE_PAGE, staysIn: (view) => view === 'video', stop: () => player?.pause() });
  // Its file belongs to the project that is left.
  resetProject.extend('source monitor', (next) => () => {
    // Closed first, while the project that the file belongs to is still there.
    closeSourceMonitor();
    next();
  });
  listen(document, 'dblclick', ({ target }) => {
    const file = (target as Element).closest<HTMLElement>('#vBin .vmedia');
    // A double click on a button within the tile is left to that button.
    if (!file || (target as Element).closest('button')) return;
    openSourceMonitor([...VX.media.values()].find(({ id }) => String(id) === file.dataset['mid']));
  });
  listen(window, 'keydown', pressKey, { capture: true });
  listen(document, 'pointerdown', ({ target }) => {
    const monitor = document.getElementById(SOURCE_PAGE);
    // Each press anywhere decides anew who gets the keys: inside the docked monitor they are its
    // own, outside they go back to the editor.
    SOURCE_MON.focus = monitor !== null && target instanceof Node && monitor.contains(target);
  });
}
