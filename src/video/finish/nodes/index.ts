/** Colour nodes: more corrections after a clip's own, each for a part of the picture or for some colours. */
import { later } from '../../../shell';

export { gradeClips } from './all-clips';
export { nodeGroups } from './chain';
export * from './edits';
export {
  defaultNodeName,
  NODE_WINDOW_SHAPES,
  newGradeNode,
  trackedWindowAt,
  type WholeNode,
  wholeNode,
} from './model';

const follow = later(() => import('./follow-window'));
/** Lets the window of a node follow the movement under it. The user sees how far it is, and can cancel. */
export const trackNodeWindow = follow.fn('trackNodeWindow');
