/** The settings for all clips, and what follows when one changes. */
import { clearPictures } from './card-pictures';
import { seekPreview } from './preview';
import { ckSaveSoon } from './saved';
import { ckRender } from './select';
import { findAgain, findFaces } from './source';
import { CK } from './state';
import type { ClipOptions } from './types';

/**
 * The title has its own switch, `switchTitles`, because choices here are strings and that one is a
 * boolean.
 */
type Chosen = Exclude<keyof ClipOptions, 'title' | 'speech'>;

interface Option {
  readonly key: Chosen;
  readonly label: string;
  /** A line stands before it. */
  readonly line?: true;
  /**
   * The value goes into `CK.opts` as it stands, so even a number of clips is kept as a string such
   * as '3'.
   */
  readonly choices: readonly (readonly [value: string, label: string])[];
}

export const OPTIONS: readonly Option[] = [
  {
    key: 'len',
    label: 'Length',
    choices: [
      ['auto', 'Auto'],
      ['short', 'Under 30 s'],
      ['mid', '30 to 60 s'],
      ['long', '60 to 90 s'],
    ],
  },
  {
    key: 'n',
    label: 'Clips',
    choices: [
      ['auto', 'Auto'],
      ['3', '3'],
      ['5', '5'],
      ['8', '8'],
      ['10', '10'],
    ],
  },
  {
    key: 'fmt',
    label: 'Format',
    line: true,
    choices: [
      ['9:16', '9:16 vertical'],
      ['1:1', '1:1 square'],
      ['4:5', '4:5 portrait'],
      ['16:9', '16:9 landscape'],
      ['keep', 'Same as video'],
    ],
  },
  {
    key: 'reframe',
    label: 'Framing',
    choices: [
      ['auto', 'Follow speaker'],
      ['center', 'Centre'],
    ],
  },
  {
    key: 'caps',
    label: 'Captions',
    line: true,
    choices: [
      ['words', 'Word by word'],
      ['lines', 'Full lines'],
      ['none', 'None'],
    ],
  },
  {
    key: 'cst',
    label: 'Caption style',
    choices: [
      ['outline', 'Bold outline'],
      ['box', 'Box'],
      ['neon', 'Neon'],
    ],
  },
  {
    key: 'hl',
    label: 'Highlight',
    choices: [
      ['#ffd23f', 'Yellow'],
      ['#3ddc84', 'Green'],
      ['#22d3ee', 'Blue'],
      ['#ff4fa3', 'Pink'],
      ['#ff8a1f', 'Orange'],
      ['#ffffff', 'White'],
    ],
  },
];

/**
 * For settings that change how clips look but not where they begin and end. The card pictures were
 * made with the old look, so they go before anything is rendered again.
 */
function lookChanged(): void {
  clearPictures();
  ckRender();
  ckSaveSoon();
}

export async function chooseOption(key: Chosen, value: string): Promise<void> {
  // Kept as a function, so that `findAgain` gets the change still to be made instead of finding it
  // already done.
  const choose = () => void Object.assign(CK.opts, { [key]: value });
  // Length and number decide which clips there are, so these two need a new search, not just a
  // redraw.
  if (key === 'len' || key === 'n') {
    findAgain(choose);
    return;
  }
  choose();
  // Waited for, so that the rendering after it can already use the faces.
  if (key === 'reframe' && value === 'auto') await findFaces();
  lookChanged();
}

/** By then a title has come in. */
const TITLE_SHOWS = 1;

export function switchTitles(on: boolean): void {
  CK.opts.title = on;
  lookChanged();
  // At the very start of a clip the title wouldn't be seen yet. Switching it off leaves the
  // preview where it is.
  if (on) seekPreview(TITLE_SHOWS);
}
