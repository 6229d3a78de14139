/** What the mixer knows of a project: its tracks, their strips, the buses. Reading changes nothing. */
import { mediaOf, type SoundItem, type TimelineClip, trackSwitch, type VideoDocument, VX } from '../../core';
import type { AutomationPoint, MixRole, VideoMix, VideoMixTrack } from './types';

export const MIX_ROLES: readonly (readonly [MixRole, string])[] = [
  ['dia', 'Dialogue'],
  ['mus', 'Music'],
  ['sfx', 'Effects'],
];

const defaultMix = (): VideoMix => ({ t: {}, bus: { dia: 0, mus: 0, sfx: 0 }, master: 0, limit: false });

/** A track that nobody has touched. */
export function defaultStrip(): VideoMixTrack {
  return { vol: 0, pan: 0, solo: false, role: '', lo: 0, mid: 0, hi: 0, comp: 0 };
}

/** The document's mix; the usual one where nobody has touched the mixer. */
export function mixOf({ mix }: VideoDocument = VX): VideoMix {
  const usual = defaultMix();
  return mix ? { ...usual, ...mix, bus: { ...usual.bus, ...mix.bus } } : usual;
}

/** The same for what is about to change it: from then on the project has a mix. */
export function ensureMix(): VideoMix {
  VX.mix = mixOf();
  return VX.mix;
}

// ---------------------------------------------------------------- Tracks

const MAIN = 'v1';
/** The second overlay lane would have the main track's key. */
const LANE_1 = 'v1b';

/** The track that an item lies on: "v1" the main one, "v0" an overlay lane, "a0" one for sounds. */
export function trackKeyOf(item: TimelineClip | SoundItem, project: VideoDocument = VX): string {
  const isIn = (items: readonly { id: number }[]) => items.some(({ id }) => id === item.id);
  if (isIn(project.v1)) return MAIN;
  const lane = ('lane' in item && item.lane) || 0;
  if (!isIn(project.ovl)) return `a${lane}`;
  return lane === 1 ? LANE_1 : `v${lane}`;
}

const laneOf = (key: string) => Number.parseInt(key.slice(1), 10) || 0;

export function trackLabel(key: string): string {
  if (key === MAIN) return 'Main video';
  return key.startsWith('v') ? `Video ${laneOf(key) + 2}` : `Audio ${laneOf(key) + 1}`;
}

/** The lane's switch in `tracks`, which mutes it here and in the timeline. */
export function muteSwitch(key: string): string {
  if (key === MAIN) return trackSwitch('mute', 'v1');
  return trackSwitch('mute', key.startsWith('v') ? 'ovl' : 'audio', laneOf(key));
}

/** The tracks that can sound, pictures first. */
export function mixTrackKeys(project: VideoDocument = VX): string[] {
  const films = project.ovl.filter((clip) => mediaOf(clip, project)?.kind === 'video');
  const keys = new Set([...films, ...project.audio].map((item) => trackKeyOf(item, project)));
  if (project.v1.length > 0) keys.add(MAIN);
  return [...keys].sort((a, b) => {
    if (a[0] !== b[0]) return a.startsWith('v') ? -1 : 1;
    return laneOf(a) - laneOf(b) || a.length - b.length;
  });
}

// ---------------------------------------------------------------- Strips

const SPEECH = /voice|narrat|dub|speech|vo\b/i;
const MUSIC = /music|song|beat|track|theme|score/i;
/** On the first lane, what runs longer is taken for music. */
const LONG_SECONDS = 20;

/** What a track holds, as far as its files tell. */
export function defaultRole(key: string, project: VideoDocument = VX): MixRole {
  if (key.startsWith('v')) return 'dia';
  const lane = laneOf(key);
  const sounds = project.audio.filter((item) => (item.lane || 0) === lane);
  const nameOf = (item: SoundItem) => mediaOf(item, project)?.name ?? '';
  if (sounds.some((item) => SPEECH.test(nameOf(item)))) return 'dia';
  const isMusic = (item: SoundItem) =>
    item.duck || MUSIC.test(nameOf(item)) || (lane === 0 && item.out - item.in > LONG_SECONDS);
  return sounds.some(isMusic) ? 'mus' : 'sfx';
}

/** A track's settings, its role found out where none was chosen. */
export function trackStrip(
  key: string,
  project: VideoDocument = VX,
): VideoMixTrack & {
  role: MixRole;
} {
  const strip = { ...defaultStrip(), ...project.mix?.t[key] };
  return { ...strip, role: strip.role || defaultRole(key, project) };
}

/** Changes a track of the open project. */
export function setStrip(key: string, change: Partial<VideoMixTrack>): void {
  const strip = trackStrip(key);
  // A touch that moves nothing isn't a step to undo.
  if (Object.entries(change).every(([field, value]) => strip[field as keyof VideoMixTrack] === value)) return;
  const mix = ensureMix();
  VX.mix = { ...mix, t: { ...mix.t, [key]: { ...strip, ...change } } };
}

/** The tracks that others are silent for: soloed ones that can be heard. Null when there are none. */
export function soloedTracks(project: VideoDocument): ReadonlySet<string> | null {
  const soloed = Object.entries(project.mix?.t ?? {}).filter(([, { solo }]) => solo);
  if (soloed.length === 0) return null;
  const sounding = new Set(mixTrackKeys(project).filter((key) => !project.tracks[muteSwitch(key)]));
  const heard = soloed.map(([key]) => key).filter((key) => sounding.has(key));
  return heard.length > 0 ? new Set(heard) : null;
}

/** Whether the mix lets a track be heard; its mute is the timeline's affair. */
export function isTrackHeard(key: string, project: VideoDocument, soloed = soloedTracks(project)): boolean {
  const { only } = mixOf(project);
  return (!soloed || soloed.has(key)) && (!only || only.includes(trackStrip(key, project).role));
}

/** Of what was recorded in a part that has gone, only where the control came in and where it went out is left. */
function movesAfter(points: readonly AutomationPoint[], after: (t: number) => number): AutomationPoint[] {
  const moved = points.map(({ t, v }) => ({ t: after(t), v }));
  return moved.filter(({ t }, i) => moved[i - 1]?.t !== t || moved[i + 1]?.t !== t);
}

/** Recorded moves go where their moments lie since a cut. */
export function moveRecorded(after: (t: number) => number, project: VideoDocument): void {
  const { mix } = project;
  if (!mix) return;
  const t = Object.entries(mix.t).map(([key, { av, ap, ...strip }]) => [
    key,
    { ...strip, ...(av && { av: movesAfter(av, after) }), ...(ap && { ap: movesAfter(ap, after) }) },
  ]);
  project.mix = { ...mix, t: Object.fromEntries(t) as VideoMix['t'] };
}

/** The mix of a part that becomes a clip on the main track: its other tracks as they are, nothing that comes after. */
export function mixInside(part: VideoDocument, began: number): VideoDocument {
  if (!part.mix) return part;
  const shift = (moves?: readonly AutomationPoint[]) => moves?.map(({ t, v }) => ({ t: t - began, v }));
  const { [MAIN]: _, ...others } = part.mix.t;
  const t = Object.entries(others).map(([key, strip]) => [
    key,
    { ...strip, solo: false, av: shift(strip.av), ap: shift(strip.ap) },
  ]);
  return { ...part, mix: { ...defaultMix(), t: Object.fromEntries(t) as VideoMix['t'] } };
}
