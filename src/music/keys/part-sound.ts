/** From a part's notes to an output: its volume, its place in stereo, and what goes to the reverb and the echo. */
import { ksStepSeconds, type PianoRollPart } from './state';

interface SharedEffects {
  reverb: ConvolverNode;
  echo: DelayNode;
}

interface PartChain {
  input: GainNode;
  panner: StereoPannerNode;
  reverb: GainNode;
  echo: GainNode;
}

/** What leads to one output. */
interface Desk {
  effects: SharedEffects;
  /** By the parts' ids. */
  parts: Map<number, PartChain>;
}

const REVERB_SECONDS = 2.2;
const REVERB_LEVEL = 0.5;
const ECHO_LEVEL = 0.55;
const ECHO_FEEDBACK = 0.32;
/** How much of a part goes there when its slider is at the end. */
const MOST_REVERB = 0.6;
const MOST_ECHO = 0.5;
/** How fast running sound follows a change. */
const GLIDE = 0.02;

const impulses = new Map<number, AudioBuffer>();

/** A room of noise, made once for each rate. */
function roomImpulse(context: BaseAudioContext): AudioBuffer {
  const { sampleRate } = context;
  let impulse = impulses.get(sampleRate);
  if (!impulse) {
    const length = Math.round(REVERB_SECONDS * sampleRate);
    impulse = context.createBuffer(2, length, sampleRate);
    for (const channel of [0, 1]) {
      const samples = impulse.getChannelData(channel);
      for (let i = 0; i < length; i++) samples[i] = (Math.random() * 2 - 1) * (1 - i / length) ** 3.2;
    }
    impulses.set(sampleRate, impulse);
  }
  return impulse;
}

/** A dotted eighth. */
function echoSeconds(): number {
  return 3 * ksStepSeconds();
}

function sharedEffects(context: BaseAudioContext, destination: AudioNode): SharedEffects {
  const reverb = new ConvolverNode(context, { buffer: roomImpulse(context) });
  reverb.connect(new GainNode(context, { gain: REVERB_LEVEL })).connect(destination);

  const echo = new DelayNode(context, { maxDelayTime: 2, delayTime: echoSeconds() });
  const darker = new BiquadFilterNode(context, { type: 'lowpass', frequency: 4500 });
  echo.connect(darker);
  darker.connect(new GainNode(context, { gain: ECHO_FEEDBACK })).connect(echo);
  darker.connect(new GainNode(context, { gain: ECHO_LEVEL })).connect(destination);
  return { reverb, echo };
}

function partChain(
  context: BaseAudioContext,
  destination: AudioNode,
  { reverb, echo }: SharedEffects,
): PartChain {
  const chain = {
    input: new GainNode(context, { gain: 0 }),
    panner: new StereoPannerNode(context),
    reverb: new GainNode(context, { gain: 0 }),
    echo: new GainNode(context, { gain: 0 }),
  };
  chain.input.connect(chain.panner).connect(destination);
  chain.input.connect(chain.reverb).connect(reverb);
  chain.input.connect(chain.echo).connect(echo);
  return chain;
}

const desks = new WeakMap<AudioNode, Desk>();

/** Where the part's notes go to on their way to that output. Its sliders count from now on. */
export function ksPartChain(
  context: BaseAudioContext,
  destination: AudioNode,
  { id, vol, pan = 0, rev = 0, dly = 0 }: PianoRollPart,
): AudioNode {
  let desk = desks.get(destination);
  if (!desk) {
    desk = { effects: sharedEffects(context, destination), parts: new Map() };
    desks.set(destination, desk);
  }
  let chain = desk.parts.get(id);
  const isNew = !chain;
  if (!chain) {
    chain = partChain(context, destination, desk.effects);
    desk.parts.set(id, chain);
  }
  for (const [param, value] of [
    [chain.input.gain, vol],
    [chain.panner.pan, pan],
    [chain.reverb.gain, MOST_REVERB * rev],
    [chain.echo.gain, MOST_ECHO * dly],
    [desk.effects.echo.delayTime, echoSeconds()],
  ] as const) {
    if (isNew) param.value = value;
    else if (Math.abs(param.value - value) > 0.0001) param.setTargetAtTime(value, context.currentTime, GLIDE);
  }
  return chain.input;
}
