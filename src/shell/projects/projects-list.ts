/** The dialog with all projects of an editor, to open, rename, copy, save and remove. */
import { html, nothing } from 'lit-html';
import { queryAll } from '../../base';
import { withBusy } from '../busy';
import { showContextMenu } from '../context-menu';
import { closeDialog, confirmDialog, type DialogHandle, openDialog } from '../dialog';
import { icon } from '../icons';
import { pickProjectFile } from '../project-files';
import { promptText } from '../prompt-text';
import { Store } from '../store/store';
import { showToast } from '../toast';
import type { ListEntry, RecordFamily } from './record-family';

type Entry = ListEntry & { thumb?: string };

export interface ProjectsList<E extends Entry> {
  title: string;
  /** "project", as in "New project". */
  one: string;
  /** Stands where a project has no picture. */
  icon: string;
  family: RecordFamily<E>;
  /** In any order. */
  entries(): Promise<readonly E[]>;
  openId: string | null;
  /** The line under the name. */
  about(entry: E): string;
  /** What the empty list says, and what stands under a full one. */
  whenEmpty: string;
  note?: string;
  startNew(): void;
  /** Other places where projects lie. */
  places?: readonly { icon: string; label: string; open(): void }[];
  /** Also called for the one that is open. */
  choose(entry: E): void;
  saveFile(entry: E): void;
  /** These tell about failures by failing. The list is shown again after each. */
  rename(entry: E, name: string): Promise<void>;
  remove(entry: E): Promise<void>;
  /** What is asked before it is removed. */
  question(entry: E): { title: string; text: string };
  showAgain(): Promise<void>;
}

async function rename<E extends Entry>(list: ProjectsList<E>, entry: E): Promise<void> {
  const name = await promptText('Rename', entry.name);
  if (name) await list.rename(entry, name);
}

function duplicate<E extends Entry>({ family }: ProjectsList<E>, entry: E): Promise<void> {
  const copy = async () => {
    const record = await Store.get(family.key(entry.id));
    if (typeof record !== 'object' || record === null) throw new Error('Only its entry is left.');
    const name = `${entry.name || 'Project'} copy`;
    await family.add({ ...record, name }, { ...entry, name });
  };
  return withBusy('Copying project', copy, { after: 300 });
}

async function remove<E extends Entry>(list: ProjectsList<E>, entry: E): Promise<void> {
  const { title, text } = list.question(entry);
  if (await confirmDialog(title, text, 'Delete')) await list.remove(entry);
}

export async function openProjectsList<E extends Entry>(list: ProjectsList<E>): Promise<void> {
  // A list that can't be read doesn't mean that they are gone.
  const stored = await list.entries().catch(() => null);
  const entries = stored?.toSorted((a, b) => b.updated - a.updated);
  /** What the dialog makes room for. */
  const after = (work: () => void) => () => {
    dialog.close();
    work();
  };
  const dialog: DialogHandle = openDialog({
    title: list.title,
    width: 760,
    body: () => html`<div class="btnrow">
        <button class="btn primary" id="pjNew" @click=${after(list.startNew)}>${icon('plus')}New ${list.one}</button>
        <button class="btn" id="pjFile" @click=${after(() => void pickProjectFile())}>${icon('open')}Open a project file</button>
        ${list.places?.map((place) => html`<button class="btn" @click=${after(place.open)}>${icon(place.icon)}${place.label}</button>`)}
      </div>
      ${
        entries?.length
          ? html`<div class="projs">${entries.map((entry) =>
              card(
                list,
                entry,
                after(() => list.choose(entry)),
              ),
            )}</div>`
          : html`<p class="muted">${entries ? list.whenEmpty : "The list of your projects can't be read right now. Reload the page to try again."}</p>`
      }
      ${list.note ? html`<p class="hint">${list.note}</p>` : nothing}`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}

function card<E extends Entry>(list: ProjectsList<E>, entry: E, choose: () => void) {
  const isOpen = entry.id === list.openId;
  const name = entry.name || 'Untitled';
  return html`<div class="proj" data-pid=${entry.id}>
    <button class="card ${isOpen ? 'on' : ''}" @click=${choose} aria-label="${isOpen ? 'Keep editing' : 'Open'} ${name}">
      <div class="thumb">${entry.thumb ? html`<img src=${entry.thumb} alt="">` : icon(list.icon)}${isOpen ? html`<span class="badge">Open now</span>` : nothing}</div>
      <b>${name}</b><small>${list.about(entry)}</small>
    </button>
    <button class="btn ghost icon" aria-label="More for ${name}" title="More"
      @click=${(event: Event) => openMenu(list, entry, event.currentTarget as HTMLElement)}>${icon('dots')}</button>
  </div>`;
}

/** The dialog's body scrolls, or in low windows the dialog as a whole. */
const scrollers = () => queryAll('.modal, .modal > .mbody');

function openMenu<E extends Entry>(list: ProjectsList<E>, entry: E, button: HTMLElement): void {
  const { left, bottom } = button.getBoundingClientRect();
  const scrolled = scrollers().map(({ scrollTop }) => scrollTop);
  const showAgain = async () => {
    await list.showAgain();
    for (const [i, scroller] of scrollers().entries()) scroller.scrollTop = scrolled[i] ?? 0;
  };
  const then = (work: (list: ProjectsList<E>, entry: E) => Promise<void>) => () =>
    void work(list, entry)
      .catch(() => showToast("That didn't work. The project is as it was.", 'warn'))
      .then(showAgain);
  const save = () => {
    closeDialog();
    list.saveFile(entry);
  };
  showContextMenu(
    [
      ['text', 'Rename', '', then(rename), true],
      ['copy', 'Duplicate', '', then(duplicate), true],
      ['export', 'Save as a project file', '', save, true],
      null,
      ['del', 'Delete', '', then(remove), true],
    ],
    left,
    bottom + 4,
  );
}
