export function installSound(): void {}
