/** Sounds and music, free media from elsewhere, and the files that people keep for all their projects. */
export * from './choice';
export * from './icons';
export * from './made';
export * from './openers';
export * from './own';
export * from './stock';
