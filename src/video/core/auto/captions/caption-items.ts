/** Spoken lines as captions of the video. */
import type { CaptionLine, CaptionStyleMode } from '../../../../audio/dsp';
import { aspectParts } from '../../frame-size';
import type { Aspect, TextItem } from '../../types';
import { defaultTextXf, nextItemId, normItem } from '../../vx';

export function isPortrait(aspect: Aspect): boolean {
  const [width, height] = aspectParts(aspect);
  return height > width;
}

/** Captions for a frame of this shape, not yet in the project and all on lane 0. */
export function captionItems(
  lines: readonly CaptionLine[],
  mode: CaptionStyleMode,
  aspect: Aspect,
): TextItem[] {
  const byWord = mode === 'words';
  // In an upright frame the words stand where nothing of a phone's player covers them.
  const middle = byWord && isPortrait(aspect);
  return lines.map(({ text, start, dur, words }) =>
    normItem(
      {
        id: nextItemId(),
        text,
        start,
        dur,
        lane: 0,
        cap: true,
        color: '#ffffff',
        font: 'bold',
        size: byWord ? 'm' : 's',
        style: 'outline',
        pos: middle ? 'middle' : 'bottom',
        anim: byWord ? 'pop' : 'none',
        ...(byWord && { hl: '#ffd23f', words, xf: { ...defaultTextXf(), y: middle ? 0.2 : 0 } }),
      },
      'text',
    ),
  );
}
