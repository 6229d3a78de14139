export * from './drawing';
export * from './files';
export * from './layer-types';
export * from './panels';
export * from './schemas';
export * from './tools';
