/** Puts scenes, voice, music and texts together: a whole video document that touches nothing else. */
import { encodeWav } from '../../audio/dsp';
import { MUSIC } from '../../library';
import { Failure, yieldToEventLoop } from '../../shell';
import {
  type CaptionCue,
  captionItems,
  emptyDocument,
  type ItemDraft,
  importMade,
  type MainClip,
  type MediaRecord,
  newClip,
  nextItemId,
  normalizeTo,
  normItem,
  releaseMedia,
  type TextItem,
  type VideoDocument,
} from '../../video/core';
import { fitTexts } from '../fit-texts';
import { holdPeaks } from '../hold-peaks';
import { clipLengths, partThatFills, type Spot } from '../lay-clips';
import { librarySound, musicUnder } from '../library-sound';
import { creditsOf } from '../stock-file';
import type { SceneFile } from './footage';
import { isTall, type TextToVideoRequest } from './request';
import type { SceneTimes, TimedScene } from './timing';
import type { Report, VoiceTrack } from './voice';

const TRANSITION = 0.35;
/** A picture is there a moment before its words. */
const EARLY = 0.12;
const ZOOM = 1.16;
const SLOWEST = 0.5;
/** Nobody would see a shorter one, however often it came. */
const SHORTEST_FILM = 0.2;

interface Shot extends Spot {
  media: MediaRecord;
  scene: TimedScene;
}

/** What shows from when to when. A scene without a picture shows the one before; at the start the next one begins early. */
function shotsOf(
  { scenes, total }: SceneTimes,
  pictures: readonly (readonly MediaRecord[])[],
  trans: TextToVideoRequest['trans'],
): Shot[] {
  const seen = scenes.filter(({ i }) => pictures[i]!.length > 0);
  return seen.flatMap((scene, k): Shot[] => {
    const from = k === 0 ? 0 : scene.t0 - EARLY;
    const next = seen[k + 1];
    const span = (next ? next.t0 - EARLY : total) - from;
    const [first, second] = pictures[scene.i]!;
    // A transition belongs to the clip that it leads out of.
    const tr = next && trans !== 'none' ? { type: trans, dur: TRANSITION } : undefined;
    if (!second) return [{ scene, media: first!, dur: span, tr }];
    const half = Number((span / 2).toFixed(2));
    return [
      { scene, media: first!, dur: half },
      { scene, media: second, dur: span - half, tr },
    ];
  });
}

/** A film that is too short even when it is slowed down comes again, as often as it takes. */
function filmClips(media: MediaRecord, length: number): MainClip[] {
  const times = Math.max(1, Math.ceil((length * SLOWEST) / Math.max(media.duration, SHORTEST_FILM)));
  const each = length / times;
  const part = partThatFills(media.duration, each, { from: 0.3 * (media.duration - each), slowest: SLOWEST });
  return Array.from({ length: times }, () => Object.assign(newClip(media, 'v1'), part));
}

function photoClip(media: MediaRecord, length: number, comesCloser: boolean): MainClip {
  const [from, to] = comesCloser ? [1, ZOOM] : [ZOOM, 1];
  const scale = [
    { t: 0, v: from },
    { t: length, v: to, e: 'linear' },
  ];
  return Object.assign(newClip(media, 'v1'), { in: 0, out: length, kf: { scale } });
}

/** The main track: each scene's pictures begin with it, whatever the transitions. */
export function sceneTrack(
  times: SceneTimes,
  pictures: readonly (readonly MediaRecord[])[],
  trans: TextToVideoRequest['trans'],
): MainClip[] {
  const shots = shotsOf(times, pictures, trans);
  const lengths = clipLengths(shots);
  return shots.flatMap(({ media, scene, tr }, k) => {
    const length = lengths[k]!;
    const clips =
      media.kind === 'image' ? [photoClip(media, length, scene.i % 2 === 0)] : filmClips(media, length);
    for (const clip of clips) Object.assign(clip, { fit: 'fill', mute: true, volume: 0 });
    if (tr) clips.at(-1)!.tr = tr;
    return clips;
  });
}

// ---------------------------------------------------------------- Texts

type Title = Omit<ItemDraft<'text'>, 'id'>;
const textItem = (title: Title) => normItem<'text'>({ ...title, id: nextItemId() }, 'text');

/** Upright captions leave faces free, and stand over what phones' players cover. */
const UNDER_MIDDLE = 0.2;

/** What is written over the pictures while a voice speaks. */
export function voicedTexts(
  cues: readonly CaptionCue[],
  title: string,
  scenes: readonly TimedScene[],
  request: TextToVideoRequest,
): TextItem[] {
  const captions = captionTexts(cues, request);
  return request.title ? [...captions, openingTitle(title, scenes, request)] : captions;
}

function captionTexts(cues: readonly CaptionCue[], request: TextToVideoRequest) {
  const lines = cues.map((cue) => ({ ...cue, words: [] }));
  return captionItems(lines, 'lines', request.aspect).map((item) =>
    isTall(request)
      ? Object.assign(item, { size: 'm', pos: 'middle', xf: { ...item.xf, y: UNDER_MIDDLE } })
      : item,
  );
}

/** Without a voice the words themselves are on the screen. */
const sceneTexts = (scenes: readonly TimedScene[]) =>
  scenes.flatMap(({ t0, parts }) =>
    parts.map(({ text, start, dur }) =>
      textItem({
        text,
        start: t0 + start,
        dur,
        lane: 0,
        font: 'display',
        size: text.length > 40 ? 'm' : 'l',
        color: '#ffffff',
        style: 'shadow',
        pos: 'middle',
        anim: 'pop',
      }),
    ),
  );

