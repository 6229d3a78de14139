/** The large library: free videos, pictures, music and sounds from elsewhere, and the user's own files. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import {
  failedNote,
  failureCode,
  fmtPercent,
  formatTime,
  icon,
  isCancel,
  openDialog,
  optionsHtml,
  showToast,
  withProgress,
} from '../../shell';
import { type LibraryChoice, type LibraryTab, openBrandKit } from '../choice';
import { type LibraryRecord, libAddFiles } from '../own';
import { BUSY, type StockItem, stockFailureText, stockFile, stockFileAddress } from '../stock';
import { type Asked, type Finder, musicFinder, stockFinder } from './finder';
import {
  GENRES,
  isOwnMedia,
  LIBRARY_TABS,
  lackingText,
  MOODS,
  NO_OWN_MUSIC,
  NOTHING_SAVED,
  ORDERS,
  OWN_MEDIA,
  SHAPES,
  TEXTS,
} from './library-texts';
import { listening } from './listening';
import { chipRow, grouped, searchForm, soundRow, tabBar } from './parts';
import { libraryShelf } from './shelf';

const KINDS = { audio: 'Sound', image: 'Photo', video: 'Video' } as const;

/** Shows how far it is, with a Cancel that ends it. */
function download(item: StockItem, title: string): Promise<File> {
  return withProgress(title, ({ set }, signal) =>
    stockFile(item, (fraction) => set(fraction, fmtPercent(fraction)), signal),
  );
}

const isSoundTab = (tab: LibraryTab) => tab === 'music' || tab === 'sfx';

