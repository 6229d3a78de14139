/** When each scene of a plan shows, and when each of its words is said. */
import { endsSentence, type TimedWord } from '../../audio/dsp';
import { clamp, lineOf, wordsIn } from '../../shell';
import type { CaptionCue } from '../../video/core';
import type { PlanScene } from './plan';

export interface TimedScene extends PlanScene {
  /** Its place in the plan. */
  i: number;
  /** Seconds from the start of the video. */
  t0: number;
  /** How long it is spoken or shown. */
  sd: number;
  /** What is said or shown of it when, in seconds from `t0`. */
  parts: CaptionCue[];
}

export interface SceneTimes {
  scenes: TimedScene[];
  /** Of the whole video. */
  total: number;
}

const WORDS_READ = 2.2;
const SHORTEST_TEXT = 2.2;
const LONGEST_TEXT = 6;
/** More can't be read in the time that a text stays. */
const MOST_WORDS = Math.floor(WORDS_READ * LONGEST_TEXT);

/** The words in lines of about the same length. */
function inLines(text: string): string[] {
  const words = wordsIn(text);
  const lines = Math.max(1, Math.ceil(words.length / MOST_WORDS));
  return Array.from({ length: lines }, (_, i) =>
    lineOf(words.slice(Math.round((i * words.length) / lines), Math.round(((i + 1) * words.length) / lines))),
  );
}

/** Without a voice, each scene stays as long as its text takes to read. */
export function silentSceneTiming(scenes: readonly PlanScene[]): SceneTimes {
  let cursor = 0;
  const timed = scenes.map((scene, i): TimedScene => {
    let sd = 0;
    const parts = inLines(scene.text || scene.say).map((text) => {
      const dur = clamp(wordsIn(text).length / WORDS_READ, SHORTEST_TEXT, LONGEST_TEXT);
      const part = { text, start: sd, dur };
      sd += dur;
      return part;
    });
    const t0 = cursor + 0.2;
    cursor += sd + 0.4;
    return { ...scene, i, t0, sd, parts };
  });
  return { scenes: timed, total: cursor + 0.4 };
}

/** What a voice made of one scene; a scene without words has none. */
export interface SpokenScene {
  seconds: number;
  parts: CaptionCue[];
}

const BEFORE_VOICE = 0.25;
const BETWEEN_SCENES = 0.28;
const AFTER_VOICE = 0.5;

export function spokenSceneTiming(
  scenes: readonly PlanScene[],
  spoken: readonly (SpokenScene | null)[],
): SceneTimes {
  let cursor = BEFORE_VOICE;
  const timed = scenes.map((scene, i): TimedScene => {
    const { seconds: sd, parts } = spoken[i] ?? {
      seconds: Math.max(2.2, 0.5 * wordsIn(scene.text).length),
      parts: [],
    };
    const t0 = cursor;
    cursor += sd + BETWEEN_SCENES;
    return { ...scene, i, t0, sd, parts };
  });
  return { scenes: timed, total: cursor + AFTER_VOICE };
}

// ---------------------------------------------------------------- Words

/** As it stands in the script, with the space behind it. */
export interface ScriptWord extends TimedWord {
  /** The place of its scene. */
  scene: number;
}

const sound = (word: string) =>
  word
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[^\p{L}\p{N}]/gu, '');

/** How many heard words may be skipped at a time: those that were heard wrongly. */
const LOOK_AHEAD = 4;
/** Fewer matches than this part mean that something else was heard. */
const ENOUGH = 0.6;

function isHeardAs(written: string, heard: string): boolean {
  return heard === written || (written.length > 3 && heard.startsWith(written.slice(0, 4)));
}

/**
 * The words of the script with the times at which a listener heard them. Those that weren't heard share the time between
 * their neighbours. None when too little of the script was heard.
 */
export function timeScript(
  scenes: readonly Pick<TimedScene, 'i' | 'say'>[],
  heard: readonly TimedWord[],
): ScriptWord[] | null {
  const script = scenes.flatMap(({ i, say }) => wordsIn(say).map((w) => ({ w, scene: i })));
  const sounds = heard.map(({ w }) => sound(w));
  let next = 0;
  const matches = script.map(({ w }) => {
    const written = sound(w);
    if (!written) return null;
    for (let at = next; at < Math.min(next + LOOK_AHEAD, heard.length); at++) {
      if (!isHeardAs(written, sounds[at]!)) continue;
      next = at + 1;
      return heard[at]!;
    }
    return null;
  });
  if (matches.filter(Boolean).length < ENOUGH * script.length || script.length === 0) return null;

  return script.map((word, i) => {
    const own = matches[i];
    if (own) return { ...word, s: own.s, e: own.e };
    const before = matches.findLastIndex((match, at) => at < i && match !== null);
    const found = matches.findIndex((match, at) => at > i && match !== null);
    const after = found < 0 ? script.length : found;
    const from = matches[before]?.e ?? Math.max(0, (matches[after]?.s ?? 0) - 0.3);
    const to = matches[after]?.s ?? from + 0.4 * (after - before);
    const share = (to - from) / (after - before);
    const place = i - before;
    return { ...word, s: from + share * (place - 1), e: from + share * place };
  });
}

// ---------------------------------------------------------------- Captions

const WORDS_EACH = { tall: 3, wide: 6 };

const endsPhrase = (word: string, next?: string) =>
  /[;:,；：，、،]$/.test(word.trim()) || endsSentence(word, next);

function linesOfWords(words: readonly ScriptWord[], size: number): CaptionCue[] {
  const lines: CaptionCue[] = [];
  let line: ScriptWord[] = [];
  for (const [i, word] of words.entries()) {
    line.push(word);
    const next = words[i + 1];
    const ends =
      line.length >= size ||
      (line.length >= 2 && endsPhrase(word.w, next?.w)) ||
      !next ||
      next.s - word.e > 0.35 ||
      next.scene !== word.scene;
    if (!ends) continue;
    const start = line[0]!.s;
    lines.push({
      start,
      dur: Math.max(0.3, word.e - start + 0.06),
      text: lineOf(line.map(({ w }) => w)),
    });
    line = [];
  }
  for (const [i, cue] of lines.entries()) {
    const gap = (lines[i + 1]?.start ?? Number.POSITIVE_INFINITY) - cue.start - cue.dur;
    if (gap < 0) cue.dur = Math.max(0.25, cue.dur + gap - 0.01);
    else if (gap < 0.25) cue.dur += gap;
  }
  return lines;
}

/** A sentence's words share its time by their letters. */
function linesOfPart({ text, start, dur }: CaptionCue, size: number): CaptionCue[] {
  const words = wordsIn(text);
  const letters = words.join('').length;
  const lines: CaptionCue[] = [];
  let time = start;
  for (let at = 0; at < words.length; at += size) {
    const line = words.slice(at, at + size).join('');
    const share = (dur * line.length) / letters;
    lines.push({ text: line.trim(), start: time, dur: Math.max(0.35, share - 0.02) });
    time += share;
  }
  return lines;
}

/** What the voice says as captions, which never reach over two scenes. */
export function captionsForPlan(
  scenes: readonly TimedScene[],
  words: readonly ScriptWord[] | null,
  isTall: boolean,
): CaptionCue[] {
  const size = isTall ? WORDS_EACH.tall : WORDS_EACH.wide;
  if (words) return linesOfWords(words, size);
  return scenes.flatMap(({ say, t0, sd, parts }) => {
    const said = parts.length > 0 ? parts : [{ text: say, start: 0, dur: sd }];
    return said.flatMap((part) => linesOfPart({ ...part, start: t0 + part.start }, size));
  });
}
