import { clipTimes, itemFields, nodesAtWork, prepareNodeProgram, resetProject, runNodeChain } from '../../core';
import { forgetNodePictures, prepareNodes, runNodes, workingNodes } from './chain';
import { nodesSchema } from './model';

export function installNodes(): void {
  itemFields.add({ id: 'nodes', schema: nodesSchema });
  clipTimes.add({
    id: 'nodes',
    shift({ nodes = [] }, cut) {
      for (const { win } of nodes)
        if (win?.trk) win.trk = win.trk.map((point) => ({ ...point, t: point.t - cut }));
    },
  });
  nodesAtWork.provide(workingNodes);
  prepareNodeProgram.provide(prepareNodes);
  runNodeChain.provide(runNodes);
  resetProject.extend('colour nodes', (next) => () => {
    next();
    forgetNodePictures();
  });
}
