/** Designs that move: layers come in and keep moving, pages follow each other. */
import { publish } from '../../../shell';
import { ANIMATION_SIGN, motionSigns } from './film';
import { imRenderAt } from './page-at';
import { imPageDur } from './timing';

export function installMotion(): void {
  motionSigns.add(ANIMATION_SIGN);
  publish('__velmoranImage', { imRenderAt, imPageDur });
}
