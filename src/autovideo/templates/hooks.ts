/** What video templates add in the video editor. */
export function install(): void {}
