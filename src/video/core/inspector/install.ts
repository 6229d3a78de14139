export function installInspector(): void {}
