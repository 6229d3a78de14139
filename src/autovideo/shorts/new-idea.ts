/** A fresh list for the maker: from the bank of ideas, else from the site's AI, else at random. */
import * as v from 'valibot';
import { AiRefusal, failureCode, readSetting, type ToastKind, writeSetting } from '../../shell';
import { aiShortsList } from './ai-list';
import { pickIdeaFromBank, surpriseList } from './bank';
import type { ShortsFormat, ShortsIdea } from './format';

export const IDEAS_KEY = 'velmoran.vvideas';
const MOST_KEPT = 60;

const Recent = v.record(v.string(), v.array(v.string()));
const recentIdeas = () => readSetting(IDEAS_KEY, Recent, {});

export function rememberIdea({ k }: ShortsFormat, key: string, isAnew = false): void {
  const all = recentIdeas();
  const before = isAnew ? [] : (all[k] ?? []).filter((known) => known !== key);
  writeSetting(IDEAS_KEY, { ...all, [k]: [...before, key].slice(-MOST_KEPT) });
}

export interface FoundIdea {
  idea: ShortsIdea;
  /** What the user has to know about it. */
  note?: readonly [text: string, kind: ToastKind];
  /** Everything in the bank has been used: it begins again. */
  isAnew?: boolean;
  /** It comes out of the pools for surprises, and isn't remembered. */
  isRandom?: boolean;
}

/** Why there was no answer, where that helps. */
function reasonOf(error: unknown): string {
  if (failureCode(error) === 'budget') return ' (today’s free AI is used up)';
  return error instanceof AiRefusal && error.status === 503 ? ' (the AI isn’t set up on this site)' : '';
}

export async function findIdea(format: ShortsFormat, rows: number, topic: string): Promise<FoundIdea> {
  const { min, max, step } = format.limits;
  const within = Math.min(max, Math.max(min, rows));
  const count = within - (within % step);
  const recent = recentIdeas()[format.k] ?? [];
  const fresh = pickIdeaFromBank(format, count, recent, topic);
  if (fresh) return { idea: fresh };
  try {
    return { idea: await aiShortsList(format, count, topic, recent) };
  } catch (error) {
    // Not the one that has just been there, as long as there are others.
    const last = recent.slice(-1);
    const known = pickIdeaFromBank(format, count, last, topic);
    const idea = known ?? pickIdeaFromBank(format, count, last);
    if (idea) {
      const isOther = topic !== '' && !known;
      return {
        idea,
        isAnew: true,
        note: isOther
          ? [`No ideas about “${topic}” right now${reasonOf(error)}, so here is another one.`, 'warn']
          : ['Here is a fresh one from the idea bank.', ''],
      };
    }
    const isUsedUp = ['budget', 'limit'].includes(failureCode(error));
    return {
      idea: surpriseList(format, count),
      isRandom: true,
      note: [
        isUsedUp
          ? "Today's free AI is used up, so here is a random example instead. The AI is back tomorrow."
          : "The AI couldn't come up with an idea right now, so here is a random example instead.",
        'warn',
      ],
    };
  }
}
