export function installExport(): void {}
