export * from './content';
export * from './design';
export * from './refresh';
export * from './templates';
