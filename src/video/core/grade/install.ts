export function installGrade(): void {}
