/** What can be done in the shorts maker, without its dialog. What was typed and chosen stays until the page is closed. */
import * as v from 'valibot';
import { BUSY, isExplained, type SearchManner, stockFailureText } from '../../library';
import {
  failureCode,
  isPicture,
  isVideo,
  mapAtOnce,
  PHOTO_FILES,
  pickFiles,
  readSetting,
  showToast,
  writeSetting,
} from '../../shell';
import { surpriseList } from './bank';
import { findRowClips } from './find-clips';
import type { ShortsFormat, ShortsIdea } from './format';
import type { ShortsList } from './list';
import type { ShortsLookKey } from './looks';
import { findIdea, rememberIdea } from './new-idea';
import { filePicture, showable, stockPicture } from './pictures';
import { clipQueries, titleWords } from './queries';
import {
  countInTitle,
  dropStock,
  growTo,
  listOf,
  renumber,
  type ShortsMakerState,
  type ShortsRow,
  soundPlace,
  startState,
  takeIdea,
} from './rows-of-list';

export const VOICE_SETTINGS_KEY = 'velmoran.vvvoice';

const Voice = v.object({
  on: v.fallback(v.boolean(), true),
  voice: v.fallback(v.string(), 'am_puck'),
  speed: v.fallback(v.string(), '1'),
});
export type VoiceSettings = v.InferOutput<typeof Voice>;

export const readVoiceSettings = (): VoiceSettings =>
  readSetting(VOICE_SETTINGS_KEY, Voice, { on: true, voice: 'am_puck', speed: '1' });

export const keepVoiceSettings = (settings: VoiceSettings): void => {
  writeSetting(VOICE_SETTINGS_KEY, settings);
};

export const CLIP_FILES = `video/*,${PHOTO_FILES}`;
const AT_ONCE = 3;

const makers = new Map<string, ShortsMaker>();

/** The one of this format, as it was left. */
export function makerOf(format: ShortsFormat, look?: ShortsLookKey): ShortsMaker {
  const maker = makers.get(format.k) ?? new ShortsMaker(format);
  makers.set(format.k, maker);
  if (look) maker.state.lk = look;
  return maker;
}

interface Search {
  word?: string | undefined;
  signal?: AbortSignal | undefined;
  spare?: SearchManner['spare'];
}

export class ShortsMaker {
  state: ShortsMakerState;
  /** Whether an idea is being found. */
  isThinking = false;
  /** Draws anew whatever shows it. */
  changed: () => void = () => {};

  constructor(readonly format: ShortsFormat) {
    this.state = startState(format);
  }

  get list(): ShortsList {
    return listOf(this.format, this.state);
  }

  get isSearching(): boolean {
    return this.state.rows.some(({ busy }) => busy);
  }

  // ---------------------------------------------------------------- Lists

  /** Puts something in the place of the list, and offers to take it back. */
  private replace(change: () => void, note?: Parameters<typeof showToast>): void {
    const before = { ...this.state, rows: this.state.rows.map((row) => ({ ...row, busy: false })) };
    change();
    this.changed();
    const undo = () => {
      this.state = { ...before, lk: this.state.lk };
      this.changed();
    };
    const [text = 'Here is a new list.', kind = ''] = note ?? [];
    showToast(text, kind, { label: 'Undo', fn: undo });
  }

  /** `isOpen` tells whether somebody still waits for it. */
  async newIdea(isOpen: () => boolean): Promise<void> {
    if (this.isThinking) return;
    this.isThinking = true;
    this.changed();
    try {
      const { format, state } = this;
      const { idea, note, isAnew, isRandom } = await findIdea(format, state.rows.length, state.topic.trim());
      if (!isOpen()) return;
      if (isRandom) {
        this.replace(() => this.takeSurprise(idea), note && [...note]);
        return;
      }
      this.replace(() => takeIdea(format, this.state, idea), note && [...note]);
      rememberIdea(format, idea.key ?? this.state.title, isAnew);
      void this.findAll('preview');
    } finally {
      this.isThinking = false;
      this.changed();
    }
  }

  surprise(): void {
    this.replace(() => this.takeSurprise(surpriseList(this.format, this.state.rows.length)));
  }

  /** Row by row: those that the list doesn't reach keep their text. */
  private takeSurprise({ title, items }: ShortsIdea): void {
    const { format, state } = this;
    for (const [i, row] of state.rows.entries()) {
      const item = items[i];
      if (!item) break;
      row.name = item.name;
      row.q = item.search;
      if (item.place !== undefined) row.place = soundPlace(format, item.place);
      dropStock(row);
    }
    renumber(format, state.rows);
    state.title = countInTitle(title, state.rows.length);
  }

  // ---------------------------------------------------------------- Clips

