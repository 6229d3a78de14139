/** What all quick tools share. */
export * from './done';
export * from './files';
export * from './parts';
export * from './text-box';
