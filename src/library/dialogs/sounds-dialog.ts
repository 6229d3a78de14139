/** The dialog of sounds: effects and music that are made here or lie on the site, a search for more, and one's own. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { SoundChoice } from '../../audio/dsp';
import { formatTime, openDialog, SITE_NAME, showFailure } from '../../shell';
import { areCatalogueFilesLoaded, loadCatalogueFiles } from '../catalogue/catalogue-files';
import { ALL, MUSIC_GROUPS, SFX_CATEGORIES } from '../catalogue/chips';
import { libRender, MUSIC, type MusicEntry, renderCache, SFX, type SoundEntry, type SoundKind } from '../made';
import { fetchSound } from '../made/render';
import { type LibraryRecord, libAddFiles } from '../own';
import { type StockItem, stockFailureText, stockFile, stockFileAddress, stockSearch } from '../stock';
import { matching, musicSeconds } from './filter';
import { finderIn } from './finder';
import { FREESOUND_NOTE, isOwnMedia, OWN_MEDIA } from './library-texts';
import { listening } from './listening';
import { chipRow, grouped, type Row, resultsEnd, searchForm, soundRow, tabBar } from './parts';
import { Results } from './results';
import { libraryShelf } from './shelf';
import { COULD_NOT_OPEN, type OpenedSound, openSound, openSoundLibrary } from './sound-library';

type Tab = 'sfx' | 'search' | 'music' | 'mine';

const TABS = [
  ['sfx', 'Quick effects'],
  ['search', 'Sound effects'],
  ['music', 'Free music'],
  ['lib', 'Music library'],
  ['mine', 'My sounds'],
] as const;

const FIRST_ROWS = 150;
const MORE_ROWS = 300;

export function openSoundsDialog({ tab: first = 'sfx', onAdd }: SoundChoice): void {
  let tab: Tab = first;
  let words = '';
  const chips = { sfx: ALL, music: ALL };
  let limit = FIRST_ROWS;
  let isLoading = !areCatalogueFilesLoaded();
  let query = '';
  let results: Results | null = null;
  let adding: string | null = null;
  const closing = new AbortController();

  const update = () => {
    if (!closing.signal.aborted) dialog.update();
  };
  const heard = listening(update, COULD_NOT_OPEN);
  const shelf = libraryShelf({
    fits: ({ kind }) => kind === 'audio',
    get: (item) => stockFile(item),
    describe: ({ author, dur }) => ({
      kind: 'audio',
      src: ['Freesound', author].filter(Boolean).join(' · '),
      dur,
    }),
    kept: ({ title }) => `“${title}” saved to My library`,
    changed: update,
    heard,
  });

  /** The list from its top. */
  const begin = () => {
    limit = FIRST_ROWS;
    heard.stop();
    update();
    dialog.ov.querySelector('.lblist')!.scrollTop = 0;
  };

  const add = async (id: string, take: () => Promise<OpenedSound>, credit = '') => {
    heard.stop();
    adding = id;
    update();
    try {
      const { sound, name, kind, file } = await take();
      // Whoever has closed the dialog meanwhile wants nothing any more.
      if (closing.signal.aborted) return;
      dialog.close();
      onAdd(sound, name, kind, file, credit);
    } catch (error) {
      if (closing.signal.aborted) return;
      adding = null;
      update();
      showFailure(error, COULD_NOT_OPEN);
    }
  };

  const find = (asked: string) => {
    query = asked;
    results?.end();
    results = new Results(
      (manner) => finderIn((page) => stockSearch('freesound', 'sound', asked, page, '', manner)),
      update,
    );
    void results.more();
  };

  // ---------------------------------------------------------------- Rows

  const made = (kind: SoundKind, entry: MusicEntry | SoundEntry, about: string, time: string): Row => {
    const { k, name, file } = entry;
    const isTrack = kind === 'music' && file !== undefined;
    const isThere = renderCache.has(`${kind}:${k}`);
    return {
      id: k,
      name,
      about,
      time,
      waiting: isThere ? time : file === undefined ? 'Making…' : 'Loading…',
      hear: () => void heard.toggle(k, () => (isTrack ? file : libRender(kind, k))),
      add: () =>
        void add(k, async () => {
          if (!isTrack) return { sound: await libRender(kind, k), name, kind };
          const track = await fetchSound(file, `${name.replace(/[\\/:*?"<>|]+/g, '')}.mp3`);
          return { ...(await openSound(track, 'music')), name };
        }),
    };
  };

  const effectRow = (entry: SoundEntry): Row => {
    const isKnown = entry.file === undefined || entry.known || renderCache.has(`sfx:${entry.k}`);
    const about = entry.sub ?? (chips.sfx === ALL ? entry.cat : '');
    return made('sfx', entry, about, isKnown ? formatTime(entry.len, 1) : '');
  };

  const musicRow = (entry: MusicEntry): Row => {
    const about =
      entry.file === undefined ? `${entry.mood} · ${entry.bpm} BPM` : `by ${entry.by} · ${entry.genre}`;
    return made('music', entry, about, formatTime(musicSeconds(entry), 0));
  };

  const foundRow = (item: StockItem): Row => ({
    id: item.id,
    name: item.title,
    about: item.author && `by ${item.author}`,
    time: formatTime(item.dur, 1),
    waiting: 'Loading…',
    hear: () => void heard.toggle(item.id, () => stockFileAddress(item)),
    own: shelf.star(item),
    add: () => void add(item.id, async () => openSound(await stockFile(item, undefined, closing.signal))),
  });

  const ownRow = (record: LibraryRecord): Row => ({
    id: record.id,
    name: record.name,
    about: record.src || 'Your file',
    time: record.dur ? formatTime(record.dur, 1) : '',
    waiting: 'Loading…',
    hear: () => void heard.toggle(record.id, () => shelf.file(record.id)),
    own: shelf.bin(record),
    add: () => void add(record.id, async () => openSound(await shelf.file(record.id)), record.credit),
  });

  // ---------------------------------------------------------------- The tabs

  const list = (rows: readonly Row[], after: TemplateResult | typeof nothing = nothing) =>
    html`<div class="lblist" tabindex="-1">${repeat(
      rows,
      ({ id }) => id,
      (row) => soundRow(row, heard, adding),
    )}${after}</div>`;
  const empty = (text: string) => html`<p class="lbempty">${text}</p>`;

  const catalogue = (kind: SoundKind) => {
    const all = kind === 'sfx' ? SFX : MUSIC;
    const entries = matching<MusicEntry | SoundEntry>(all, chips[kind], words);
    const row = (entry: MusicEntry | SoundEntry) => ('cat' in entry ? effectRow(entry) : musicRow(entry));
    const left = entries.length - limit;
    const what = kind === 'sfx' ? 'effects' : 'tracks';
    const more = () => {
      limit += MORE_ROWS;
      update();
    };
    const nothingFound = isLoading
      ? 'Loading more sounds…'
      : `No ${what} match${words && ` “${words}”`}. Try another word.`;
    return html`<input type="search" id="lbFilter" autocomplete="off" .value=${words} aria-label="Filter"
        placeholder=${kind === 'sfx' ? 'Find a sound, e.g. laser, coin, door, applause' : 'Find music, e.g. piano, epic, chill, retro'}
        @input=${(event: Event) => {
          words = (event.target as HTMLInputElement).value.trim();
          begin();
        }}>
      ${chipRow(
        'Category',
        kind === 'sfx' ? SFX_CATEGORIES : MUSIC_GROUPS,
        (name) => name === chips[kind],
        (name) => {
          chips[kind] = name;
          begin();
        },
      )}
      ${list(
        entries.slice(0, limit).map(row),
        entries.length === 0
          ? empty(nothingFound)
          : left > 0
            ? html`<button class="btn lbmore" @click=${more}>Show more (${grouped(left)} more)</button>`
            : nothing,
      )}
      <p class="hint">${catalogueNote(all, what)}</p>`;
  };

  const searched = () => {
    const found = results?.found ?? [];
    const nothingFound = query
      ? 'Nothing found. Try another word.'
      : 'Search hundreds of thousands of real sounds, free to use anywhere.';
    return html`${searchForm(query, 'Search sounds, e.g. door, rain, applause', (asked) => {
      heard.stop();
      find(asked);
    })}
      ${list(
        found.map(foundRow),
        results ? resultsEnd(results, nothingFound, (error) => stockFailureText(error, 'Sound')) : nothing,
      )}
      <p class="hint">${isOwnMedia(found) ? OWN_MEDIA : FREESOUND_NOTE()}</p>`;
  };

  const own =
    () => html`<div class="btnrow"><button class="btn" @click=${() => void libAddFiles('audio/*', () => void shelf.load())}>Add your own files</button></div>
    ${list(
      shelf.records.map(ownRow),
      shelf.records.length === 0
        ? empty('Sounds you save appear here. Press the star next to a sound, or add your own files.')
        : nothing,
    )}
    <p class="hint">Saved on this device. Use them in any project.</p>`;

  const show = (next: Tab | 'lib') => {
    if (next === 'lib') {
      dialog.close();
      openSoundLibrary({ tab: 'music', onAdd });
      return;
    }
    tab = next;
    begin();
    if (next === 'mine') void shelf.load();
    if (next !== 'search') return;
    if (!results?.isRunning && !results?.found.length) find('');
    setTimeout(() => dialog.ov.querySelector<HTMLElement>('.lbsearch input')?.focus(), 30);
  };

  const dialog = openDialog({
    title: 'Sounds',
    width: 540,
    body: () => html`<div class="lb">${tabBar<Tab | 'lib'>(TABS, tab, show)}
      ${tab === 'search' ? searched() : tab === 'mine' ? own() : catalogue(tab)}</div>`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    onClose() {
      closing.abort();
      results?.end();
      heard.stop();
    },
  });

  void shelf.load();
  if (isLoading) {
    // Without them there is still all that is made here.
    void loadCatalogueFiles()
      .catch(() => {})
      .then(() => {
        isLoading = false;
        update();
      });
  }
}

/** "180 effects, made by Velmoran. Free to use …", with the names of all others whose sounds are listed. */
function catalogueNote(entries: readonly (MusicEntry | SoundEntry)[], what: string): string {
  const others = new Set(entries.flatMap((entry) => ('by' in entry && entry.by ? [entry.by] : [])));
  others.delete(SITE_NAME);
  const list = new Intl.ListFormat('en').format(others);
  const more = list && `, plus public-domain (CC0) ${what === 'effects' ? 'sounds' : 'music'} by ${list}`;
  return `${grouped(entries.length)} ${what}: made by ${SITE_NAME}${more}. Free to use anywhere, including monetised videos. No credit needed.`;
}
