/** Switching between cameras, by hand or by who speaks, and making shots of it. */
import { counted, showToast } from '../../../../shell';
import {
  edit,
  itemDur,
  nextItemId,
  type OverlayClip,
  pieceOf,
  UNDO_ACTION,
  type VideoDocument,
  VX,
  vDraw,
  vDuration,
  vPause,
  vRefresh,
  vSaveSoon,
} from '../../../core';
import type { SpeakerTurn } from '../speakers/turns';
import {
  angleOf,
  beginSession,
  fromCameraTime,
  type MulticamCut,
  type MulticamSession,
  toCameraTime,
} from './session';

const SAME = 0.001;

function show(cuts: MulticamCut[]): void {
  if (!VX.mc) return;
  VX.mc.cuts = cuts;
  vDraw();
}

/** What was recorded after the playhead is recorded anew. */
export function vMcSwitch(angle: number): void {
  const { mc, playing } = VX;
  if (!mc?.angles[angle]) return;
  const time = toCameraTime(mc, VX.time);
  // Both ways drop the cuts after the playhead, which keeps the list ascending. Paused, a cut at
  // the playhead goes too, so pressing 2 and then 3 at the same spot leaves just camera 3. While
  // playing it stays, and the new one wins by coming later.
  const earlier = mc.cuts.filter(({ t }) => (playing ? t <= time + SAME : t < time - SAME));
  show([...earlier, { t: time, a: angle }]);
}

export function undoSwitch(): void {
  show(VX.mc?.cuts.slice(0, -1) ?? []);
}

const STEP = 0.1;
/** A camera must be the better one for this long before it is seen. */
const HELD = 0.7;
const SHORTEST_SHOT = 2;

/** Cuts for what should be seen at each time, -1 for no matter what, without hurry. */
export function switchPlan(
  pick: (t: number) => number,
  duration: number,
  shortest = SHORTEST_SHOT,
): MulticamCut[] {
  const cuts: MulticamCut[] = [];
  let candidate = null as MulticamCut | null;
  for (let step = 0; step * STEP < duration; step++) {
    const t = step * STEP;
    const a = pick(t);
    const last = cuts.at(-1);
    // Silence neither confirms nor resets a candidate: its waiting time runs on through a short
    // pause.
    if (a < 0) continue;
    // The first camera picked is seen from 0, even when its speaker starts later.
    if (!last) cuts.push({ t: 0, a });
    else if (a === last.a) candidate = null;
    else {
      // The cut is dated back to where the camera became the better one. If camera 1 takes over at
      // 10.0 and the last cut was at 4.0, it is accepted at 10.7 and placed at 10.0. A single step
      // back to the seen camera drops the candidate.
      const since: number = candidate?.a === a ? candidate.t : t;
      candidate = { t: since, a };
      if (t - since < HELD - SAME || t - last.t < shortest - SAME) continue;
      cuts.push({ t: Math.round(since * 100) / 100, a });
      candidate = null;
    }
  }
  return cuts;
}

export const switches = (count: number) => `${count} ${count === 1 ? 'switch' : 'switches'}`;

/** Answers how many there are now, in words. */
export function applySwitches(pick: (t: number) => number): string {
  const { mc } = VX;
  const cuts = switchPlan(pick, vDuration());
  // The plan is in project time, the session's cuts in seconds of the main camera's file.
  if (mc) show(cuts.map(({ t, a }) => ({ t: toCameraTime(mc, t), a })));
  return switches(cuts.length);
}

export function mcBySpeaker(turns: readonly SpeakerTurn[] = VX.speakers ?? []): void {
  const { mc } = VX;
  if (!mc || turns.length === 0) return;
  const speakers = [...new Set(turns.map(({ spk }) => spk))];
  const made = applySwitches((t) => {
    const turn = turns.find(({ s, e }) => t >= s && t < e);
    // Speakers count in order of first appearance and wrap around: with two cameras, the third
    // speaker has index 2 and gets 2 % 2 = 0, the first camera.
    return turn ? speakers.indexOf(turn.spk) % mc.angles.length : -1;
  });
  const second = speakers.length > 1 ? ', speaker 2 on camera 2' : '';
  const more = speakers.length > 2 ? ', and so on' : '';
  showToast(`Speaker 1 is on camera 1${second}${more}. ${made}.`);
}

interface Shot extends MulticamCut {
  end: number;
}

function shotsOf(mc: MulticamSession): Shot[] {
  const cuts = mc.cuts.map(({ t, a }) => ({ t: fromCameraTime(mc, t), a }));
  // Before the first cut the main camera is seen, so it gets a shot of its own unless a cut lies
  // at 0. Without cuts, that is the one shot there is.
  const first = cuts[0] && cuts[0].t <= 0 ? [] : [{ t: 0, a: 0 }];
  const all = [...first, ...cuts];
  return all.map((cut, i) => ({ ...cut, end: all[i + 1]?.t ?? vDuration() }));
}

const SHORTEST_PIECE = 0.02;

function piecesOf(clip: OverlayClip, shots: readonly Shot[]): OverlayClip[] {
  const { mc: _, ...own } = clip;
  const length = itemDur(clip);
  return shots.flatMap(({ t, end }) => {
    // In seconds of the clip: one that starts at 2 and a shot from 5 to 8 give 3 to 6. Where the
    // two don't meet, the length isn't positive and the piece is dropped below.
    const from = Math.max(0, t - clip.start);
    const to = Math.min(length, end - clip.start);
    if (to - from <= SHORTEST_PIECE) return [];
    return [{ ...pieceOf<OverlayClip>(own, from, to), id: nextItemId(), start: clip.start + from }];
  });
}

/** The project with the cameras cut into what is seen of them. */
export function throughSwitches(project: VideoDocument): VideoDocument {
  const { mc } = VX;
  if (!mc) return project;
  const shots = shotsOf(mc);
  const ovl = project.ovl.flatMap((clip) => {
    const angle = angleOf(clip, mc);
    return angle < 0
      ? [clip]
      : piecesOf(
          clip,
          shots.filter(({ a }) => a === angle),
        );
  });
  return { ...project, ovl };
}

/** Makes that of the cameras; otherwise leaves them as they lie. */
export function vMcDone(apply = true): void {
  const { mc } = VX;
  if (!mc) return;
  vPause();
  if (!apply) {
    beginSession(null);
    vRefresh();
    vSaveSoon();
    return;
  }
  const { length } = shotsOf(mc);
  edit(() => {
    // Must run before the marks are removed: the cut times are turned back into project time
    // through the main clips that still carry `gid`.
    VX.ovl = throughSwitches(VX).ovl;
    for (const clip of VX.v1) if (clip.mc === mc.gid) delete clip.mc;
    VX.sel = null;
    VX.msel = [];
  });
  showToast(`Multicam edit done (${counted(length, 'shot')})`, '', UNDO_ACTION);
}
