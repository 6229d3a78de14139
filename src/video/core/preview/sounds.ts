/**
 * The sounds of the edit while it plays. They are read, or made, in stretches shortly before they are heard: so an hour
 * of music starts as fast as a jingle, and speech goes on where a busy computer's pictures come late.
 */
import { getAudioContext, masterOutput } from '../../../audio/dsp';
import { cancelled, mapAtOnce, oneByOne, yieldToEventLoop } from '../../../shell';
import { mediaOf } from '../items';
import { isReadInStretches } from '../media/sound/sound-range';
import { scheduleSound } from '../operations';
import { isRendered } from '../sound';
import { duckEnvelope, duckGain } from '../sound/duck';
import { audioPlan, clipAudioPlan } from '../sound/plans';
import { renderClipSound, soundKey } from '../sound/render-clip';
import { vDuration } from '../time';
import type {
  AudioPlanEntry,
  DuckActivity,
  MediaRecord,
  SoundItem,
  TimelineClip,
  VideoDocument,
} from '../types';

const STRETCH = 20;
/** The first stretch of a sound that is only read. */
const FIRST_READ = 3;
/** Begun this long before the last stretch ends. */
const AHEAD = 10;
/** Playing starts as soon as what is only read is there for so long. */
const AHEAD_READ = 1;
const AT_ONCE = 4;
/** Music needs less than this to step back and to come back. */
const COMES_BACK = 2;
/** Where others take over, it is known this long before. */
const TAKE_OVER = 0.1;

interface Track {
  entry: AudioPlanEntry;
  /** Timeline seconds up to which it has been scheduled. */
  until: number;
  /** Of the next stretch. */
  length: number;
  busy: boolean;
}

export class PlayedSounds {
  private readonly sources = new Set<AudioBufferSourceNode>();
  /** As it was at the start: after a change others take over. */
  private readonly project: VideoDocument;
  private readonly entries: readonly AudioPlanEntry[];
  /** All that decides when something is heard, and how. */
  private readonly plan: string;
  /** What must be computed, by its settings. */
  private readonly computed: ReadonlySet<string>;
  private leftToPlayers: ReadonlySet<MediaRecord> = new Set();
  private tracks: Track[] = [];
  /** When somebody speaks, once all of the project has been listened to. */
  private speech: DuckActivity | null = null;
  private readonly readInTurn = oneByOne();
  private ended = false;
  /** The project time at which these start, and when that is by the audio clock. */
  private from = 0;
  private zero = 0;

  constructor(project: VideoDocument) {
    const copied = <T extends object>(items: readonly T[]) => items.map((item) => ({ ...item }));
    const { v1, ovl, audio } = project;
    this.project = { ...project, v1: copied(v1), ovl: copied(ovl), audio: copied(audio) };
    const all = [...clipAudioPlan(this.project), ...audioPlan(vDuration(this.project), this.project)];
    this.entries = all.filter(({ it }) => mediaOf(it, this.project)?.hasAudio);
    const settings = this.entries.map(({ it }) => soundKey(it, mediaOf(it, this.project)!));
    this.plan = JSON.stringify([settings, this.entries.map(placeOf)]);
    this.computed = new Set(settings.filter((_, i) => isRendered(this.entries[i]!.it)));
  }

  /**
   * Whether these would sound different and can take over while the project plays. What has to be computed first is heard
   * when it is played anew.
   */
  canReplace(others: PlayedSounds): boolean {
    return this.plan !== others.plan && [...this.computed].every((settings) => others.computed.has(settings));
  }

  /** Whether a clip's own sound must come from its player: there is no other way to read that file bit by bit. */
  isLeftToPlayer(clip: TimelineClip): boolean {
    const media = mediaOf(clip, this.project);
    return media !== undefined && !isRendered(clip) && this.leftToPlayers.has(media);
  }

  /** Makes what is heard first from this project time on. `onProgress` tells how far that is. */
  async prepare(from: number, onProgress: (fraction: number) => void = () => {}): Promise<void> {
    this.leftToPlayers = await this.findLeftToPlayers();
    if (this.entries.some(({ it }) => 'duck' in it && it.duck)) await this.listen();
    if (this.ended) return;
    this.tracks = this.tracksFrom(from);
    const first = this.tracks.filter(
      ({ entry: { it, start } }) => start < from + (isRendered(it) ? AHEAD : AHEAD_READ),
    );
    let done = 0;
    await mapAtOnce(first, AT_ONCE, async (track) => {
      await Promise.all([this.render(track), this.duckOf(track)]);
      onProgress(++done / first.length);
    });
  }

