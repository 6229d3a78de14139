/** Undo, stored projects and project files. */
export * from './autosave';
export * from './undo';
