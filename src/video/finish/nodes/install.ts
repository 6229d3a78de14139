/*
 * Plugs the colour nodes into the core through its registries: the clip field and its schema, what
 * becomes of window paths when clip times change, the inspector section, and the hooks that pick,
 * prepare and run nodes.
 */
import {
  clipTimes,
  inspectorSections,
  itemFields,
  nodesAtWork,
  prepareNodeProgram,
  resetProject,
  runNodeChain,
} from '../../core';
import { forgetNodePictures, prepareNodes, runNodes, workingNodes } from './chain';
import { changePathTimes, holdWindows, shiftPaths } from './edits';
import { nodesSchema } from './model';
import './nodes.css';
import { nodePanel, nodeTitle } from './panel';

export function installNodes(): void {
  itemFields.add({ id: 'nodes', schema: nodesSchema });
  clipTimes.add({ id: 'nodes', shift: shiftPaths, hold: holdWindows, retime: changePathTimes });
  inspectorSections.add({
    id: 'nodes',
    order: 450,
    panels: ['video', 'photo'],
    title: nodeTitle,
    body: nodePanel,
  });
  nodesAtWork.provide(workingNodes);
  prepareNodeProgram.provide(prepareNodes);
  runNodeChain.provide(runNodes);
  // The rest of the reset runs first, then the kept pictures are freed; the linked program stays
  // for the next project.
  resetProject.extend('colour nodes', (next) => () => {
    next();
    forgetNodePictures();
  });
}
