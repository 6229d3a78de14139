export * from './adjust';
export * from './document';
export * from './fill';
export * from './layers';
export * from './state';
export * from './templates';
