/** The sound of the piano roll and of the beat maker. What the user has open there is heard or put back, never changed. */
import type { Channels } from '../../audio/dsp';
import { BM, KS, type PianoRollPart, pjSaveNow } from '../../music';
import { loadView, orCancelled } from '../../shell';
import { signalStats } from '../material';
import type { TestAnswer } from '../timed-test';

const RATE = 48_000;

/** The hook objects as page scripts have them: they are part of what is tested. */
interface Hooks {
  __keys?: { ksRenderOffline?(): Promise<Channels> };
  __velmoran?: { bmRender_offline?(bars: number): Promise<Channels> };
}
const hooks = globalThis as Hooks;

function heard(sound: Channels, quietest: number): TestAnswer {
  const { db, bad } = signalStats(sound);
  const seconds = (sound[0]?.length ?? 0) / RATE;
  return { ok: db > quietest && bad === 0, msg: `${seconds.toFixed(1)} s, ${db.toFixed(1)} dB` };
}

/**
 * Gives an editor's state these fields until the work is through, or nobody waits for it any more. What has come in their
 * place meanwhile stays.
 */
async function meanwhile<S extends object, R>(
  state: S,
  fields: Partial<S>,
  work: () => Promise<R>,
  signal: AbortSignal,
): Promise<R> {
  const names = Object.keys(fields) as (keyof S)[];
  const before = Object.fromEntries(names.map((name) => [name, state[name]]));
  Object.assign(state, fields);
  try {
    return await orCancelled(work(), signal);
  } finally {
    if (names.every((name) => state[name] === fields[name])) Object.assign(state, before);
  }
}

const melody = (): PianoRollPart => ({
  id: 1,
  inst: 'piano',
  name: 'Piano',
  vol: 0.8,
  mute: false,
  solo: false,
  notes: [
    { p: 60, s: 0, l: 4, v: 0.8 },
    { p: 64, s: 4, l: 4, v: 0.8 },
    { p: 67, s: 8, l: 8, v: 0.8 },
  ],
});

export async function testPianoRoll(signal: AbortSignal): Promise<TestAnswer> {
  await loadView('keys');
  const render = hooks.__keys?.ksRenderOffline;
  if (!render) return 'no piano roll hook';
  // Then nothing of the song waits to be stored, and the melody isn't stored in its place.
  const kept = await pjSaveNow('keys');
  signal.throwIfAborted();
  if (kept === null && KS.parts.some(({ notes }) => notes.length > 0)) {
    throw new Error('the open song could not be kept, so it stays');
  }
  return heard(await meanwhile(KS, { parts: [melody()], cur: 0 }, () => render(), signal), -45);
}

const isHeard = () =>
  Object.entries(BM.grid).some(([drum, hits]) => !BM.mute[drum as keyof typeof BM.grid] && hits.some(Boolean));

export async function testBeatMaker(signal: AbortSignal): Promise<TestAnswer> {
  await loadView('beats');
  const render = hooks.__velmoran?.bmRender_offline;
  if (!render) return 'no beat maker hook';
  if (isHeard()) return heard(await render(2), -50);
  // Somebody has emptied the pattern: that it is silent is no fault.
  await pjSaveNow('beat');
  signal.throwIfAborted();
  const grid = { ...BM.grid, kick: BM.grid.kick.map((_, step) => (step % 4 === 0 ? 1 : 0)) };
  return heard(await meanwhile(BM, { grid, mute: {} }, () => render(2), signal), -50);
}
