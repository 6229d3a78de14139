/** What videos from text, AI pictures and Fit to audio add in the video editor. */
export function install(): void {}
