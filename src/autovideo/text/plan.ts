/** Plans a video's scenes: by the site's language model, or from the user's own sentences. */
import * as v from 'valibot';
import { sentencesOf } from '../../audio/dsp';
import { MUSIC } from '../../library';
import { AiRefusal, aiText, clamp, Failure, isCancel, languageOf, parseAiJson, wordsIn } from '../../shell';
import { ttsChunks } from '../../video/core';
import { isRefused, isUsedUp } from '../refusals';
import { isTelling, plainWord } from '../telling-words';
import { type TextToVideoRequest, wordsWanted } from './request';

export interface PlanScene {
  /** What the voice says. */
  say: string;
  /** Words to search free videos and photos with. */
  show: string;
  /** Describes the picture for a model that paints. */
  picture: string;
  /** A few words on the screen. */
  text: string;
  /** What to search for when nothing else is found. */
  spare?: string;
}

export interface ScenePlan {
  title: string;
  /** A key of the library's music, or "none". */
  music: string;
  scenes: PlanScene[];
}

const NO_TITLE = 'My video';
const MOST = { title: 60, show: 60, picture: 300, text: 40 };
const USUAL_PICTURE = 'nature';

const text = v.fallback(v.pipe(v.string(), v.trim()), '');
const Scene = v.object({ say: text, show: text, picture: text, text });
const Plan = v.object({
  title: text,
  music: text,
  scenes: v.pipe(
    v.array(v.fallback(Scene, { say: '', show: '', picture: '', text: '' })),
    v.transform((scenes) =>
      scenes
        .filter(({ say, text: headline }) => say || headline)
        .map(({ say, show, picture, text: headline }) => ({
          say,
          show: (show || picture || USUAL_PICTURE).slice(0, MOST.show),
          picture: (picture || show).slice(0, MOST.picture),
          text: headline.slice(0, MOST.text),
        })),
    ),
    v.minLength(1),
  ),
});

/** The plan in a model's answer; none without a scene that says or shows something. */
export function readPlan(answer: unknown): ScenePlan | null {
  const read = v.safeParse(Plan, answer);
  if (!read.success) return null;
  const { title, music, scenes } = read.output;
  return { title: title.slice(0, MOST.title) || NO_TITLE, music: music || 'none', scenes };
}

export function sceneCount({ aspect, len }: Pick<TextToVideoRequest, 'aspect' | 'len'>): number {
  return clamp(Math.round(len / (aspect === '9:16' ? 3.6 : 5)), 3, 40);
}

const musicKeys = () =>
  MUSIC.filter((entry) => entry.file === undefined && !('base' in entry)).map(({ k }) => k);

function instruction(request: TextToVideoRequest): string {
  const { len, styleId, styleText, langName } = request;
  const words = wordsWanted(request);
  const count = sceneCount(request);
  const each = Math.max(5, Math.round(words / count));
  return [
    'You write and plan short videos. Answer with JSON only, in this form:',
    '{"title": "", "music": "", "scenes": [{"say": "", "show": "", "picture": "", "text": ""}]}',
    'title: short and catchy, at most 7 words.',
    `music: one of ${musicKeys().join(', ')}, or none.`,
    'say: what the narrator says in this scene, 1 or 2 short sentences.',
    'show: a search for stock footage in 2 to 4 English words, concrete and easy to film.',
    'picture: one vivid English sentence that describes the shot to an AI that paints.',
    'text: a headline of 1 to 4 words for the screen, or empty.',
    'Rules:',
    `- Exactly ${count} scenes.`,
    `- Each say has about ${each} words, so that the narration has about ${words} words and fills ${len} seconds when it is read aloud. A script that is too short is a mistake.`,
    `- Style: ${styleText}.`,
    `- The narration is in ${langName}. It sounds natural, without hashtags, emojis or stage directions.`,
    '- The first scene is a strong hook.',
    `- The last scene brings the video to a proper end${styleId === 'promo' ? ', with a call to action' : ''}.`,
    '- show and picture are always in English.',
  ].join('\n');
}

const SPLIT =
  'Split this script into scenes. Keep every word exactly as it is and in its order across the say fields.';

const lettersOf = (said: string) =>
  said
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[^\p{L}\p{N}]/gu, '');

/** Long scripts don't fit into an answer, and models like to improve what they were given. */
export function keepsScript(script: string, { scenes }: ScenePlan): boolean {
  return lettersOf(scenes.map(({ say }) => say).join('')) === lettersOf(script);
}

