/** Layers without a picture of their own, over everything that lies below them. */
import { clamp, showToast } from '../../../shell';
import { freeLane } from '../items';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import { vDuration } from '../time';
import type { OverlayClip } from '../types';
import { defaultEffects, defaultMask, nextItemId, normItem, VX } from '../vx';

const LEAST = 2;

/** Adds such a layer at the playhead, up to the end of the video but not longer than `most` seconds, and selects it. */
export function addLayerOverAll(most: number, more: Partial<OverlayClip> = {}): void {
  edit(() => {
    const end = vDuration();
    const left = end > 0 ? end - VX.time : most;
    const layer = normItem<'ovl'>(
      {
        id: nextItemId(),
        adj: true,
        in: 0,
        out: clamp(left, LEAST, most),
        start: VX.time,
        lane: 0,
        efx: defaultEffects(),
        mask: defaultMask(),
        ...more,
      },
      'ovl',
    );
    layer.lane = freeLane('ovl', layer.start, layer.start + layer.out);
    VX.ovl.push(layer);
    vSelect({ kind: 'ovl', id: layer.id });
  });
}

export function vAddAdjustment(): void {
  addLayerOverAll(5);
  showToast('Adjustment layer added. Its colour and effects apply to everything below it.');
}
