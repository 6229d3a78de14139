/*
 * Supplies the project operations with their implementations, so that code such as the autosave
 * can call them through the operations module alone. It also starts the keeper and the handling of
 * waiting videos, registers the media's attached fields as a series holder, and publishes
 * functions for page scripts.
 */
import { openMarked, publish } from '../../../shell';
import { openDocument, projSaveNow, resetProject, vNewProject, vOpenProject, vProjects } from '../operations';
import { VX } from '../vx';
import { importProject, projectZip, unzip } from './archives-for-scripts';
import { attachedTo } from './attached';
import { describeChange, vJumpHistory } from './history';
import { projIndex } from './index-list';
import { emptyProject, openFinished, openProject, startProject, vLoad } from './open';
import { saveProjectFile } from './project-file';
import { keeper, saveProject } from './save';
import { seriesHolders } from './series';
import { keepWaitingVideos } from './waiting';

/**
 * Under the published names, isProjectZip resolves to an archive or false, and vImportProject
 * accepts only the very object that it or unzip gave: a copy yields false.
 */
export function installProject(): void {
  projSaveNow.provide(saveProject);
  vNewProject.provide(startProject);
  openDocument.provide(openFinished);
  vOpenProject.provide((id, quiet) => openMarked(id, () => openProject(id, quiet)));
  resetProject.provide(emptyProject);
  keeper.listen();
  keepWaitingVideos();
  seriesHolders.add({ id: 'media', held: () => [...VX.media.values()].map(attachedTo) });
  publish('__velmoran', {
    vLoad,
    vProjects,
    vNewProject,
    vOpenProject,
    openDocument,
    projIndex,
    projSaveNow,
    vSaveProjectFile: saveProjectFile,
    unzip,
    isProjectZip: projectZip,
    vImportProject: importProject,
    describeChange,
    vJumpHistory,
  });
}
