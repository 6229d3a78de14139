/**
 * What rooms above extend or provide, what is loaded only when it is used, and what the editor's parts ask of each other
 * where a plain import would go in a circle. Everything else is a function of its part: import that. Whoever builds a
 * part provides its operations in its install. The redraws are optional, so that a part works before its neighbours are
 * there.
 */
export * from './above';
export * from './export';
export * from './media';
export * from './panels';
export * from './preview';
export * from './project';
export * from './render';
export * from './sound';
export * from './timeline';
