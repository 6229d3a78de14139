/**
 * Checks how rooms import each other: only downwards or along a floor, never in a circle, and through the other
 * room's front door, which offers only what somebody takes.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, normalize, relative } from 'node:path';
import { IMPORT, unusedOffers } from './front-doors';

/** From the ground up. */
const FLOORS: readonly (readonly string[])[] = [
  ['base'],
  ['shell'],
  ['models'],
  ['audio/dsp'],
  ['audio/editor', 'audio/mix', 'audio/batch'],
  ['library', 'music'],
  ['video/core', 'image/core'],
  ['video/tools', 'image/features', 'image/templates'],
  ['video/finish'],
  // "video" and "image" themselves only put their rooms together.
  ['video', 'image'],
  ['autovideo'],
  ['quicktools'],
  ['selftest'],
];
/** Page scripts of their own: they may use the lowest room, and reach the editor through the window. */
const APART = 'site';
const SHARED = 'base';

const floorOf = new Map(FLOORS.flatMap((rooms, floor) => rooms.map((room) => [room, floor] as const)));
const roomOf = (file: string) => [...floorOf.keys(), APART].find((room) => file.startsWith(`${room}/`));

const faults: string[] = [];
const links = new Map<string, Set<string>>();
for (const found of readdirSync('src', { recursive: true, withFileTypes: true })) {
  if (!found.isFile() || !found.name.endsWith('.ts')) continue;
  const file = relative('src', join(found.parentPath, found.name));
  const room = roomOf(file);
  if (!room) {
    if (dirname(file) !== '.') faults.push(`${file} lies in no room.`);
    continue;
  }
  for (const [, path] of readFileSync(join('src', file), 'utf8').matchAll(IMPORT)) {
    const target = normalize(join(dirname(file), path!));
    const other = roomOf(`${target}/`);
    if (!other || other === room) continue;
    const isStyle = /\.css(?:\?inline)?$/.test(target);
    const isApart = other === APART || (room === APART && other !== SHARED && !isStyle);
    if (isApart) faults.push(`${file} reaches ${target}: page scripts stand apart.`);
    else if (floorOf.get(other)! > floorOf.get(room)!) faults.push(`${file} reaches up to ${target}.`);
    // Tests may use what another room has for its own; styles are no code.
    const isTest = /(\.test|\/test-kit)\.ts$/.test(file);
    const isKit = (isTest && target === `${other}/test-kit`) || isStyle;
    if (target !== other && target !== `${other}/index` && !isKit)
      faults.push(`${file} doesn't use the front door of ${other}.`);
    links.set(room, (links.get(room) ?? new Set()).add(other));
  }
}

/** The way from a room back to itself, if there is one. */
function circle(start: string, room = start, way: readonly string[] = [start]): readonly string[] | null {
  for (const next of links.get(room) ?? []) {
    if (next === start) return [...way, start];
    const found = way.includes(next) ? null : circle(start, next, [...way, next]);
    if (found) return found;
  }
  return null;
}
const round = [...links.keys()].map((room) => circle(room)).find(Boolean);
if (round) faults.push(`Rooms import each other in a circle: ${round.join(' → ')}.`);

faults.push(...unusedOffers([...floorOf.keys()]));

for (const fault of faults) console.error(fault);
process.exit(faults.length > 0 ? 1 : 0);
