/** What the project's song tells about a picture for it. */
import { inBackground, mixToMono, pcm16k } from '../../audio/dsp';
import { failureCode, joinWords } from '../../shell';
import {
  decodeAudioRange,
  type MediaRecord,
  mediaOf,
  soundRole,
  type VideoDocument,
  VX,
} from '../../video/core';
import { listeningModel, wordsSaid } from '../listening';

export interface SongInfo {
  title: string;
  /** As far as they could be heard. */
  lyrics: string;
  mood: string;
}

/** The longest piece of sound that nobody speaks. */
export function songOf(project: VideoDocument = VX): MediaRecord | null {
  let longest = 0;
  let song: MediaRecord | null = null;
  for (const item of project.audio) {
    const media = mediaOf(item, project);
    const length = item.out - item.in;
    if (media?.kind !== 'audio' || !media.hasAudio || soundRole(item, project) !== 'mus' || length <= longest)
      continue;
    longest = length;
    song = media;
  }
  return song;
}

const SIDE_NOTE = /\s*[([]\s*(?:official|lyrics?|audio|video|hq|hd)\b[^)\]]*[)\]]/gi;

/** A file's name as the song's own. */
export function songTitle(name: string): string {
  return name
    .replace(/^(?:music|ai) · /i, '')
    .replaceAll('_', ' ')
    .replace(SIDE_NOTE, '')
    .replace(/\s+/g, ' ')
    .trim();
}

const MOODS = {
  minor: 'minor key, more moody or melancholic',
  major: 'major key, brighter or more upbeat',
} as const;
const MOOD_SECONDS = 40;
const LYRICS_SECONDS = 45;
const FEWEST_WORDS = 6;
const MOST_LETTERS = 600;

/** Which seconds are listened to for the lyrics: from a quarter on, where somebody sings. */
export function lyricsRange(duration: number): [from: number, to: number] {
  const from = Math.max(0, Math.min(duration / 4, duration - LYRICS_SECONDS));
  return [from, Math.min(duration, from + LYRICS_SECONDS)];
}

async function moodOf(media: MediaRecord, signal: AbortSignal): Promise<string> {
  const from = 0.2 * media.duration;
  const sound = await decodeAudioRange(media, from, Math.min(media.duration, from + MOOD_SECONDS));
  if (!sound) return '';
  const { mode } = await inBackground('detectKey', [mixToMono(sound.ch), sound.sr], signal);
  return MOODS[mode];
}

async function lyricsOf(
  media: MediaRecord,
  tell: (status: string) => void,
  signal: AbortSignal,
): Promise<string> {
  const sound = await decodeAudioRange(media, ...lyricsRange(media.duration));
  if (!sound) return '';
  const words = await wordsSaid(await pcm16k(sound, signal), listeningModel(), signal, {
    // A model may have to come first.
    onProg: (_, text) => tell(text),
  });
  if (words.length < FEWEST_WORDS) return '';
  return joinWords(words.map(({ w }) => w)).slice(0, MOST_LETTERS);
}

/** Its mood and some of its words. Fails only when the free share of the AI is used up, or with "cancel". */
export async function listenToSong(
  media: MediaRecord,
  tell: (status: string) => void,
  signal: AbortSignal,
): Promise<Omit<SongInfo, 'title'>> {
  const mood = await moodOf(media, signal).catch(() => '');
  signal.throwIfAborted();
  tell('Listening to the lyrics…');
  const lyrics = await lyricsOf(media, tell, signal).catch((error: unknown) => {
    if (failureCode(error) === 'budget') throw error;
    return '';
  });
  signal.throwIfAborted();
  return { mood, lyrics };
}
