export function installAuto(): void {}
