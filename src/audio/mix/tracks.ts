/** How tracks come into the mix, and the takes of a track. */
import { byId, clamp, Failure, queryAll, showToast, withBusy } from '../../shell';
import { aboutCut, aboutUnreadSound, type Channels, decodeAudioFile, resample, toStereo } from '../dsp';
import { A } from '../editor';
import { clipPart, noteClipPart } from './clip-parts';
import { mixEdited } from './history';
import { drawMix, mixReady } from './operations';
import { restartMix } from './playback';
import { type MixTrack, MX, rateForMix, TRACK_COLOURS } from './state';
import { mixZoomFit } from './timeline';

export type TrackOptions = Partial<Omit<MixTrack, 'id' | 'name' | 'ch' | 'len' | 'envShow'>>;

/** Adds a sound as the last track, once the saved mix is there. The caller redraws and saves. */
export async function mxAdd(
  ch: Channels,
  sr: number,
  name?: string,
  options: TrackOptions = {},
): Promise<MixTrack> {
  await mixReady();
  return addTrack(ch, sr, name, options);
}

/** The same without waiting. */
export async function addTrack(
  given: Channels,
  sr: number,
  name = '',
  options: TrackOptions = {},
): Promise<MixTrack> {
  if (!given[0]?.length) throw new Failure('empty');
  MX.sr ||= rateForMix(sr);
  return newTrack(await resample(toStereo(given), sr, MX.sr), name, options);
}

/** Adds a sound that has the mix's rate. */
export function newTrack(given: Channels, name = '', options: TrackOptions = {}): MixTrack {
  // A list of its own, also where others hold the same channels: what becomes of one is nothing to the other.
  const ch = [...toStereo(given)];
  noteClipPart(ch, clipPart(given));
  const len = ch[0]!.length;
  const id = MX.nextId++;
  const track: MixTrack = {
    id,
    name: name || `Track ${id}`,
    ch,
    len,
    in: 0,
    offset: 0,
    gain: 0,
    pan: 0,
    mute: false,
    solo: false,
    fin: 0,
    fout: 0,
    voice: !MX.tracks.some((other) => other.voice),
    color: TRACK_COLOURS[(id - 1) % TRACK_COLOURS.length]!,
    env: null,
    envShow: false,
    rec: false,
    takes: null,
    take: 0,
    fx: null,
    group: 0,
    from: null,
    ...options,
    out: options.out || len,
  };
  trim(track, track.in, track.out);
  MX.tracks.push(track);
  if (options.voice) makeVoice(track);
  return track;
}

function trim(track: MixTrack, start: number, end: number): void {
  track.in = clamp(start, 0, track.len - 1);
  track.out = clamp(end, track.in + 1, track.len);
}

/** The only one that auto-duck listens to. */
export function makeVoice(voice: MixTrack): void {
  for (const track of MX.tracks) track.voice = track === voice;
}

/** Shows tracks that have come in, and keeps them. */
export function tracksAdded(wasEmpty: boolean): void {
  mixEdited();
  if (wasEmpty) mixZoomFit();
  else {
    queryAll('.mrow', byId('mRows')).at(-1)?.scrollIntoView({ block: 'nearest' });
    drawMix();
  }
}

/** Adds a track per file. Files that can't be read are left out, and counted in one message. */
export async function addMixFiles(files: readonly File[]): Promise<void> {
  if (files.length === 0) return;
  await mixReady();
  const wasEmpty = MX.tracks.length === 0;
  const failed: [File, unknown][] = [];
  const cut: File[] = [];
  const title = files.length === 1 ? 'Adding a track' : `Adding ${files.length} tracks`;
  await withBusy(title, async (job) => {
    for (const [index, file] of files.entries()) {
      try {
        const progress = (fraction: number) => job.progress((index + fraction) / files.length);
        const { ch, sr, isCut } = await decodeAudioFile(file, { progress });
        await mxAdd(ch, sr, file.name.replace(/\.[^.]*$/, ''));
        if (isCut) cut.push(file);
      } catch (error) {
        failed.push([file, error]);
      }
      job.progress((index + 1) / files.length);
    }
  });
  tracksAdded(wasEmpty);
  restartMix();
  if (failed.length + cut.length === 0) return;
  const unread = await aboutUnreadSound(failed, (which) => `Couldn't open ${which}.`);
  showToast([unread, aboutCut(cut)].filter(Boolean).join(' '), 'warn');
}

export async function addEditorClipToMix(): Promise<void> {
  const { ch, sr, name, credits } = A;
  if (!ch || A.len === 0) {
    showToast('The editor has no clip open.');
    return;
  }
  await mixReady();
  const wasEmpty = MX.tracks.length === 0;
  // Channels are never changed in place, so both editors can hold the same ones.
  await mxAdd(ch, sr, name, { credits });
  tracksAdded(wasEmpty);
  restartMix();
  showToast(`Added “${name}”`);
}

/**
 * Switches a track to one of its takes. The trim of the one in use is kept with it, unless it isn't wanted. All takes
 * begin at the same place of the timeline, so a take with another trim starts earlier or later.
 */
export function useTake(track: MixTrack, index: number, storeBack = true): void {
  if (!track.takes?.[index]) return;
  if (storeBack) track.takes = withTrim(track);
  const take = track.takes[index]!;
  const start = track.offset - track.in;
  track.take = index;
  track.ch = take.ch;
  track.len = take.ch[0]?.length ?? 0;
  trim(track, Math.max(take.in, -start), take.out);
  track.offset = start + track.in;
}

/** The takes, with what the track has done to the one in use. */
export function withTrim(track: MixTrack): NonNullable<MixTrack['takes']> {
  const { ch, in: start, out: end, take: used } = track;
  return (track.takes ?? []).map((take, at) => (at === used ? { ch, in: start, out: end } : take));
}
