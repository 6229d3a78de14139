/**
 * What the editor's parts ask of each other, and what rooms above extend. Whoever builds a part provides its
 * operations in its install. The redraws are optional, so that a part works before its neighbours are there.
 */
export * from './above';
export * from './auto';
export * from './export';
export * from './media';
export * from './panels';
export * from './preview';
export * from './project';
export * from './render';
export * from './sound';
export * from './timeline';
