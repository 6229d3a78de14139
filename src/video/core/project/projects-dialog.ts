/** All projects of this browser, to open, rename, copy and remove. */
import { formatTime, openProjectsList, promptText, Store, showToast } from '../../../shell';
import { drawVideoView, projSaveNow, resetProject, vNewProject, vOpenProject, vRefresh } from '../operations';
import { projectPlaces } from '../tables';
import { zoomToFit } from '../timeline/zoom';
import type { ProjectIndexEntry } from '../types';
import { VX } from '../vx';
import { projIndex, storedProjects } from './index-list';
import { switchProject } from './open';
import { saveProjectFile } from './project-file';
import { hasContent, keeper } from './save';

export async function renameVideoProject(): Promise<void> {
  const name = await promptText('Rename project', VX.pname);
  if (!name) return;
  VX.pname = name;
  drawVideoView();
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

/** Gives a stored project another name, the open one as well. */
export async function nameProject(id: string, name: string): Promise<void> {
  if (id === VX.pid) {
    VX.pname = name;
    drawVideoView();
    await projSaveNow();
    return;
  }
  const record = (await Store.get(storedProjects.key(id))) as object | undefined;
  if (record) await Store.put(storedProjects.key(id), { ...record, name });
  await storedProjects.changeList((entries) =>
    entries.map((other) => (other.id === id ? { ...other, name } : other)),
  );
}

async function remove(entry: ProjectIndexEntry): Promise<void> {
  if (!(await keeper.remove(entry.id))) return;
  resetProject();
  const [newest] = (await projIndex()).sort((a, b) => b.updated - a.updated);
  if (newest) await vOpenProject(newest.id);
  else await vNewProject();
  vRefresh();
}

export async function showProjects(): Promise<void> {
  await projSaveNow();
  await openProjectsList({
    title: 'Projects',
    one: 'project',
    icon: 'film',
    family: storedProjects,
    entries: storedProjects.list,
    openId: VX.pid,
    about({ dur, updated }) {
      const date = new Date(updated).toLocaleDateString(undefined, { day: 'numeric', month: 'short' });
      return dur ? `${formatTime(dur, 0)} · ${date}` : date;
    },
    whenEmpty: 'No projects yet.',
    async startNew() {
      if (!(await vNewProject())) return;
      vRefresh();
      zoomToFit();
      showToast(`Started “${VX.pname}”`);
    },
    places: projectPlaces
      .rows()
      .flatMap((place) => (place.shown() ? [{ ...place, label: place.label() }] : [])),
    choose: ({ id }) => void switchProject(id),
    saveFile: ({ id }) => void saveProjectFile(id),
    rename: ({ id }, name) => nameProject(id, name),
    question: ({ name }) => ({
      title: 'Delete this project?',
      text: `“${name}” and its media copies will be removed from this browser.`,
    }),
    remove,
    showAgain: showProjects,
  });
}
