/** The large library: free videos, pictures, music and sounds from elsewhere, and the user's own files. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import {
  type DialogHandle,
  failureCode,
  fmtPercent,
  formatTime,
  isCancel,
  openDialog,
  optionsHtml,
  showToast,
  withProgress,
} from '../../shell';
import { type LibraryChoice, type LibraryTab, openBrandKit } from '../choice';
import { type LibraryRecord, libAddFiles } from '../own';
import { BUSY, type StockItem, stockFailureText, stockFile, stockFileAddress } from '../stock';
import { libraryCard } from './card';
import { type Asked, musicFinder, stockFinder } from './finder';
import {
  GENRES,
  isOwnMedia,
  LIBRARY_TABS,
  lackingText,
  MOODS,
  musicThere,
  NO_OWN_MUSIC,
  NOTHING_SAVED,
  ORDERS,
  OWN_MEDIA,
  SHAPES,
  TEXTS,
} from './library-texts';
import { listening } from './listening';
import { chipRow, grouped, type Row, resultsEnd, searchForm, soundRow, tabBar } from './parts';
import { Results } from './results';
import { libraryShelf } from './shelf';

/**
 * Keyed by the kind of a saved record. The word opens the second line of its card in My library.
 */
const KINDS = { audio: 'Sound', image: 'Photo', video: 'Video' } as const;

/** Shows how far it is, with a Cancel that ends it. */
function download(item: StockItem, title: string): Promise<File> {
  // The signal goes on to `stockFile`, so that Cancel ends the transfer itself. Both `add` and the
  // shelf stay silent about a failure that `isCancel` knows.
  return withProgress(title, ({ set }, signal) =>
    stockFile(item, (fraction) => set(fraction, fmtPercent(fraction)), signal),
  );
}

/**
 * Decides between rows and a grid of cards, the wording of failures, and whether a kept item is
 * marked as audio. My library counts as neither, as it may hold all kinds.
 */
const isSoundTab = (tab: LibraryTab) => tab === 'music' || tab === 'sfx';

/**
 * The badge goes by `credit` alone once `lic` is there: with a credit line it says "Credit" and
 * the hint shows that line, without one it says "No credit".
 */
function licence({ lic, credit }: StockItem): TemplateResult | typeof nothing {
  if (!lic) return nothing;
  const hint = credit ? `Credit needed: ${credit}` : 'No credit needed';
  return html`<span class="badge" title=${hint}>${credit ? 'Credit' : 'No credit'}</span>`;
}

/**
 * One open dialog. Whatever changes what is asked goes through `search`, which drops the old
 * `Results` and starts another; whatever changes what is seen ends in `update`, and the body is
 * then drawn from the fields as they are.
 */
class Library {
  private readonly tabs: typeof LIBRARY_TABS;
  /** Nothing that has no sound is of use. */
  private readonly onlySound: boolean;
  private tab: LibraryTab;
  /**
   * Changed in place by `search`. A change of tab empties the words, mood and genre, but shape and
   * order stay as they were chosen.
   */
  private readonly asked: Asked = { query: '', orient: '', mood: '', genre: '', sort: '' };
  /**
   * Null on My library, which has a shelf instead. Which object stands here also tells whether a
   * late answer still counts.
   */
  private results: Results | null = null;
  /** What this site has no service for. */
  private readonly lacking = new Set<LibraryTab>();
  /** Until somebody chooses a tab, one that has something in it is looked for. */
  private isChosen = false;
  /**
   * The id of what is being fetched for the project. While it is set, the Add buttons of all sound
   * rows are disabled.
   */
  private adding: string | null = null;
  /** The card whose video plays in its small picture. */
  private playing: string | null = null;
  private isOpen = true;

