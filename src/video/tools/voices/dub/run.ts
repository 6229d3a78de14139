/** Makes a voice in another language for the whole video: listens, translates, speaks and puts it under the picture. */
import { endVoices, type PlanarAudio, speechFailureText } from '../../../../audio/dsp';
import {
  failureCode,
  fmtPercent,
  isCancel,
  orCancelled,
  showToast,
  withoutAiNotice,
  withProgress,
} from '../../../../shell';
import {
  brandCaptions,
  captionItems,
  edit,
  importMade,
  isPortrait,
  type MediaRecord,
  nextItemId,
  normItem,
  noSpeechText,
  speakSentence,
  timelineWords,
  trackSwitch,
  ttsProgress,
  UNDO_ACTION,
  VX,
  vDuration,
} from '../../../core';
import { languageName, type TranslateProgress, translateLinesAi, translateList } from '../../captions';
import { type DubLine, dubCaptions, groupDubLines } from './lines';
import { quietenOwnVoices, withOwnVoices } from './own-voices';
import type { DubSettings } from './settings';
import { fitVoice, LAST_ROOM, openVoiceTrack } from './voice-track';

/** What of the whole is done when listening, translating and speaking have ended. */
const HEARD = 0.25;
const TRANSLATED = 0.5;
const SPOKEN = 0.92;
/** As loud as somebody in the next room. */
const QUIET = 0.12;

/** Says one sentence; `onDownload` hears how far its voice is, when that has to be fetched first. */
export async function speak(
  text: string,
  voice: string,
  onDownload: (fraction: number) => void = () => {},
): Promise<PlanarAudio> {
  ttsProgress.report = onDownload;
  try {
    const { audio, sampling_rate } = await speakSentence(text, voice);
    return { ch: [audio], sr: sampling_rate };
  } finally {
    if (ttsProgress.report === onDownload) ttsProgress.report = null;
  }
}

async function translated(
  lines: readonly string[],
  { from, to }: DubSettings,
  tell: TranslateProgress,
  signal: AbortSignal,
): Promise<string[]> {
  try {
    return await withoutAiNotice(() => translateLinesAi(lines, from, to, tell, signal));
  } catch (error) {
    if (signal.aborted || isCancel(error)) throw error;
    if (failureCode(error) === 'budget') {
      showToast('Today’s free AI is used up, so the translation is done on this device instead.');
    }
    return translateList(lines, from, to, tell, signal);
  }
}

/** Speaks the lines one after the other into a new sound, and notes when each is said. */
async function spoken(
  lines: readonly DubLine[],
  { to, voice }: DubSettings,
  tell: TranslateProgress,
  signal: AbortSignal,
): Promise<Blob> {
  const track = await openVoiceTrack(vDuration());
  const onDownload = (fraction: number) => {
    if (fraction < 1) tell(0, `Downloading the ${languageName(to)} voice… ${fmtPercent(fraction)}`);
  };
  try {
    for (const [i, line] of lines.entries()) {
      tell(i / lines.length, `Speaking ${i + 1} of ${lines.length}`);
      const said = await orCancelled(speak(line.text, voice, onDownload), signal);
      const next = lines[i + 1]?.s ?? line.e + LAST_ROOM;
      const fitting = await fitVoice(said, next - line.s, signal);
      [line.ds, line.de] = await track.add(fitting, line.s);
    }
    return await track.finish();
  } catch (error) {
    await track.abandon();
    throw error;
  } finally {
    endVoices();
  }
}

interface Dub {
  media: MediaRecord;
  lines: DubLine[];
}

/** None when nobody speaks. Changes nothing in the project. */
async function makeDub(
  settings: DubSettings,
  tell: TranslateProgress,
  signal: AbortSignal,
): Promise<Dub | null> {
  const part = (from: number, to: number): TranslateProgress => {
    return (fraction, text) => tell(from + (to - from) * fraction, text);
  };
  tell(0.01, 'Listening…');
  const project = withOwnVoices();
  const words = await timelineWords(settings.from, 'cloud', part(0.01, HEARD), { signal, project });
  const lines = groupDubLines(words);
  if (lines.length === 0) return null;
  const said = lines.map(({ text }) => text);
  const texts = await translated(said, settings, part(HEARD, TRANSLATED), signal);
  for (const [i, line] of lines.entries()) line.text = texts[i]!;
  const file = await spoken(lines, settings, part(TRANSLATED, SPOKEN), signal);
  tell(0.95, 'Adding the new voice…');
  const name = `Dub (${languageName(settings.to)}).wav`;
  const media = await importMade(new File([file], name, { type: 'audio/wav' }), signal);
  return { media, lines };
}

/** Lays the new voice on a lane of its own, where others can be switched on in its place. */
export function addDub({ media, lines }: Dub, { to, orig, caps }: DubSettings): void {
  VX.audio = VX.audio.filter(({ dub }) => dub !== to);
  const taken = new Set(VX.audio.map(({ lane }) => lane));
  let lane = 0;
  while (taken.has(lane)) lane++;
  for (const older of VX.audio.filter(({ dub }) => dub !== undefined)) {
    const isAlone = VX.audio.every((sound) => sound.dub === older.dub || sound.lane !== older.lane);
    // Its lane's own switch brings it back.
    if (isAlone) VX.tracks[trackSwitch('mute', 'audio', older.lane)] = true;
    else older.volume = 0;
  }
  delete VX.tracks[trackSwitch('mute', 'audio', lane)];
  VX.media.set(media.id, media);
  const range = { id: nextItemId(), mediaId: media.id, start: 0, in: 0, out: media.duration };
  // Music steps back for it as it did for the voices in the clips.
  const kind = { voice: true, autoFade: false, inStep: true, dub: to };
  VX.audio.push(normItem({ ...range, lane, volume: 1, ...kind }, 'audio'));
  quietenOwnVoices(orig === 'mute' ? 0 : QUIET);
  if (caps) replaceCaptions(lines);
}

const WORDS_EACH = { upright: 4, wide: 8 };

/** Second captions in another language stay. */
function replaceCaptions(lines: readonly DubLine[]): void {
  const old = VX.texts.find(({ cap, lang2 }) => cap && !lang2);
  const lane = old?.lane ?? Math.max(-1, ...VX.texts.map((text) => text.lane)) + 1;
  VX.texts = VX.texts.filter(({ cap, lang2 }) => !cap || lang2);
  const upright = isPortrait(VX.aspect);
  const cues = dubCaptions(lines, upright ? WORDS_EACH.upright : WORDS_EACH.wide);
  const shown = cues.map((cue) => ({ ...cue, words: [] }));
  const made = captionItems(shown, 'lines', VX.aspect);
  for (const item of made) {
    item.lane = lane;
    if (upright) Object.assign(item, { size: 'm', pos: 'middle', xf: { ...item.xf, y: 0.2 } });
  }
  brandCaptions(made);
  VX.texts.push(...made);
}

export async function dubRun(settings: DubSettings): Promise<void> {
  try {
    const dub = await withProgress('Dubbing your video', (dialog, signal) =>
      makeDub(settings, (fraction, text) => dialog.set(fraction, text), signal),
    );
    if (!dub) {
      showToast(noSpeechText(), 'warn');
      return;
    }
    edit(() => addDub(dub, settings));
    showToast(`Dubbed into ${languageName(settings.to)}. Press play to hear it.`, '', UNDO_ACTION);
  } catch (error) {
    if (isCancel(error)) showToast('Dubbing cancelled.');
    else {
      const other = "Couldn't finish the dub. Check your connection and try again.";
      showToast(speechFailureText(error, other), 'warn');
    }
  }
}
