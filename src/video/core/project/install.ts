export function installProject(): void {}
