/** The mixer that plays: made at the first sound, then there as long as the page, and in step with the open project. */
import { getAudioContext } from '../../../audio/dsp';
import { dbToGain } from '../../../shell';
import { previewDocument, type VideoDocument, VX } from '../../core';
import { AUTOMATION_REC, automationAt, type MovedParam, panOf, recordHeld } from './automation';
import { isTrackHeard, MIX_ROLES, mixOf, soloedTracks, trackStrip } from './model';
import { BAND_KEYS, BANDS, type Band, compressionOf, makeupOf, STEREO } from './strip-sound';
import { ceilingOf } from './targets';
import type { MixRole, VideoMix } from './types';

/** Settings glide there, in seconds, so that nothing clicks. */
const GLIDE = 0.015;

interface LiveStrip {
  input: GainNode;
  bands: Record<Band, BiquadFilterNode>;
  compressor: DynamicsCompressorNode;
  makeup: GainNode;
  pan: StereoPannerNode;
  /** The bus that it plays into now. */
  role: MixRole | null;
}

const LIMITER = { threshold: 0, ratio: 1, knee: 0, attack: 0.001, release: 0.08 } as const;
const LIMITER_RATIO = 20;
/** The limiter begins so far below its ceiling, in decibels. */
const LIMITER_ROOM = 0.5;

/** A browser's compressor makes everything louder by this part of what it takes from a full level. */
const OWN_MAKEUP = 0.6;

class LiveMixer {
  private readonly strips = new Map<string, LiveStrip>();
  private readonly buses: Record<MixRole, GainNode>;
  private readonly master: GainNode;
  private readonly limiter: DynamicsCompressorNode;
  /** What is heard, behind the limiter. */
  readonly output: GainNode;
  /** The settings that the nodes have. */
  private applied: VideoMix | null | undefined = null;

  constructor(
    private readonly context: BaseAudioContext,
    readonly destination: AudioNode,
  ) {
    this.master = new GainNode(context, STEREO);
    this.limiter = new DynamicsCompressorNode(context, LIMITER);
    this.output = new GainNode(context, STEREO);
    this.master.connect(this.limiter).connect(this.output).connect(destination);
    const bus = () => {
      const node = new GainNode(context, STEREO);
      node.connect(this.master);
      return node;
    };
    this.buses = { dia: bus(), mus: bus(), sfx: bus() };
  }

  private makeStrip(): LiveStrip {
    const { context } = this;
    const bands = Object.fromEntries(BAND_KEYS.map((band) => [band, BANDS[band](context, 0)]));
    const strip: LiveStrip = {
      input: new GainNode(context, STEREO),
      bands: bands as LiveStrip['bands'],
      compressor: new DynamicsCompressorNode(context, compressionOf(0)),
      makeup: new GainNode(context),
      pan: new StereoPannerNode(context),
      role: null,
    };
    const { lo, mid, hi } = strip.bands;
    strip.input.connect(lo).connect(mid).connect(hi);
    hi.connect(strip.compressor).connect(strip.makeup).connect(strip.pan);
    return strip;
  }

  /** Where a track's sounds go in; asked for whenever one starts, also when its clips have changed. */
  inputOf(key: string, project: VideoDocument): AudioNode {
    const known = this.strips.get(key);
    const strip = known ?? this.makeStrip();
    if (!known) this.strips.set(key, strip);
    this.apply(project, known ? GLIDE : 0);
    return strip.input;
  }

  /** What a track sends to its bus, for meters. */
  outputOf(key: string): AudioNode | undefined {
    return this.strips.get(key)?.pan;
  }

  apply(project: VideoDocument, glide = GLIDE): void {
    const mix = mixOf(project);
    this.applied = project.mix;
    const set = (param: AudioParam, value: number) => this.set(param, value, glide);
    for (const [role] of MIX_ROLES) set(this.buses[role].gain, dbToGain(mix.bus[role]));
    set(this.master.gain, dbToGain(mix.master));
    const threshold = mix.limit ? ceilingOf(mix) - LIMITER_ROOM : 0;
    const ratio = mix.limit ? LIMITER_RATIO : 1;
    this.limiter.threshold.value = threshold;
    this.limiter.ratio.value = ratio;
    set(this.output.gain, dbToGain(OWN_MAKEUP * threshold * (1 - 1 / ratio)));

    for (const [key, strip] of this.strips) {
      const settings = trackStrip(key, project);
      for (const band of BAND_KEYS) set(strip.bands[band].gain, settings[band]);
      const compression = compressionOf(settings.comp);
      for (const key of ['threshold', 'ratio', 'knee'] as const) strip.compressor[key].value = compression[key];
      set(strip.makeup.gain, makeupOf(settings.comp));
      if (strip.role === settings.role) continue;
      if (strip.role) strip.pan.disconnect(this.buses[strip.role]);
      strip.pan.connect(this.buses[settings.role]);
      strip.role = settings.role;
    }
    this.move(project, glide);
  }

  /** Levels and pans, which may have been recorded. */
  private move(project: VideoDocument, glide = GLIDE): void {
    const soloed = soloedTracks(project);
    for (const [key, strip] of this.strips) {
      const level = isTrackHeard(key, project, soloed) ? dbToGain(standsAt(key, 'vol', project)) : 0;
      this.set(strip.input.gain, level, glide);
      this.set(strip.pan.pan, panOf(standsAt(key, 'pan', project)), glide);
    }
  }

  private readonly aims = new WeakMap<AudioParam, number>();

  private set(param: AudioParam, value: number, glide: number): void {
    if (this.aims.get(param) === value) return;
    this.aims.set(param, value);
    if (glide > 0) param.setTargetAtTime(value, this.context.currentTime, glide);
    else param.value = value;
  }

  /** Keeps in step while the project plays. */
  follow(project: VideoDocument): void {
    if (project.mix !== this.applied) this.apply(project);
    else if (AUTOMATION_REC.drag || hasMoves(project.mix)) this.move(project);
  }
}

const hasMoves = (mix?: VideoMix) => Object.values(mix?.t ?? {}).some(({ av, ap }) => av?.length || ap?.length);

/** Where a track's fader or pan stands now: where it is held, where a recorded move has it, or where it was left. */
export function standsAt(key: string, param: MovedParam, project: VideoDocument = VX): number {
  const { drag } = AUTOMATION_REC;
  if (drag?.key === key && drag.param === param) return drag.value;
  const strip = trackStrip(key, project);
  return automationAt(param === 'vol' ? strip.av : strip.ap, VX.time, strip[param]);
}

let live: LiveMixer | null = null;

export const liveMixer = () => live;

/** The mixer between the players and this output. */
export function mixerBefore(destination: AudioNode): LiveMixer {
  if (live?.destination !== destination) live = new LiveMixer(getAudioContext(), destination);
  return live;
}

/** Runs with every frame of the preview. */
export function followPlaying(): void {
  if (!VX.playing) return;
  recordHeld();
  live?.follow(previewDocument());
}
