/** The tables that rooms add rows to. */
export * from './clip-times';
export * from './drawing';
export * from './export';
export * from './inspector';
export * from './keys';
export * from './media';
export * from './menus';
export * from './pages';
export * from './saved';
export * from './texts';
export * from './tools';