  private readonly goOn = () => {
    if (this.ended) throw cancelled();
  };

  /** To hear all of a lecture takes longer than anybody waits, so it goes on while that plays. */
  private async listen(): Promise<void> {
    duckEnvelope(this.project, this.goOn, { atOnce: 1 }).then(
      (speech) => {
        this.speech = speech;
      },
      () => {},
    );
    // What has been heard before is known at once.
    await yieldToEventLoop();
  }

  /** How far music steps back in its next stretch. Until all is known, only what is said there is listened to. */
  private async duckOf({ entry: { it }, until, length }: Track): Promise<((t: number) => number) | null> {
    if (!('duck' in it && it.duck)) return null;
    const range = { from: until - COMES_BACK, to: until + length + COMES_BACK };
    // Without it the music stays at its level; that is no reason not to play.
    const speech = this.speech ?? (await duckEnvelope(this.project, this.goOn, range).catch(() => null));
    return duckGain(speech, it as SoundItem);
  }

  private async findLeftToPlayers(): Promise<Set<MediaRecord>> {
    const clips = [...this.project.v1, ...this.project.ovl];
    const media = new Set(clips.flatMap((clip) => mediaOf(clip, this.project) ?? []));
    const films = [...media].filter(({ kind, hasAudio }) => kind === 'video' && hasAudio);
    const inStretches = await Promise.all(films.map(isReadInStretches));
    return new Set(films.filter((_, i) => !inStretches[i]));
  }

  private tracksFrom(from: number): Track[] {
    return this.entries
      .filter(({ it, start, dur }) => start + dur > from && !('mute' in it && this.isLeftToPlayer(it)))
      .map((entry) => ({
        entry,
        until: Math.max(from, entry.start),
        length: isRendered(entry.it) ? STRETCH : FIRST_READ,
        busy: false,
      }))
      .sort((a, b) => a.until - b.until);
  }

  private async render({ entry, until, length }: Track) {
    const from = until - entry.start;
    const part = { from, to: Math.min(entry.dur, from + length) };
    const make = async () => (this.ended ? null : renderClipSound(entry.it, part, this.project));
    // What is heard first is read first.
    return (isRendered(entry.it) ? make() : this.readInTurn(make)).catch(() => null);
  }

  /** Plays from this project time on, which is at `zero` by the audio clock. */
  start(from: number, zero: number): void {
    this.from = from;
    this.zero = zero;
    for (const track of this.tracks) track.until = Math.max(from, track.entry.start);
    this.feed(from);
  }

  /** Goes on where others stop, at the same moment. */
  takeOver(others: PlayedSounds): void {
    const at = getAudioContext().currentTime + TAKE_OVER;
    this.start(others.from + at - others.zero, at);
    others.stop(at);
  }

  /** Schedules what will soon be heard. */
  feed(t: number): void {
    for (const track of this.tracks) {
      const end = track.entry.start + track.entry.dur;
      if (!track.busy && track.until < end && track.until < t + AHEAD) void this.next(track);
    }
  }

  private async next(track: Track): Promise<void> {
    track.busy = true;
    const { entry, until, length } = track;
    const [sound, duck] = await Promise.all([this.render(track), this.duckOf(track)]);
    if (this.ended) return;
    const context = getAudioContext();
    // One that comes late is heard from where the picture is by now.
    const heard = this.from + context.currentTime - this.zero + 0.03;
    const from = Math.max(until, heard);
    const to = Math.min(entry.start + entry.dur, until + length);
    if (sound && to > from) {
      const source = scheduleSound(
        context,
        masterOutput(),
        sound,
        entry,
        from,
        to,
        duck,
        this.zero + from - this.from,
        this.project,
      );
      if (source) {
        this.sources.add(source);
        source.onended = () => this.sources.delete(source);
      }
    }
    track.until = to;
    // Short ones first: a busy computer reads hardly faster than it plays.
    track.length = Math.min(STRETCH, 2 * length);
    track.busy = false;
  }

  /** At once, or at a time of the audio clock. */
  stop(at = 0): void {
    this.ended = true;
    this.tracks = [];
    for (const source of this.sources) source.stop(at);
    this.sources.clear();
  }
}

/** When an entry is heard, and how loud. */
function placeOf({ it, start, dur }: AudioPlanEntry) {
  const { lane, duck, duckDb, autoFade, voice } = it as Partial<SoundItem>;
  return [start, dur, it.volume, it.vk, it.fadeIn, it.fadeOut, lane, duck, duckDb, autoFade, voice];
}
