/** What the brand kit, B-roll and Auto edit add in the video editor. */
export function install(): void {}
