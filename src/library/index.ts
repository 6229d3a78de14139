/** Sounds and music, free media from elsewhere, and the files that people keep for all their projects. */
export * from './made';
export * from './own';
export * from './stock';