/** Words that tell nothing about a picture. Shorter ones never do. */
const VAGUE = new Set(
  'able about above according across actually after again against almost along already also although always among another answer answers anybody anyone anything around away back because become becomes been before begin begins behind being below beneath best better between beyond both bring brings call called came choose come comes cost could does done down during each either else enough especially even ever every everybody everyone everything feel felt finally find first five four from full gave gets give goes going gone gonna good half have having hello help here high hold instead into itself just keep keeps kept kind knew know knows last late later least leaves left less like live long look looks lost lots made make makes many maybe means might more most much must myself near need never next nine nobody none nothing often once only onto open other others ourselves over part past perhaps pick plus probably quite rather real really rest right said same says second seem seems seen self sent shall should show side simply since some somebody someone something sometimes somewhere soon start starts still such sure take takes tell than that their theirs them themselves then there these they thing things think thinks third this those though three through thus till time today together told tomorrow took toward towards tries turn turns under until upon used uses usually very wait want wants ways week well went were what whatever when whenever where whether which while whole whose will wish with within without wonder would year your yours yourself'.split(
    ' ',
  ),
);

/** Words to find pictures with, out of a sentence. */
export function searchWordsOf(sentence: string, language = languageOf(sentence)): string {
  const telling = wordsIn(sentence)
    .map((word) => plainWord(word, language))
    // Those with an apostrophe are "don't" and its like.
    .filter((word) => isTelling(word, language, VAGUE) && !word.includes("'"));
  return telling.slice(0, 3).join(' ').slice(0, MOST.show) || USUAL_PICTURE;
}

const LONGEST_TITLE = 50;
/** In Chinese, 50 letters would fill the frame. */
const MOST_TITLE_WORDS = 14;

/** It stands in the video: no word of it is cut in two. */
function shortened(sentence: string): string {
  let title = '';
  for (const [i, word] of wordsIn(sentence).entries()) {
    if (i >= MOST_TITLE_WORDS || title.length + word.trim().length > LONGEST_TITLE) {
      return `${title.trim() || word.slice(0, LONGEST_TITLE - 1)}…`;
    }
    title += word;
  }
  return title.trim();
}

/** A scene for each sentence of the script, without anybody's help. */
export function planOfScript(script: string): ScenePlan {
  const language = languageOf(script);
  const [opening = ''] = sentencesOf(script);
  return {
    title: shortened(opening.replace(/(?<!\.\p{L})\s*[.!?…。！？।؟]+$/u, '')) || NO_TITLE,
    music: 'bright',
    scenes: ttsChunks(script).map((sentence) => ({
      say: sentence,
      show: searchWordsOf(sentence, language),
      picture: sentence.slice(0, MOST.picture),
      text: '',
      spare: USUAL_PICTURE,
    })),
  };
}

const spokenWords = ({ scenes }: ScenePlan) => wordsIn(scenes.map(({ say }) => say).join(' ')).length;

/** Narrations shorter than this part of what was asked for are worth another try. */
const TOO_SHORT = 0.8;
const MOST_SHOWN = 6000;

/**
 * Plans the scenes. Fails with "budget" or "limit", as `aiText` does; with its refusal where the site has no model; with
 * "plan" when what it said was of no use; or with the browser's own error without a connection.
 */
export async function planScenes(request: TextToVideoRequest, signal: AbortSignal): Promise<ScenePlan> {
  const { prompt, script, voice, len } = request;
  const words = wordsWanted(request);
  const system = instruction(request);
  const max = Math.min(3500, 400 + 3 * words);
  const ask = async (asked: string, temperature: number) =>
    readPlan(parseAiJson(await aiText(system, asked, max, temperature, signal)));

  let plan: ScenePlan | null = null;
  let failure: unknown = new Failure('plan');
  for (const temperature of [0.8, 0.5]) {
    try {
      plan = await ask(script ? `${SPLIT}\n\n${script}` : prompt, temperature);
      failure = new Failure('plan');
    } catch (error) {
      signal.throwIfAborted();
      if (script && !isUsedUp(error) && isRefused(error)) break;
      if (isCancel(error) || isRefused(error)) throw error;
      failure = error instanceof AiRefusal ? new Failure('plan', { cause: error }) : error;
    }
    if (plan) break;
  }
  if (script) return plan && keepsScript(script, plan) ? plan : planOfScript(script);
  if (!plan) throw failure;
  const said = spokenWords(plan);
  if (!voice || said >= TOO_SHORT * words) return plan;
  const again = `The last plan had only ${said} words, but about ${words} are needed for ${len} seconds. Write the whole plan again, with more scenes and more detail.`;
  const fuller = await ask(`${prompt}\n\n${again}\n${JSON.stringify(plan).slice(0, MOST_SHOWN)}`, 0.7).catch(
    () => null,
  );
  signal.throwIfAborted();
  return fuller && spokenWords(fuller) > said ? fuller : plan;
}
