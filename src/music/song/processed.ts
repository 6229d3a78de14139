/** The song with the chosen vocals and key, made once for each setting. */
import { type Channels, changeSpeed, channelBytes, isolateVocals, separateVocals } from '../../audio/dsp';
import { cancelled, isCancel, withBusy } from '../../shell';
import { SG, type Vocals } from './state';

/** A pitch factor other than 1 makes the sound shorter or longer, too: `r` seconds of the song pass in each of its. */
export interface Processed {
  ch: Channels;
  r: number;
}

/** Four minutes of stereo are 85 MB. */
const MOST_BYTES = 400_000_000;
const cache = new Map<string, Processed>();

export function forgetProcessed(): void {
  cache.clear();
}

function keep(key: string, made: Processed): Processed {
  cache.delete(key);
  cache.set(key, made);
  let bytes = channelBytes([...cache.values()].map(({ ch }) => ch));
  for (const [old, { ch }] of cache) {
    if (bytes <= MOST_BYTES || old === key) break;
    cache.delete(old);
    bytes -= channelBytes([ch]);
  }
  return made;
}

/** Called after each wait: what was made of another song is of no use any more. */
function needOpen(song: Channels): void {
  if (SG.ch !== song) throw cancelled();
}

async function withVocals(ch: Channels, vocals: Vocals): Promise<Channels> {
  if (vocals === 'normal') return ch;
  const known = cache.get(`${vocals}|0`);
  if (known) return keep(`${vocals}|0`, known).ch;
  const title = vocals === 'remove' ? 'Removing vocals' : 'Isolating vocals';
  const made = await withBusy(
    title,
    async ({ progress }, signal) => {
      if (vocals === 'remove') return (await separateVocals(ch, SG.sr, 'best', progress, false, signal)).inst;
      const how = { quality: 'best', clean: 'strong', gaps: 'keep' } as const;
      return (await isolateVocals(ch, SG.sr, how, progress, signal)).vocals;
    },
    { cancellable: true },
  );
  needOpen(ch);
  return keep(`${vocals}|0`, { ch: made, r: 1 }).ch;
}

/** The open song as it is set. Fails with "cancel" when somebody gave it up or another song was opened meanwhile. */
export async function sgProcessed(): Promise<Processed> {
  const { ch: song, sr, vocals, semis } = SG;
  if (!song) return { ch: [], r: 1 };
  const key = `${vocals}|${semis}`;
  const known = cache.get(key);
  if (known) return keep(key, known);
  const ch = await withVocals(song, vocals);
  if (semis === 0) return { ch, r: 1 };
  const r = 2 ** (semis / 12);
  const made = { ch: await withBusy('Changing key', () => changeSpeed(ch, sr, r), { after: 300 }), r };
  needOpen(song);
  return keep(key, made);
}

/** Tries a setting. When it was given up, the one before stays; when it can't be had, the song is as it was made. */
export async function tryVocals(vocals: Vocals): Promise<void> {
  const { ch: song, vocals: before } = SG;
  SG.vocals = vocals;
  SG.vocalsFailed = null;
  try {
    await sgProcessed();
  } catch (error) {
    if (SG.ch !== song) return;
    SG.vocals = isCancel(error) ? before : 'normal';
    if (!isCancel(error)) SG.vocalsFailed = vocals;
  }
}