  /**
   * Searches, the shelf and the player may still report after the dialog has closed, and there is
   * nothing left to draw then.
   */
  private readonly update = () => {
    if (this.isOpen) this.dialog.update();
  };
  private readonly heard = listening(this.update, "Couldn't play that one.");
  /**
   * Has to stand below `update` and `heard`: both are read here while the fields are being set up,
   * not later.
   */
  private readonly shelf = libraryShelf({
    // Where only sound is of use, pictures are left out but videos stay.
    fits: ({ kind }) => !this.onlySound || kind !== 'image',
    get: (item) => download(item, 'Saving to My library'),
    // The kind is given only on the sound tabs. Elsewhere the spread of `false` adds no field at
    // all.
    describe: ({ src, dur, credit }) => ({ ...(isSoundTab(this.tab) && { kind: 'audio' }), src, dur, credit }),
    kept: () => 'Saved to My library',
    changed: this.update,
    heard: this.heard,
  });
  private readonly dialog: DialogHandle;

  /**
   * The order matters. The body of the dialog reads the tabs, the current tab and the shape, so
   * they come before `open`; `show` redraws and scrolls the dialog, so it comes after.
   */
  constructor(private readonly choice: LibraryChoice) {
    const { tabs, tab, orient = '' } = choice;
    // Keeps the order of `LIBRARY_TABS`, whatever the order in `choice`. Without a list all tabs
    // stay.
    this.tabs = LIBRARY_TABS.filter(([id]) => tabs?.includes(id) ?? true);
    // My library doesn't count against it: music with My library gives true, and one more tab of
    // photos makes it false.
    this.onlySound = this.tabs.every(([id]) => isSoundTab(id) || id === 'mine');
    this.tab = tab ?? this.tabs[0]![0];
    this.asked.orient = orient;
    this.dialog = this.open();
    this.show(this.tab);
  }

  private open() {
    const { aside, tabs, title = 'Library' } = this.choice;
    const all: (readonly [LibraryTab | 'brand', string])[] = [...this.tabs];
    // Offered only when the caller hasn't limited the tabs. It never becomes the current tab:
    // choosing it closes this dialog and opens another.
    if (!tabs && openBrandKit.provided) all.push(['brand', 'Brand kit']);
    const choose = (next: LibraryTab | 'brand') => {
      this.isChosen = true;
      if (next !== 'brand') this.show(next);
      else {
        this.dialog.close();
        openBrandKit();
      }
    };
    return openDialog({
      title,
      width: 900,
      body: () =>
        html`<div class="lb">${tabBar(all, this.tab, choose)}${
          this.tab === 'mine' ? this.mine() : this.searched(this.tab)
        }</div>`,
      buttons: [
        ...(aside ? [{ label: aside.label, cls: 'left ghost', onClick: this.goAside }] : []),
        { label: 'Close', onClick: (close) => close() },
      ],
      // The flag goes first, because stopping the sound calls `update`, which must no longer touch
      // the dialog.
      onClose: () => {
        this.isOpen = false;
        this.results?.end();
        this.heard.stop();
      },
    });
  }

  private readonly goAside = () => {
    this.dialog.close();
    this.choice.aside?.open(this.tab === 'music' ? 'music' : undefined);
  };

  private get noMusic(): string | TemplateResult {
    const { aside } = this.choice;
    return aside ? musicThere(aside.label, this.goAside) : NO_OWN_MUSIC;
  }

  /**
   * Choosing the current tab again also starts afresh, with an empty search field.
   */
  private show(tab: LibraryTab): void {
    this.tab = tab;
    this.search({ query: '', mood: '', genre: '' });
    if (tab === 'mine') void this.shelf.load();
  }

  /**
   * Merges the change into what was asked before, so a new mood keeps the words and new words keep
   * the mood. Sound and video previews end here, since their rows may be gone in a moment.
   */
  private search(change: Partial<Asked>): void {
    const { tab, asked } = this;
    Object.assign(asked, change);
    this.heard.stop();
    this.playing = null;
    // Aborts what is under way. The old results then no longer ask for a redraw, even if an answer
    // still comes.
    this.results?.end();
    this.results = null;
    if (tab !== 'mine') {
      const question = { ...asked };
      const results = new Results(
        (manner) => (tab === 'music' ? musicFinder(question, manner) : stockFinder(tab, question, manner)),
        this.update,
      );
      // Set before `more`, which redraws at once to say that it is searching and needs the new
      // object in place.
      this.results = results;
      // `more` keeps a failure in `results.failure` instead of rejecting, so it is looked up here.
      // The comparison leaves out a search that another has replaced meanwhile.
      void results.more().then(() => {
        if (results === this.results && failureCode(results.failure) === 'setup') this.leaveOut(tab);
      });
    }
    this.update();
    // After the redraw, so that the list of the new tab is the one that moves to its top. Each
    // form of the body has to contain a `.lblist`, or this fails.
    this.dialog.ov.querySelector('.lblist')!.scrollTop = 0;
  }

