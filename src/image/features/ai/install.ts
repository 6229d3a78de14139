/** Pictures by the site's AI: new ones, and parts of the page that are painted anew. */
import { imAiImage, publish } from '../../../shell';
import { leftSections, photoAiTools, rightSections, selectionParts } from '../../core';
import { CREATE_WITH_AI } from './make-pictures';
import { imColorize, imGenExpand, imGenFill, imNewBackground, imReplaceSky } from './on-demand';
import { EXPAND_WITH_AI, GENERATIVE_FILL } from './panels';
import { CLOUD_TOOLS } from './photo-tools';

export function installAiPictures(): void {
  leftSections.add(CREATE_WITH_AI);
  selectionParts.add(GENERATIVE_FILL);
  rightSections.add(EXPAND_WITH_AI);
  photoAiTools.add(...CLOUD_TOOLS);
  publish('__velmoranImage', {
    imAiImage,
    imGenFill,
    imGenExpand,
    imReplaceSky,
    imNewBackground,
    imColorize,
  });
}
