export function installRender(): void {}
