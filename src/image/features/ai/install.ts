/** Pictures by the site's AI: new ones, and parts of the page that are painted anew. */
import { imAiImage, publish } from '../../../shell';
import { leftSections, rightSections, selectionParts } from '../../core';
import { CREATE_WITH_AI } from './make-pictures';
import { EXPAND_WITH_AI, GENERATIVE_FILL, imGenExpand, imGenFill } from './panels';

export function installAiPictures(): void {
  leftSections.add(CREATE_WITH_AI);
  selectionParts.add(GENERATIVE_FILL);
  rightSections.add(EXPAND_WITH_AI);
  publish('__velmoranImage', { imAiImage, imGenFill, imGenExpand });
}
