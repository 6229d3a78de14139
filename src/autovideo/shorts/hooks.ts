/** What the shorts maker adds in the video editor. */
export function install(): void {}
