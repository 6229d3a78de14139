/** The video editor: one project of clips, texts and sounds, its timeline, preview and export. */
export * from './frame-size';
export * from './types';
export * from './vx';

export function installVideoCore(): void {}
