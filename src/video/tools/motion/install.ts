/*
 * Puts the upscale button into the speed section of the photo panel, and publishes the motion
 * functions for page scripts under one name. Those from ./later bring their modules when first
 * called, while blockFlow and aiModel are imported directly.
 */
import { publish } from '../../../shell';
import { inspectorBlocks, type TimelineClip } from '../../core';
import { upscaleButton } from './buttons';
import { blockFlow } from './flow';
import {
  vSlowMo,
  vSlowMoAI,
  vUpscale,
  vUpscaleAI,
  vUpscaleImage,
  vUpscaleImageAI,
  vUpscaleImageQuick,
} from './later';
import { aiModel } from './model-for-scripts';

export function installMotion(): void {
  inspectorBlocks.add({
    id: 'upscale',
    sec: 'speed',
    panels: ['photo'],
    body: ({ item }) => upscaleButton(item as TimelineClip),
  });
  publish('__velmoranMotion', {
    aiModel,
    blockFlow,
    vSlowMo,
    vSlowMoAI,
    vUpscale,
    vUpscaleAI,
    vUpscaleImage,
    vUpscaleImageAI,
    vUpscaleImageQuick,
  });
}
