export function installPreview(): void {}