function openingTitle(text: string, [first]: readonly TimedScene[], request: TextToVideoRequest) {
  return textItem({
    text,
    start: 0,
    dur: Math.min(2.6, first!.sd + 0.25),
    lane: 1,
    font: 'display',
    size: 'l',
    color: '#ffffff',
    style: 'outline',
    pos: isTall(request) ? 'top' : 'middle',
    anim: 'pop',
  });
}

// ---------------------------------------------------------------- Sound

/** Decibels. */
const VOICE = -16;
const MUSIC_UNDER_VOICE = -27;
const MUSIC_ALONE = -17;

async function addVoice(document: VideoDocument, { pcm, sr }: VoiceTrack, signal: AbortSignal): Promise<void> {
  await yieldToEventLoop();
  const sound = encodeWav(normalizeTo([pcm], VOICE), sr, 16);
  const media = await importMade(new File([sound], 'Voiceover.wav', { type: 'audio/wav' }), signal);
  document.media.set(media.id, media);
  const range = { mediaId: media.id, start: 0, in: 0, out: media.duration, lane: 0 };
  document.audio.push(
    normItem<'audio'>(
      { ...range, id: nextItemId(), volume: 1, voice: true, inStep: true, autoFade: false },
      'audio',
    ),
  );
}

const USUAL_MUSIC = 'bright';

/** Which piece plays; none for "none". */
export function musicFor(wanted: string, planned: string): string | null {
  if (wanted === 'none') return null;
  const key = wanted === 'auto' ? planned : wanted;
  return MUSIC.some(({ k }) => k === key) ? key : USUAL_MUSIC;
}

const FADE_IN = 0.4;
const FADE_OUT = 2.5;

async function addMusic(
  document: VideoDocument,
  key: string,
  total: number,
  hasVoice: boolean,
  signal: AbortSignal,
): Promise<void> {
  const sound = await librarySound('music', key, hasVoice ? MUSIC_UNDER_VOICE : MUSIC_ALONE, signal);
  if (!sound) return;
  sound.media.name = `Music · ${sound.media.name}`;
  document.media.set(sound.media.id, sound.media);
  const pieces = musicUnder(sound, total, hasVoice ? { duck: true, duckDb: 6 } : {});
  // The voice has the first lane.
  for (const piece of pieces) piece.lane = 1;
  pieces[0]!.fadeIn = FADE_IN;
  pieces.at(-1)!.fadeOut = Math.min(total, FADE_OUT);
  document.audio.push(...pieces);
}

// ---------------------------------------------------------------- Everything

export interface VideoParts extends SceneTimes {
  title: string;
  /** What each scene shows, by its place. */
  files: readonly (readonly SceneFile[])[];
  captions: readonly CaptionCue[];
  voice: VoiceTrack | null;
  /** A key of the library's music. */
  music: string | null;
}

export interface TextVideo {
  document: VideoDocument;
  /** How many scenes have no picture of their own. */
  without: number;
  /** The music couldn't be had. */
  isMusicLost: boolean;
}

/** Fails with "cancel", or with "pics" when none of the files can be opened. */
export async function buildTextVideo(
  parts: VideoParts,
  request: TextToVideoRequest,
  report: Report,
  signal: AbortSignal,
): Promise<TextVideo> {
  const { scenes, total, title, captions, voice, music } = parts;
  const document = { ...emptyDocument(), aspect: request.aspect };
  try {
    report(0, 'Making the music…');
    // Without its music the video is there, too.
    let isMusicLost = false;
    if (music) {
      await addMusic(document, music, total, voice !== null, signal).catch(() => {
        isMusicLost = true;
      });
    }
    signal.throwIfAborted();
    if (voice) await addVoice(document, voice, signal);
    const pictures = await openFiles(document, parts, report, signal);
    if (pictures.every((shown) => shown.length === 0)) throw new Failure('pics');
    document.v1 = sceneTrack(parts, pictures, request.trans);
    document.texts = voice ? voicedTexts(captions, title, scenes, request) : sceneTexts(scenes);
    await fitTexts(document);
    holdPeaks(document);
    signal.throwIfAborted();
    return { document, isMusicLost, without: pictures.filter((shown) => shown.length === 0).length };
  } catch (error) {
    for (const media of document.media.values()) releaseMedia(media);
    throw error;
  }
}

/** What of the whole the music takes. */
const MUSIC_PART = 0.25;

/** The scenes' files as media of the document. One that can't be opened is left out. */
async function openFiles(
  document: VideoDocument,
  { scenes, files }: VideoParts,
  report: Report,
  signal: AbortSignal,
): Promise<MediaRecord[][]> {
  const pictures: MediaRecord[][] = [];
  for (const { i, show } of scenes) {
    const share = MUSIC_PART + ((1 - MUSIC_PART) * i) / scenes.length;
    report(share, `Putting scene ${i + 1} on the timeline…`);
    const opened: MediaRecord[] = [];
    for (const { file, isAi } of files[i]!) {
      const media = await importMade(file, signal).catch(() => null);
      signal.throwIfAborted();
      if (!media) continue;
      media.name = isAi ? `AI · ${show}` : `Scene ${i + 1} · ${show}`;
      document.media.set(media.id, media);
      document.credits = [...new Set([...(document.credits ?? []), ...creditsOf([file])])];
      opened.push(media);
    }
    pictures.push(opened);
  }
  return pictures;
}