  private leaveOut(tab: Exclude<LibraryTab, 'mine'>): void {
    this.lacking.add(tab);
    // Looks from the start of the bar, not from the current tab: if sound effects were opened
    // first and are lacking, videos come next. My library never gets into `lacking`, so it can be
    // the last resort. After somebody's own choice the tab stays and says what is lacking.
    const next = this.isChosen ? undefined : this.tabs.find(([id]) => !this.lacking.has(id));
    if (!next) {
      this.update();
      return;
    }
    showToast(lackingText(tab));
    this.show(next[0]);
  }

  /**
   * Fetches first and closes the dialog only once the file is there, so that a failure leaves the
   * list open for another try. `item` is null for the user's own files.
   */
  private async add(id: string, get: () => Promise<File>, item: StockItem | null, credit: string) {
    this.heard.stop();
    this.playing = null;
    this.adding = id;
    this.update();
    try {
      const file = await get();
      // Closed while the file was on its way: it is dropped, and `onPick` isn't called.
      if (!this.isOpen) return;
      this.dialog.close();
      this.choice.onPick(file, item, credit);
    } catch (error) {
      this.adding = null;
      this.update();
      if (!isCancel(error)) showToast("Couldn't download that file. Try another one.", 'warn');
    }
  }

  private readonly addFound = (item: StockItem) =>
    void this.add(item.id, () => download(item, 'Downloading'), item, item.credit);

  // ---------------------------------------------------------------- Cards and rows

  private card(card: Parameters<typeof libraryCard>[0]): TemplateResult {
    return libraryCard(card, {
      isPlaying: this.playing === card.id,
      isHeard: this.heard.id === card.id,
      isAdding: this.adding !== null,
      play: (on) => {
        // A card that reports its end late must not clear the mark of another. If B plays and A
        // says off, both sides are false and nothing changes.
        if ((this.playing === card.id) === on) return;
        this.playing = on ? card.id : null;
        this.update();
      },
    });
  }

  private readonly foundCard = (item: StockItem) =>
    this.card({
      ...item,
      name: item.title,
      about: [item.author, item.src].filter(Boolean).join(' · '),
      own: this.shelf.star(item),
      add: () => this.addFound(item),
    });

  private readonly ownCard = (record: LibraryRecord) => {
    const { id, kind, src, credit } = record;
    const { heard, shelf } = this;
    return this.card({
      ...record,
      about: [KINDS[kind], src].filter(Boolean).join(' · '),
      preview: '',
      own: shelf.bin(record),
      ...(kind === 'audio' && { hear: () => void heard.toggle(id, () => shelf.file(id)) }),
      add: () => void this.add(id, () => shelf.file(id), null, credit),
    });
  };

  private readonly foundRow = (item: StockItem) => {
    const { id, title, author, genre, moods, bpm, dur } = item;
    // Empty parts drop out below. An author Ana without a genre, four moods and 120 beats give
    // "Ana · Dark, Epic, Calming · 120 BPM", as only three moods are taken.
    const about = [author, genre, moods.slice(0, 3).join(', '), bpm > 0 && `${bpm} BPM`];
    const row: Row = {
      id,
      name: title,
      about: about.filter(Boolean).join(' · '),
      time: dur > 0 ? formatTime(dur, 0) : '',
      waiting: '…',
      badge: licence(item),
      hear: () => void this.heard.toggle(id, () => stockFileAddress(item)),
      own: this.shelf.star(item),
      add: () => this.addFound(item),
    };
    return soundRow(row, this.heard, this.adding);
  };

  // ---------------------------------------------------------------- The tabs

