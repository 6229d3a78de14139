/** What can be chosen for an automatic edit, of one video or of many. */
import { html, type TemplateResult } from 'lit-html';
import { whereSpeechGoes } from '../../../audio/dsp';
import { type Choice, selectRow, tickRow } from '../../../shell';
import { musicStyles } from '../../library-sound';
import { listeningModel } from '../../listening';
import { brandGet, brandIsEmpty } from '../brand/kit';
import type { AutoEditOptions } from './options';

/**
 * Pairs of value and label. The values must be those of the picklist in the options: the casts
 * below check nothing, and a stored value outside the list is read back as the fallback.
 */
const SHAPES: readonly Choice[] = [
  ['9:16', 'Tall 9:16 (TikTok, Reels, Shorts)'],
  ['1:1', 'Square'],
  ['16:9', 'Wide'],
  ['keep', 'Keep as it is'],
];
const CAPTIONS: readonly Choice[] = [
  ['words', 'Word by word'],
  ['lines', 'Full lines'],
  ['', 'None'],
];

/** Changes the options as they are chosen; `more` are fields of the caller's own. */
export function autoEditForm(
  options: AutoEditOptions,
  changed: () => void,
  more: TemplateResult | '' = '',
): TemplateResult {
  // Changes the caller's object in place and then lets the caller redraw. The caller has to pass
  // the same object on to the edit, since no new one is handed back.
  const set = (changes: Partial<AutoEditOptions>) => {
    Object.assign(options, changes);
    changed();
  };
  // Without a brand kit the tick is shown as off and can't be changed, but `options.brand` keeps
  // its value, so the earlier choice shows again once there is a kit.
  const hasBrand = !brandIsEmpty(brandGet());
  // Captions and B-roll are what the edit reads speech for, so the note on where speech goes is
  // shown as soon as one of them is chosen.
  const listens = options.caps !== '' || options.broll;
  return html`<div class="cols">
      ${selectRow('aeShape', 'Shape', SHAPES, options.shape, (shape) =>
        set({ shape: shape as AutoEditOptions['shape'] }),
      )}
      ${selectRow('aeCaps', 'Captions', CAPTIONS, options.caps, (caps) =>
        set({ caps: caps as AutoEditOptions['caps'] }),
      )}
      ${selectRow('aeMusic', 'Music', [['none', 'None'], ...musicStyles()], options.music, (music) => set({ music }))}
      ${more}
    </div>
    <div>
      ${tickRow('aePauses', 'Cut out pauses and silences', options.pauses, (pauses) => set({ pauses }))}
      ${tickRow('aeBroll', "Add B-roll that matches what's said", options.broll, (broll) => set({ broll }))}
      ${tickRow(
        'aeBrand',
        `Add my brand kit${hasBrand ? '' : ' (set it up in Library first)'}`,
        hasBrand && options.brand,
        (brand) => set({ brand }),
        !hasBrand,
      )}
      ${tickRow('aeLufs', 'Set the right loudness for social apps', options.lufs, (lufs) => set({ lufs }))}
    </div>
    <p class="note" ?hidden=${!listens}>${whereSpeechGoes(listeningModel())}</p>`;
}
