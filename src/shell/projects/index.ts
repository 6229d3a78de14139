/** Work that stays in this browser: its records and their lists, and the open project of each editor. */
export { autosave } from './autosave';
export * from './project-keeper';
export * from './record-family';