  /** Searches by what the row says, or by a word. Fails when nothing can be searched, and with "cancel". */
  async search(
    row: ShortsRow,
    { word, signal = new AbortController().signal, spare }: Search = {},
  ): Promise<void> {
    const { format, list, state } = this;
    const i = state.rows.indexOf(row);
    if (row.busy || i < 0) return;
    row.busy = true;
    this.changed();
    try {
      const queries = word ? [word] : clipQueries(format, list, i);
      const { name } = row;
      const about = titleWords(format, list.title);
      const found = await findRowClips(queries, Math.max(2, format.dur), about, { signal, spare });
      // Something else may have been typed meanwhile, or a file chosen.
      if (row.name !== name || (row.file && !word)) return;
      if (found.length > 0) {
        const taken = this.takenBut(row);
        const free = found.findIndex(({ id }) => !taken.has(id));
        delete row.file;
        row.stock = { q: queries[0]!, list: found, i: Math.max(0, free) };
        void this.showStock(row);
      } else if (word) {
        showToast(`No stock clips found for “${word}”. Try another word.`, 'warn');
      }
    } finally {
      row.busy = false;
      this.changed();
    }
  }

  /** The results that other rows have. */
  private takenBut(row: ShortsRow): ReadonlySet<string> {
    return new Set(
      this.state.rows.flatMap((other) =>
        other !== row && other.stock ? [other.stock.list[other.stock.i]!.id] : [],
      ),
    );
  }

  private async showStock(row: ShortsRow): Promise<void> {
    const chosen = () => row.stock?.list[row.stock.i];
    const item = chosen()!;
    row.thumb = item.thumb;
    delete row.picture;
    const shown = await stockPicture(item);
    if (!shown || chosen() !== item) return;
    Object.assign(row, shown);
    this.changed();
  }

  /** The same, and tells what goes wrong. */
  async searchAndTell(row: ShortsRow, word?: string): Promise<void> {
    try {
      await this.search(row, { word });
    } catch (error) {
      tellSearchFailure(error);
    }
  }

  /** For all rows without a file of their own. What a preview finds no search for is found when the video is made. */
  async findAll(spare?: Search['spare']): Promise<void> {
    const rows = this.state.rows.filter(({ file, name }) => !file && name.trim());
    const seeker = new Seeker(this, { spare });
    await mapAtOnce(rows, AT_ONCE, (row) => seeker.find(row));
    if (!seeker.failure || (spare && failureCode(seeker.failure) === BUSY)) return;
    if (!rows.some(({ stock }) => stock)) tellSearchFailure(seeker.failure);
  }

  /** The next result that no other row has. */
  swap(row: ShortsRow): void {
    const { stock } = row;
    if (!stock) return;
    const taken = this.takenBut(row);
    const { length } = stock.list;
    for (let next = 1; next <= length; next++) {
      const i = (stock.i + next) % length;
      if (taken.has(stock.list[i]!.id)) continue;
      stock.i = i;
      break;
    }
    void this.showStock(row);
    this.changed();
  }

  async giveFile(asked: ShortsRow, given: File): Promise<void> {
    const { rows } = this.state;
    const place = rows.indexOf(asked);
    asked.busy = true;
    this.changed();
    const file = await showable(given).catch(() => null);
    asked.busy = false;
    // Another list may have come meanwhile: own files stay in their rows.
    const row = this.state.rows === rows ? asked : this.state.rows[place];
    if (!file) showToast(`“${given.name}” can't be shown in a video. Choose a JPG, PNG or MP4.`, 'warn');
    if (!file || !row) {
      this.changed();
      return;
    }
    delete row.stock;
    delete row.picture;
    delete row.thumb;
    row.file = file;
    this.changed();
    const shown = await filePicture(file);
    if (!shown || row.file !== file) return;
    Object.assign(row, shown);
    this.changed();
  }

  removeClip(row: ShortsRow): void {
    for (const field of ['file', 'stock', 'picture', 'thumb'] as const) delete row[field];
    this.changed();
  }

  async chooseFile(row: ShortsRow): Promise<void> {
    const [file] = await pickFiles({ accept: CLIP_FILES, multiple: false });
    if (file) await this.giveFile(row, file);
  }

  /** Files for the rows in their order; there are as many rows as files, as far as the format has them. */
  async useOwn(): Promise<void> {
    this.takeFiles(await pickFiles({ accept: CLIP_FILES, multiple: true }));
  }

  takeFiles(given: readonly File[]): void {
    const files = given.filter((file) => isVideo(file) || isPicture(file));
    const { min, max } = this.format.limits;
    if (min !== max) growTo(this.format, this.state, files.length);
    for (const [i, row] of this.state.rows.entries()) if (files[i]) void this.giveFile(row, files[i]);
    const { length } = this.state.rows;
    if (files.length > length) showToast(`The first ${length} files were used: there are no more rows.`);
    this.changed();
  }
}

const MOST_FAILURES = 2;

/** Searches for many rows. Some may have more luck than others, but after a few failures nobody waits for the rest. */
export class Seeker {
  failure: unknown;
  private inARow = 0;

  constructor(
    private readonly maker: ShortsMaker,
    private readonly manner: Pick<Search, 'signal' | 'spare'>,
  ) {}

  readonly find = async (row: ShortsRow): Promise<void> => {
    if (this.inARow >= MOST_FAILURES) return;
    try {
      await this.maker.search(row, this.manner);
      this.inARow = 0;
    } catch (error) {
      this.failure = error;
      // A busy catalogue says so at once, and other rows may have words that were searched before.
      if (failureCode(error) !== BUSY) this.inARow++;
    }
  };
}

function tellSearchFailure(error: unknown): void {
  const text = isExplained(error)
    ? stockFailureText(error)
    : "Couldn't search stock clips right now. Check your connection.";
  showToast(text, 'warn');
}
