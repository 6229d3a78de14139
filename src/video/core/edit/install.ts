export function installEdit(): void {}
