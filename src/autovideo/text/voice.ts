/** The voice of a video from text: spoken scene by scene, and listened to once more for its captions. */
import { endVoices, pcm16k, speechChoice } from '../../audio/dsp';
import { fmtPercent, orCancelled } from '../../shell';
import { type TtsResult, ttsMake, ttsProgress } from '../../video/core';
import { wordsSaid } from '../listening';
import type { PlanScene } from './plan';
import { type SceneTimes, type ScriptWord, spokenSceneTiming, type TimedScene, timeScript } from './timing';

export type Report = (fraction: number, text: string) => void;

export interface VoiceTrack {
  /** One channel. */
  pcm: Float32Array;
  sr: number;
}

const USUAL_RATE = 24_000;
/** What of the whole belongs to the download. */
const DOWNLOAD = 0.12;

async function speak(
  scenes: readonly PlanScene[],
  voice: string,
  report: Report,
  signal: AbortSignal,
): Promise<(TtsResult | null)[]> {
  const onDownload = (share: number) => {
    if (share < 1)
      report(0.02 + 0.1 * share, `Getting the voice ready (${fmtPercent(share)}, only the first time)…`);
  };
  ttsProgress.report = onDownload;
  const spoken: (TtsResult | null)[] = [];
  try {
    for (const [i, { say }] of scenes.entries()) {
      report(
        DOWNLOAD + ((1 - DOWNLOAD) * i) / scenes.length,
        `Recording the voiceover (${i + 1} of ${scenes.length})…`,
      );
      spoken.push(say ? await orCancelled(ttsMake(say, voice), signal) : null);
    }
    return spoken;
  } finally {
    if (ttsProgress.report === onDownload) ttsProgress.report = null;
    endVoices();
  }
}

export async function recordVoiceover(
  scenes: readonly PlanScene[],
  voice: string,
  report: Report,
  signal: AbortSignal,
): Promise<SceneTimes & { voice: VoiceTrack }> {
  const spoken = await speak(scenes, voice, report, signal);
  const sr = spoken.find((scene) => scene !== null)?.sr ?? USUAL_RATE;
  const times = spokenSceneTiming(
    scenes,
    spoken.map((said) => said && { seconds: said.pcm.length / said.sr, parts: said.parts }),
  );
  const pcm = new Float32Array(Math.ceil(times.total * sr));
  for (const { i, t0 } of times.scenes) {
    const at = Math.round(t0 * sr);
    const said = spoken[i]?.pcm.subarray(0, pcm.length - at);
    if (said) pcm.set(said, at);
  }
  return { ...times, voice: { pcm, sr } };
}

/**
 * When each word of the script is said. Whoever has chosen that speech is read on the device gets that here as well. None
 * when nobody can tell; captions then follow the sentences.
 */
export async function timeWordsToVoice(
  scenes: readonly TimedScene[],
  { pcm, sr }: VoiceTrack,
  lang: string,
  signal: AbortSignal,
): Promise<ScriptWord[] | null> {
  try {
    const samples = await pcm16k({ ch: [pcm], sr }, signal);
    const heard = await wordsSaid(samples, speechChoice() ?? 'cloud', signal, { lang });
    return timeScript(scenes, heard);
  } catch {
    signal.throwIfAborted();
    return null;
  }
}
