/** Captions, vision and motion for videos. `video/finish` builds on it, never the reverse. */
export function installVideoTools(): void {}
