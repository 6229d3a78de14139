export function installMedia(): void {}
