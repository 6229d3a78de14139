/** Work that stays in this browser: its records and their lists, and the open project of each editor. */
export * from './autosave';
export { lastMomentOf } from './last-moment';
export * from './project-keeper';
export * from './projects-list';
export * from './record-family';
export * from './stopped';
