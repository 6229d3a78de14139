/** Adjustment layers: colour and effects for everything that lies below them. */
import { clamp, showToast } from '../../../shell';
import { freeLane } from '../items';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import { vDuration } from '../time';
import { defaultEffects, defaultMask, nextItemId, normItem, VX } from '../vx';

const LENGTH = { least: 2, most: 5 } as const;

export function vAddAdjustment(): void {
  edit(() => {
    const left = vDuration() > 0 ? vDuration() - VX.time : LENGTH.most;
    const layer = normItem<'ovl'>(
      {
        id: nextItemId(),
        adj: true,
        in: 0,
        out: clamp(left, LENGTH.least, LENGTH.most),
        start: VX.time,
        lane: 0,
        efx: defaultEffects(),
        mask: defaultMask(),
      },
      'ovl',
    );
    layer.lane = freeLane('ovl', layer.start, layer.start + layer.out);
    VX.ovl.push(layer);
    vSelect({ kind: 'ovl', id: layer.id });
  });
  showToast('Adjustment layer added. Its colour and effects apply to everything below it.');
}
