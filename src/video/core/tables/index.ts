/** The tables that rooms add rows to. */
export * from './drawing';
export * from './export';
export * from './inspector';
export * from './media';
export * from './menus';
export * from './texts';
export * from './tools';
