/** What helps to find a fault: the browser, the system and what they can do. */

export interface Device {
  userAgent: string;
  touchPoints: number;
  screen: { width: number; height: number };
  /** In GB. */
  memory?: number;
  hasWebGpu: boolean;
  language: string;
}

/** The first that is found: most browsers name others as well. */
const BROWSERS: readonly (readonly [name: string, version: RegExp])[] = [
  ['Edge', /\bEdg(?:e|A|iOS)?\/(\d+)/],
  ['Opera', /\b(?:OPR|Opera)\/(\d+)/],
  ['Firefox', /\b(?:Firefox|FxiOS)\/(\d+)/],
  ['Chrome', /(?:Chrome|CriOS)\/(\d+)/],
  ['Safari', /\bVersion\/(\d+).*Safari/],
];
const SYSTEMS: readonly (readonly [name: string, pattern: RegExp])[] = [
  ['iOS', /iPhone|iPad|iPod/],
  ['Android', /Android/],
  ['macOS', /Macintosh|Mac OS/],
  ['Windows', /Windows/],
  ['Linux', /Linux|CrOS/],
];

export function deviceLine({ userAgent, touchPoints, screen, memory, hasWebGpu, language }: Device): string {
  const browser = BROWSERS.flatMap(([name, version]) => {
    const found = version.exec(userAgent);
    return found ? [`${name} ${found[1]}`] : [];
  })[0];
  const named = SYSTEMS.find(([, pattern]) => pattern.test(userAgent))?.[0];
  // Tablets say that they are computers; those have no touch screens.
  const system = named === 'macOS' && touchPoints > 1 ? 'iOS' : named;
  return [
    (browser ?? 'Browser') + (system ? ` on ${system}` : ''),
    `screen ${screen.width}×${screen.height}`,
    ...(memory ? [`${memory} GB memory`] : []),
    hasWebGpu ? 'WebGPU on' : 'no WebGPU',
    language,
  ].join(', ');
}