export function openLibraryDialog(choice: LibraryChoice): void {
  const shown = LIBRARY_TABS.filter(([id]) => choice.tabs?.includes(id) ?? true);
  /** Nothing that has no sound is of use. */
  const onlySound = shown.every(([id]) => isSoundTab(id) || id === 'mine');
  let tab = choice.tab ?? shown[0]![0];
  const asked: Asked = { query: '', orient: choice.orient ?? '', mood: '', genre: '', sort: '' };
  let finder: Finder | null = null;
  let found: StockItem[] = [];
  let isRunning = false;
  /** Why a search takes long. */
  let delay = '';
  let searching = new AbortController();
  /** Why the last search found nothing: it stays where the results would be. */
  let reason = '';
  /** What this site has no service for. */
  const lacking = new Set<LibraryTab>();
  /** Until somebody chooses a tab, one that has something in it is looked for. */
  let isChosen = false;
  let adding: string | null = null;
  /** The card whose video plays in its small picture. */
  let playing: string | null = null;
  let isOpen = true;

  const update = () => {
    if (isOpen) dialog.update();
  };
  const heard = listening(update, "Couldn't play that one.");
  const shelf = libraryShelf({
    fits: ({ kind }) => !onlySound || kind !== 'image',
    get: (item) => download(item, 'Saving to My library'),
    describe: ({ src, dur, credit }) => ({ ...(isSoundTab(tab) && { kind: 'audio' }), src, dur, credit }),
    kept: () => 'Saved to My library',
    changed: update,
    heard,
  });

  /** Says why there is nothing. */
  const explain = (error: unknown) => {
    if (failureCode(error) !== 'setup' || tab === 'mine') {
      const text =
        tab === 'music' && failureCode(error) !== BUSY
          ? "Couldn't load the library right now. Check your connection."
          : stockFailureText(error, isSoundTab(tab) ? 'Sound' : 'Stock');
      if (found.length > 0 || tab === 'mine') showToast(text, 'warn');
      else reason = text;
      return;
    }
    lacking.add(tab);
    const next = isChosen ? undefined : shown.find(([id]) => !lacking.has(id));
    if (!next) return;
    showToast(lackingText(tab));
    show(next[0]);
  };

  const more = async () => {
    const own = finder;
    if (!own || isRunning) return;
    isRunning = true;
    delay = '';
    update();
    try {
      const items = await own.next();
      // Something else has been asked for meanwhile.
      if (own !== finder) return;
      const known = new Set(found.map(({ id }) => id));
      found = [...found, ...items.filter(({ id }) => !known.has(id) && known.add(id))];
    } catch (error) {
      if (own !== finder) return;
      finder = null;
      isRunning = false;
      if (isOpen) explain(error);
      update();
      return;
    }
    isRunning = false;
    update();
  };

  const search = (change: Partial<Asked> = {}) => {
    Object.assign(asked, change);
    heard.stop();
    playing = null;
    found = [];
    reason = '';
    delay = '';
    searching.abort();
    searching = new AbortController();
    isRunning = false;
    if (tab === 'mine') return;
    const { signal } = searching;
    const onWait = (text: string) => {
      if (signal.aborted) return;
      delay = text;
      update();
    };
    const manner = { signal, onWait };
    finder = tab === 'music' ? musicFinder({ ...asked }, manner) : stockFinder(tab, { ...asked }, manner);
    void more();
    dialog.ov.querySelector('.lblist')!.scrollTop = 0;
  };

  const choose = (next: LibraryTab | 'brand') => {
    isChosen = true;
    show(next);
  };
  const show = (next: LibraryTab | 'brand') => {
    if (next === 'brand') {
      dialog.close();
      openBrandKit();
      return;
    }
    tab = next;
    finder = null;
    search({ query: '', mood: '', genre: '' });
    update();
    if (tab === 'mine') void shelf.load();
  };

  // ---------------------------------------------------------------- What is done with a file

  const add = async (id: string, get: () => Promise<File>, item: StockItem | null, credit: string) => {
    heard.stop();
    playing = null;
    adding = id;
    update();
    try {
      const file = await get();
      if (!isOpen) return;
      dialog.close();
      choice.onPick(file, item, credit);
    } catch (error) {
      adding = null;
      update();
      if (!isCancel(error)) showToast("Couldn't download that file. Try another one.", 'warn');
    }
  };
  const addFound = (item: StockItem) =>
    void add(item.id, () => download(item, 'Downloading'), item, item.credit);
  // ---------------------------------------------------------------- Cards and rows

  interface Card {
    id: string;
    name: string;
    about: string;
    dur: number;
    thumb: string | null;
    /** Plays in the small picture. */
    preview: string;
    own: TemplateResult;
    /** For sounds. */
    hear?: () => void;
    add(): void;
  }

  const card = (one: Card) => {
    const { id, name, preview } = one;
    const isPlaying = playing === id || heard.id === id;
    const play = (on: boolean) => {
      if (!preview || (playing === id) === on) return;
      playing = on ? id : null;
      update();
    };
    // A finger has nothing to point with: there, and by keyboard, a press does it.
    const point = (on: boolean) => (event: PointerEvent) => {
      if (event.pointerType === 'mouse') play(on);
    };
    const press = (event: MouseEvent) => {
      const byMouse = event instanceof PointerEvent && event.pointerType === 'mouse';
      if (one.hear) one.hear();
      else if (!byMouse) play(playing !== id);
    };
    const picture = one.thumb
      ? html`<img src=${one.thumb} alt="" loading="lazy">`
      : preview
        ? html`<video src=${preview} preload="metadata" .muted=${true}></video>`
        : icon('music');
    const inside = html`${
      playing === id ? html`<video src=${preview} autoplay loop playsinline .muted=${true}></video>` : picture
    }${one.dur > 0 ? html`<span class="badge">${formatTime(one.dur, 0)}</span>` : nothing}`;
    return html`<div class="lbcard ${isPlaying ? 'playing' : ''}" data-id=${id} @pointerenter=${point(true)} @pointerleave=${point(false)}>
      ${
        preview || one.hear
          ? html`<button class="thumb" aria-label="${isPlaying ? 'Stop' : 'Play'} ${name}" @click=${press}>${inside}</button>`
          : html`<div class="thumb">${inside}</div>`
      }
      <b title=${name}>${name}</b><small>${one.about}</small>
      <div class="lbdo"><button class="btn lbadd" aria-label="Add ${name}" ?disabled=${adding !== null}
        @click=${one.add}>Add</button>${one.own}</div>
    </div>`;
  };

  const foundCard = (item: StockItem) =>
    card({
      ...item,
      name: item.title,
      about: [item.author, item.src].filter(Boolean).join(' · '),
      own: shelf.star(item),
      add: () => addFound(item),
    });

  const ownCard = (record: LibraryRecord) => {
    const { id, kind, src } = record;
    return card({
      ...record,
      about: [KINDS[kind], src].filter(Boolean).join(' · '),
      preview: '',
      own: shelf.bin(record),
      ...(kind === 'audio' && { hear: () => void heard.toggle(id, () => shelf.file(id)) }),
      add: () => void add(id, () => shelf.file(id), null, record.credit),
    });
  };

  const licence = ({ lic, credit }: StockItem) => {
    if (!lic) return nothing;
    const hint = credit ? `Credit needed: ${credit}` : 'No credit needed';
    return html`<span class="badge" title=${hint}>${credit ? 'Credit' : 'No credit'}</span>`;
  };

  const foundRow = (item: StockItem) => {
    const { id, title, author, genre, moods, bpm, dur } = item;
    const about = [author, genre, moods.slice(0, 3).join(', '), bpm > 0 && `${bpm} BPM`];
    return soundRow(
      {
        id,
        name: title,
        about: about.filter(Boolean).join(' · '),
        time: dur > 0 ? formatTime(dur, 0) : '',
        waiting: '…',
        badge: licence(item),
        hear: () => void heard.toggle(id, () => stockFileAddress(item)),
        own: shelf.star(item),
        add: () => addFound(item),
      },
      heard,
      adding,
    );
  };

  // ---------------------------------------------------------------- The tabs

  const isAsked = () => Boolean(asked.query || asked.mood || asked.genre);

  const select = (name: string, key: 'orient' | 'sort', choices: readonly (readonly [string, string])[]) =>
    html`<select aria-label=${name} @change=${(event: Event) =>
      search({
        [key]: (event.target as HTMLSelectElement).value,
      })}>${optionsHtml(choices, asked[key])}</select>`;

  const songCount = (count = 0) => {
    if (count === 0) return '';
    const [songs, match] = count === 1 ? ['track', 'matches'] : ['tracks', 'match'];
    return `${grouped(count)} ${songs}${isAsked() ? ` ${match}` : ''}`;
  };

  const musicChips = () => {
    const choose = (key: 'mood' | 'genre') => (name: string) =>
      search({ [key]: asked[key] === name ? '' : name });
    return html`${chipRow('Mood', MOODS, (name) => name === asked.mood, choose('mood'))}
      ${chipRow('Genre', GENRES, (name) => name === asked.genre, choose('genre'))}
      <div class="lbcount"><span>${songCount(finder?.matches)}</span>${select('Order', 'sort', ORDERS)}</div>`;
  };

  const searched = (type: Exclude<LibraryTab, 'mine'>) => {
    if (lacking.has(type)) {
      return html`<div class="lblist" tabindex="-1"><p class="lbempty">${lackingText(type)}</p></div>`;
    }
    const { placeholder, chips, note } = TEXTS[type];
    const isOn = (name: string) => name.toLowerCase() === asked.query.toLowerCase();
    const hasShape = type === 'video' || type === 'photo';
    const nothingFound = isRunning
      ? delay || 'Searching…'
      : isAsked() && finder
        ? 'Nothing found. Try another word.'
        : type === 'music' && finder
          ? NO_OWN_MUSIC
          : '';
    return html`${searchForm(
      asked.query,
      placeholder,
      (query) => search({ query }),
      hasShape ? select('Shape', 'orient', SHAPES) : nothing,
    )}
      ${type === 'music' ? musicChips() : chipRow('Ideas', chips, isOn, (name) => search({ query: isOn(name) ? '' : name }))}
      <div class="lblist ${isSoundTab(type) ? '' : 'lbgrid'}" tabindex="-1">
        ${repeat(found, ({ id }) => id, isSoundTab(type) ? foundRow : foundCard)}
        ${found.length === 0 && nothingFound ? html`<p class="lbempty">${nothingFound}</p>` : nothing}
        ${
          found.length === 0 && !isRunning && !finder
            ? html`<div class="lbempty">${reason ? failedNote(reason, () => search()) : html`<button class="btn" @click=${() => search()}>Try again</button>`}</div>`
            : nothing
        }
        ${
          found.length > 0 && finder?.more
            ? html`<button class="btn lbmore" ?disabled=${isRunning} @click=${() => void more()}>${isRunning ? delay || 'Loading…' : 'Show more'}</button>`
            : nothing
        }
      </div>
      <p class="hint">${isOwnMedia(found) ? OWN_MEDIA : note()}</p>`;
  };

  const own = () => {
    const accept = onlySound ? 'audio/*,video/*' : 'video/*,image/*,audio/*';
    return html`<div class="btnrow"><button class="btn" @click=${() => void libAddFiles(accept, () => void shelf.load())}>Add files from this device</button></div>
      <div class="lblist lbgrid" tabindex="-1">${repeat(shelf.records, ({ id }) => id, ownCard)}
        ${shelf.records.length === 0 ? html`<p class="lbempty">${NOTHING_SAVED}</p>` : nothing}</div>
      <p class="hint">Saved on this device and ready for any project.</p>`;
  };

  const { aside } = choice;
  const tabs: (readonly [LibraryTab | 'brand', string])[] = [...shown];
  if (!choice.tabs && openBrandKit.provided) tabs.push(['brand', 'Brand kit']);
  const dialog = openDialog({
    title: choice.title ?? 'Library',
    width: 900,
    body: () =>
      html`<div class="lb">${tabBar(tabs, tab, choose)}${tab === 'mine' ? own() : searched(tab)}</div>`,
    buttons: [
      ...(aside
        ? [
            {
              label: aside.label,
              cls: 'left ghost',
              onClick: (close: () => void) => {
                close();
                aside.open();
              },
            },
          ]
        : []),
      { label: 'Close', onClick: (close) => close() },
    ],
    onClose() {
      isOpen = false;
      searching.abort();
      heard.stop();
    },
  });
  show(tab);
}
