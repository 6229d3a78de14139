/*
 * Connects the AI tools with the rest of the editor when called: it supplies the background
 * remover behind a shared operation, adds rows to the tables of tools and panels, and publishes
 * the functions under one global name.
 */
import { publish } from '../../../shell';
import { imRemoveBg } from '../operations';
import { photoAiTools, rightSections } from '../tables/panels';
import { designTools } from '../tables/tools';
import { imAutoEnhance } from './enhance';
import { imInpaintAI } from './erase';
import { AI_TOOLS, magicEraser, PHOTO_AI_TOOLS } from './panel';
import { imSelectSubject, imSubjectMask, removeBackground } from './subject';
import { imUpscale } from './upscale';

export function installAiTools(): void {
  imRemoveBg.provide(removeBackground);
  designTools.add(magicEraser);
  rightSections.add(AI_TOOLS);
  photoAiTools.add(...PHOTO_AI_TOOLS);
  publish('__velmoranImage', {
    imSubjectMask,
    imRemoveBg,
    imSelectSubject,
    imInpaintAI,
    imUpscale,
    imAutoEnhance,
  });
}
