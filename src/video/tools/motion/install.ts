import { byId, publish } from '../../../shell';
import { addStartTool, inspectorBlocks, type TimelineClip } from '../../core';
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
import { slowMotionMenu, upscaleMenu } from './menus';

export function installMotion(): void {
  inspectorBlocks.add({
    id: 'upscale',
    sec: 'speed',
    panels: ['photo'],
    body: ({ item }) => upscaleButton(item as TimelineClip),
  });
  addStartTool(
    { id: 'slowmo', title: 'Smooth slow motion', run: (clip) => slowMotionMenu(clip, byId('vPrev')) },
    { id: 'upscale', title: 'Upscale a video', run: (clip) => upscaleMenu(clip, byId('vPrev')) },
  );
  publish('__velmoranMotion', {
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
