/** Colour nodes: more corrections after a clip's own, each for a part of the picture or for some colours. */
export { nodeGroups } from './chain';
export * from './edits';
export { defaultNodeName, newGradeNode, trackedWindowAt, type WholeNode, wholeNode } from './model';
