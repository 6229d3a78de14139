/** The multitrack. */
export function installMix(): void {}
