/** An effect on the clip, as one step that can be undone. */
import { failureCode, isCancel, showFailure, showToast, withBusy } from '../../../shell';
import {
  type Channels,
  type EffectDef,
  type EffectJob,
  type EffectValues,
  effectOf,
  type SampleRange,
  toChannels,
} from '../../dsp';
import { carryMarkers } from '../clip';
import { inTurn, isStillOpen, replaceRange } from '../edit';
import { undoToastAction } from '../history';
import { commitEdit, render } from '../operations';
import { stopPlayback } from '../playback';
import { stepsPutAway } from '../put-away';
import { waysOfKept } from '../remap-markers';
import { A } from '../state';
import { fitAudioView } from '../zoom';

/** From this length on, any effect shows at once that it is working. */
const LONG_SECONDS = 120;
const SHOW_AFTER_MS = 300;

/** What an effect works on: the selection, or the whole clip. */
export function effectTarget(effect: EffectDef): readonly [a: number, b: number, whole: boolean] {
  return effect.whole || !A.sel ? [0, A.len, true] : [A.sel.a, A.sel.b, false];
}

/** The samples [a, b) without copying them: effects leave what they are given as it is. */
export function rangeOf(ch: Channels, a: number, b: number): Channels {
  return a === 0 && b === ch[0]?.length ? ch : ch.map((channel) => channel.subarray(a, b));
}

/** What stays of the whole clip when an effect on [a, b) has cut sound out. */
const stays = (kept: readonly SampleRange[], a: number, b: number, length: number): SampleRange[] => [
  { a: 0, b: a },
  ...kept.map((range) => ({ a: a + range.a, b: a + range.b })),
  { a: b, b: length },
];

/** Answers whether the clip has changed. */
export function applyFx(id: string, values: EffectValues): Promise<boolean> {
  return inTurn(() => run(id, values));
}

async function run(id: string, values: EffectValues): Promise<boolean> {
  const effect = effectOf(id);
  const { ch, sr } = A;
  if (!effect?.run || !ch) return false;
  stopPlayback(true);
  const [a, b, whole] = effectTarget(effect);
  const { label } = effect;
  const job: EffectJob = { noise: A.nrProfile?.spec, name: A.name, credits: A.credits };
  let result: Channels | null;
  try {
    const atOnce = effect.heavy || b - a > LONG_SECONDS * sr;
    result = await withBusy(
      `${label}…`,
      async (busy, signal) => {
        job.signal = signal;
        await stepsPutAway();
        signal.throwIfAborted();
        return (await effect.run?.(rangeOf(ch, a, b), sr, values, busy.progress, job)) ?? null;
      },
      { cancellable: true, after: atOnce ? 0 : SHOW_AFTER_MS },
    );
  } catch (error) {
    if (!isCancel(error)) showFailure(error, `${label} failed: ${failureCode(error)}`);
    return false;
  }
  if (!result) {
    if (job.msg) showToast(job.msg);
    return false;
  }
  const ways = job.kept && waysOfKept(stays(job.kept, a, b, A.len));
  if (!whole) {
    if (!(await replaceRange(ch, { a, b }, toChannels(result, ch.length), label, { ways }))) return false;
  } else {
    if (!isStillOpen(ch)) return false;
    const length = A.len;
    const made = effect.whole ? result : toChannels(result, ch.length);
    if (ways) carryMarkers(made, ways);
    commitEdit(made, label, null);
    if (A.len !== length) {
      fitAudioView();
      render();
    }
  }
  showToast(job.msg ?? `${label} applied`, '', undoToastAction);
  return true;
}
