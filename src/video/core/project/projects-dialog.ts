/** All projects of this browser, to open, rename, copy and remove. */
import { html, nothing } from 'lit-html';
import {
  closeDialog,
  confirmDialog,
  type DialogHandle,
  formatTime,
  icon,
  openDialog,
  promptText,
  Store,
  showContextMenu,
  showToast,
  withBusy,
} from '../../../shell';
import {
  projSaveNow,
  resetProject,
  showVideoProjectName,
  vNewProject,
  vOpenProject,
  vRefresh,
} from '../operations';
import { zoomToFit } from '../timeline/zoom';
import type { ProjectIndexEntry } from '../types';
import { VX } from '../vx';
import { projectAutosave } from './autosave';
import { projIndex, storedProjects } from './index-list';
import { switchProject } from './open';
import { openProjectFilePicker, saveProjectFile } from './project-file';
import { hasContent } from './save';

export async function renameVideoProject(): Promise<void> {
  const name = await promptText('Rename project', VX.pname);
  if (!name) return;
  VX.pname = name;
  showVideoProjectName();
  await projSaveNow();
}

const PROJECTS_ACTION = { label: 'Projects', fn: () => void showProjects() };

/** The New button: asks nothing when the project is stored, and says where the old one is. */
export async function startNewVideo(): Promise<void> {
  if (!hasContent()) {
    showToast('This video is already empty.');
    return;
  }
  const old = VX.pname;
  const kept = await projSaveNow();
  if (!(await vNewProject())) return;
  vRefresh();
  zoomToFit();
  const told = kept ? ` “${old}” is saved in Projects.` : '';
  showToast(`Started “${VX.pname}”.${told}`, '', PROJECTS_ACTION);
}

async function renameStored(entry: ProjectIndexEntry): Promise<void> {
  const name = await promptText('Rename project', entry.name);
  if (name && entry.id === VX.pid) {
    VX.pname = name;
    showVideoProjectName();
    await projSaveNow();
  } else if (name) {
    const record = (await Store.get(storedProjects.key(entry.id))) as object | undefined;
    if (record) await Store.put(storedProjects.key(entry.id), { ...record, name });
    await storedProjects.changeList((entries) =>
      entries.map((other) => (other.id === entry.id ? { ...other, name } : other)),
    );
  }
}

async function duplicate(entry: ProjectIndexEntry): Promise<void> {
  const record = (await Store.get(storedProjects.key(entry.id))) as object | undefined;
  if (!record) return;
  const name = `${entry.name || 'Project'} copy`;
  const copy = { ...record, name };
  await withBusy('Copying project', () => storedProjects.add(copy, { ...entry, name }), { after: 300 });
}

async function remove(entry: ProjectIndexEntry): Promise<void> {
  const sure = await confirmDialog(
    'Delete this project?',
    `“${entry.name}” and its media copies will be removed from this browser.`,
    'Delete',
  );
  if (!sure) return;
  const isOpen = entry.id === VX.pid;
  // It must not be saved again, neither meanwhile nor on the way out.
  if (isOpen) {
    projectAutosave.cancel();
    VX.pid = null;
  }
  try {
    await storedProjects.remove(entry.id);
  } catch (error) {
    if (isOpen) VX.pid = entry.id;
    throw error;
  }
  if (!isOpen) return;
  resetProject();
  const [newest] = (await projIndex()).sort((a, b) => b.updated - a.updated);
  if (newest) await vOpenProject(newest.id);
  else await vNewProject();
  vRefresh();
}

function openMenu(entry: ProjectIndexEntry, button: HTMLElement): void {
  const { left, bottom } = button.getBoundingClientRect();
  const then = (work: (entry: ProjectIndexEntry) => Promise<void>) => () =>
    void work(entry)
      .catch(() => showToast("That didn't work. The project is as it was.", 'warn'))
      .then(showProjects);
  showContextMenu(
    [
      ['text', 'Rename', '', then(renameStored), true],
      ['copy', 'Duplicate', '', then(duplicate), true],
      [
        'export',
        'Save as a project file',
        '',
        () => {
          closeDialog();
          void saveProjectFile(entry.id);
        },
        true,
      ],
      null,
      ['del', 'Delete', '', then(remove), true],
    ],
    left,
    bottom + 4,
  );
}

function card(entry: ProjectIndexEntry, close: () => void) {
  const open = entry.id === VX.pid;
  const name = entry.name || 'Untitled';
  const date = new Date(entry.updated).toLocaleDateString(undefined, { day: 'numeric', month: 'short' });
  const choose = () => {
    close();
    if (!open) void switchProject(entry.id);
  };
  return html`<div class="proj">
    <button class="card ${open ? 'on' : ''}" @click=${choose} aria-label="${open ? 'Keep editing' : 'Open'} ${name}">
      <div class="thumb">${entry.thumb ? html`<img src=${entry.thumb} alt="">` : icon('film')}${open ? html`<span class="badge">Open now</span>` : nothing}</div>
      <b>${name}</b><small>${entry.dur ? `${formatTime(entry.dur, 0)} · ` : ''}${date}</small>
    </button>
    <button class="btn ghost icon" aria-label="More for ${name}" title="More"
      @click=${(event: Event) => openMenu(entry, event.currentTarget as HTMLElement)}>${icon('dots')}</button>
  </div>`;
}

export async function showProjects(): Promise<void> {
  await projSaveNow();
  // What can't be read is still there.
  const entries = await storedProjects.list().catch(() => null);
  entries?.sort((a, b) => b.updated - a.updated);
  const dialog: DialogHandle = openDialog({
    title: 'Projects',
    width: 760,
    body: () => html`<div class="btnrow">
        <button class="btn primary" @click=${async () => {
          dialog.close();
          if (!(await vNewProject())) return;
          vRefresh();
          zoomToFit();
          showToast(`Started “${VX.pname}”`);
        }}>${icon('plus')}New project</button>
        <button class="btn" @click=${() => {
          dialog.close();
          void openProjectFilePicker();
        }}>${icon('open')}Open a project file</button>
      </div>
      ${
        entries?.length
          ? html`<div class="projs">${entries.map((entry) => card(entry, () => dialog.close()))}</div>`
          : html`<p class="muted">${entries ? 'No projects yet.' : "The list of your projects can't be read right now. Reload the page to try again."}</p>`
      }`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}