  private get isAsked(): boolean {
    // Shape and order don't count, as they alone name nothing to look for.
    const { query, mood, genre } = this.asked;
    return Boolean(query || mood || genre);
  }

  private select(name: string, key: 'orient' | 'sort', choices: readonly (readonly [string, string])[]) {
    const choose = ({ target }: Event) => this.search({ [key]: (target as HTMLSelectElement).value });
    return html`<select aria-label=${name} @change=${choose}>${optionsHtml(choices, this.asked[key])}</select>`;
  }

  /**
   * Nothing for 0, then "1 track" or "1,234 tracks", and once something is asked "1 track matches"
   * or "1,234 tracks match". The number can grow as pages from elsewhere are added.
   */
  private songCount(count = 0): string {
    if (count === 0) return '';
    const [songs, match] = count === 1 ? ['track', 'matches'] : ['tracks', 'match'];
    return `${grouped(count)} ${songs}${this.isAsked ? ` ${match}` : ''}`;
  }

  private musicChips(): TemplateResult {
    const { asked } = this;
    // Pressing the chip that is on takes the choice back.
    const choose = (key: 'mood' | 'genre') => (name: string) =>
      this.search({ [key]: asked[key] === name ? '' : name });
    return html`${chipRow('Mood', MOODS, (name) => name === asked.mood, choose('mood'))}
      ${chipRow('Genre', GENRES, (name) => name === asked.genre, choose('genre'))}
      <div class="lbcount"><span>${this.songCount(this.results?.matches)}</span>${this.select('Order', 'sort', ORDERS)}</div>`;
  }

  private whyNot(error: unknown): string {
    return this.tab === 'music' && failureCode(error) !== BUSY
      ? "Couldn't load the library right now. Check your connection."
      : stockFailureText(error, isSoundTab(this.tab) ? 'Sound' : 'Stock');
  }

  private searched(tab: Exclude<LibraryTab, 'mine'>): TemplateResult {
    if (this.lacking.has(tab)) {
      return html`<div class="lblist" tabindex="-1"><p class="lbempty">${lackingText(tab)}</p></div>`;
    }
    const { asked, results } = this;
    const { placeholder, chips, note } = TEXTS[tab];
    const found = results?.found ?? [];
    // Typing "ocean" lights up the chip Ocean too, and pressing it then empties the search.
    const isOn = (name: string) => name.toLowerCase() === asked.query.toLowerCase();
    const hasShape = tab === 'video' || tab === 'photo';
    const empty = tab === 'music' && !this.isAsked ? this.noMusic : 'Nothing found. Try another word.';
    return html`${searchForm(
      asked.query,
      placeholder,
      (query) => this.search({ query }),
      hasShape ? this.select('Shape', 'orient', SHAPES) : nothing,
    )}
      ${tab === 'music' ? this.musicChips() : chipRow('Ideas', chips, isOn, (name) => this.search({ query: isOn(name) ? '' : name }))}
      <div class="lblist ${isSoundTab(tab) ? '' : 'lbgrid'}" tabindex="-1">
        ${repeat(found, ({ id }) => id, isSoundTab(tab) ? this.foundRow : this.foundCard)}
        ${results && resultsEnd(results, empty, (error) => this.whyNot(error))}
      </div>
      <p class="hint">${isOwnMedia(found) ? OWN_MEDIA : note()}</p>`;
  }

  private mine(): TemplateResult {
    const { shelf } = this;
    // Goes with what the shelf lets through, so that a file added here also shows up in its list.
    const accept = this.onlySound ? 'audio/*,video/*' : 'video/*,image/*,audio/*';
    return html`<div class="btnrow"><button class="btn" @click=${() => void libAddFiles(accept, () => void shelf.load())}>Add files from this device</button></div>
      <div class="lblist lbgrid" tabindex="-1">${repeat(shelf.records, ({ id }) => id, this.ownCard)}
        ${shelf.records.length === 0 ? html`<p class="lbempty">${NOTHING_SAVED}</p>` : nothing}</div>
      <p class="hint">Saved on this device and ready for any project.</p>`;
  }
}

export function openLibraryDialog(choice: LibraryChoice): void {
  new Library(choice);
}
