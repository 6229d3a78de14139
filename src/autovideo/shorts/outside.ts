/** What the maker asks others for. Page scripts may put stand-ins in their place. */
import { stockSearch } from '../../library';
import { aiText } from '../../shell';
import { engineOf, speakSentence } from '../../video/core';
import { fetchStock } from '../stock-file';

export const outside = {
  search: stockSearch,
  fetch: fetchStock,
  ai: aiText,
  loadVoice: async (voice: string): Promise<void> => {
    await engineOf(voice).load?.();
  },
  speak: speakSentence,
};
