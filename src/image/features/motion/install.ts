/** Designs that move: layers come in and keep moving, pages follow each other. */
import { html } from 'lit-html';
import { icon, publish } from '../../../shell';
import { exportFormats, IM, imPresent, isStripHidden, moreRows, rightSections, stripButtons } from '../../core';
import { ANIMATE, imAnimateAll } from './animate';
import { ANIMATION_SIGN, motionSigns } from './film';
import { FILM_FORMATS, imExportMotion } from './formats';
import { imRenderAt } from './page-at';
import { imPlayer } from './player';
import { imPageDur } from './timing';

/**
 * The page is looked up at the press, so playing starts where the user is. Without a design it is
 * undefined, and `imPlayer` returns at once.
 */
const play = () => imPlayer(IM.doc?.cur);

export function installMotion(): void {
  // `hasMotion` asks only the signs in this table; without this row, entrances and loops would not
  // count as motion.
  motionSigns.add(ANIMATION_SIGN);
  // Presenting asks for the full screen and waits for the audience, whereas `play` turns the pages
  // by itself.
  imPresent.provide((from = 0) => imPlayer(from, { present: true }));
  rightSections.add(...ANIMATE);
  exportFormats.add(...FILM_FORMATS);
  stripButtons.add({
    id: 'play',
    body: () =>
      html`<button class="btn ghost" id="imPlay" title="Play the animations" @click=${play}>${icon('play')}Play</button>`,
  });
  moreRows.add({ id: 'play', order: 410, icon: 'play', label: 'Play', shown: isStripHidden, run: play });
  publish('__velmoranImage', { imRenderAt, imExportMotion, imPlayer, imAnimateAll, imPageDur });
}
