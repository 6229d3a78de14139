/** My library in a dialog: what is in it, what is put there from elsewhere, and what is taken out. */
import type { TemplateResult } from 'lit-html';
import { Failure, isCancel, showToast } from '../../shell';
import { type LibraryOptions, type LibraryRecord, libDel, libGet, libList, libSave } from '../own';
import type { StockItem } from '../stock';
import type { Listening } from './listening';
import { removeButton, starButton } from './parts';

interface ShelfWork {
  /** Only these are of use to whoever opened the dialog. */
  fits(record: LibraryRecord): boolean;
  get(item: StockItem): Promise<File>;
  describe(item: StockItem): LibraryOptions;
  /** What people are told once it is kept. */
  kept(item: StockItem): string;
  changed(): void;
  heard: Listening;
}

export interface Shelf {
  readonly records: readonly LibraryRecord[];
  load(): Promise<void>;
  /** Keeps something that was found elsewhere. */
  star(item: StockItem): TemplateResult;
  bin(record: LibraryRecord): TemplateResult;
  /** Fails when it has gone meanwhile. */
  file(id: string): Promise<File>;
}

export function libraryShelf({ fits, get, describe, kept, changed, heard }: ShelfWork): Shelf {
  let records: readonly LibraryRecord[] = [];
  const saved = new Set<string>();
  const saving = new Set<string>();

  const load = async () => {
    records = (await libList()).filter(fits);
    changed();
  };

  const keep = async (item: StockItem) => {
    saving.add(item.id);
    changed();
    try {
      await libSave(await get(item), describe(item));
      saved.add(item.id);
      showToast(kept(item));
    } catch (error) {
      if (!isCancel(error)) showToast("Couldn't save it. Check your connection.", 'warn');
    }
    saving.delete(item.id);
    changed();
  };

  const remove = async (id: string) => {
    if (heard.id === id) heard.stop();
    await libDel(id);
    await load();
    showToast('Removed from My library');
  };

  return {
    get records() {
      return records;
    },
    load,
    star: (item) => starButton(saved.has(item.id), saving.has(item.id), () => void keep(item)),
    bin: ({ id }) => removeButton(() => void remove(id)),
    async file(id) {
      const file = await libGet(id);
      if (!file) throw new Failure('missing');
      return file;
    },
  };
}
