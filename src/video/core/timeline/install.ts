export function installTimeline(): void {}
