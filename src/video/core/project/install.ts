import { projectFormats, publish } from '../../../shell';
import {
  historyMenu,
  openProjectFile,
  projSaveNow,
  renameVideoProject,
  resetProject,
  startNewVideo,
  vLoad,
  vNewProject,
  vOpenProject,
  vProjects,
} from '../operations';
import { describeChange, openHistory, vJumpHistory } from './history';
import { projIndex } from './index-list';
import { emptyProject, loadVideo, openProject, startProject } from './open';
import { importProject, openFile, saveProjectFile } from './project-file';
import { renameOpenProject, showProjects, startNew } from './projects-dialog';
import { keeper, saveProject } from './save';

/** The second is what files of the former product say. */
const FORMATS = ['velmoran-project', 'quillmar-project'];

export function installProject(): void {
  vLoad.provide(loadVideo);
  projSaveNow.provide(saveProject);
  vNewProject.provide(startProject);
  vOpenProject.provide(openProject);
  resetProject.provide(emptyProject);
  openProjectFile.provide(openFile);
  vProjects.provide(showProjects);
  startNewVideo.provide(startNew);
  renameVideoProject.provide(renameOpenProject);
  historyMenu.provide(openHistory);
  keeper.listen();
  projectFormats.add(...FORMATS.map((id) => ({ id, open: importProject })));
  publish('__velmoran', {
    vLoad,
    vProjects,
    vNewProject,
    vOpenProject,
    projIndex,
    projSaveNow,
    vSaveProjectFile: saveProjectFile,
    vImportProject: importProject,
    describeChange,
    vJumpHistory,
  });
}
