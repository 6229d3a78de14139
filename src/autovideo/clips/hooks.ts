/** What the clip maker adds in the video editor. */
export function install(): void {}
