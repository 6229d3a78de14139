/**
 * The sounds that are rendered for playing: sound items, and clips whose own sound is shaped. They are made in
 * stretches shortly before they are heard, so that an hour of music starts as fast as a jingle.
 */
import { getAudioContext, masterOutput } from '../../../audio/dsp';
import { cancelled } from '../../../shell';
import { scheduleSound } from '../operations';
import { isRendered } from '../sound';
import { duckEnvelope, duckGain } from '../sound/duck';
import { audioPlan, clipAudioPlan } from '../sound/plans';
import { renderClipSound } from '../sound/render-clip';
import { vDuration } from '../time';
import type { AudioPlanEntry, SoundItem, VideoDocument } from '../types';

const STRETCH = 20;
/** Begun this long before the last stretch ends. */
const AHEAD = 10;

interface Track {
  entry: AudioPlanEntry;
  duck: ((t: number) => number) | null;
  /** Timeline seconds up to which it has been scheduled. */
  until: number;
  busy: boolean;
}

export class PlayedSounds {
  private readonly sources = new Set<AudioBufferSourceNode>();
  private tracks: Track[] = [];
  private ended = false;

  constructor(
    /** Project time at which playing starts. */
    private readonly from: number,
    private readonly project: VideoDocument,
  ) {}

  /** Renders what is heard first. `onProgress` tells how far that is. */
  async prepare(onProgress: (fraction: number) => void): Promise<void> {
    const end = vDuration(this.project);
    const clips = clipAudioPlan(this.project).filter(({ it }) => isRendered(it));
    const entries = [...clips, ...audioPlan(end, this.project)].filter(
      ({ start, dur }) => start + dur > this.from,
    );
    const tell = (fraction: number) => {
      if (this.ended) throw cancelled();
      onProgress(fraction);
    };
    const ducks = entries.some(({ it }) => 'duck' in it && it.duck);
    // Without it the music stays at its level; that is no reason not to play.
    const activity = ducks ? await duckEnvelope(this.project, tell).catch(() => null) : null;
    for (const [i, entry] of entries.entries()) {
      if (this.ended) return;
      const duck = 'duck' in entry.it && entry.it.duck ? duckGain(activity, entry.it as SoundItem) : null;
      const track: Track = { entry, duck, until: Math.max(this.from, entry.start), busy: false };
      this.tracks.push(track);
      if (entry.start < this.from + AHEAD) await this.render(track).catch(() => null);
      // To listen for speech takes nearly all of the time.
      if (!ducks) onProgress((i + 1) / entries.length);
    }
  }

  private render({ entry, until }: Track) {
    const from = until - entry.start;
    return renderClipSound(entry.it, { from, to: Math.min(entry.dur, from + STRETCH) }, this.project);
  }

  /** Schedules what will soon be heard; `zero` is the audio clock's time at which playing started. */
  feed(t: number, zero: number): void {
    for (const track of this.tracks) {
      const end = track.entry.start + track.entry.dur;
      if (!track.busy && track.until < end && track.until < t + AHEAD) void this.next(track, zero);
    }
  }

  private async next(track: Track, zero: number): Promise<void> {
    track.busy = true;
    const { entry, duck, until } = track;
    const sound = await this.render(track).catch(() => null);
    if (this.ended) return;
    const context = getAudioContext();
    // One that comes late is heard from where the picture is by now.
    const heard = this.from + context.currentTime - zero + 0.03;
    const from = Math.max(until, heard);
    const to = Math.min(entry.start + entry.dur, until + STRETCH);
    if (sound && to > from) {
      const source = scheduleSound(
        context,
        masterOutput(),
        sound,
        entry,
        from,
        to,
        duck,
        zero + from - this.from,
        this.project,
      );
      if (source) {
        this.sources.add(source);
        source.onended = () => this.sources.delete(source);
      }
    }
    track.until = to;
    track.busy = false;
  }

  stop(): void {
    this.ended = true;
    this.tracks = [];
    for (const source of this.sources) {
      source.onended = null;
      source.stop();
      source.disconnect();
    }
    this.sources.clear();
  }
}
