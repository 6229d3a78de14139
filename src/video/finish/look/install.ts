import { publish } from '../../../shell';
import { inspectorBlocks, inspectorSections, textMenu } from '../../core';
import { vAddAdjustment } from './adjustment';
import { curvesSection } from './curves';
import { effectsSection } from './effects';
import { maskSection } from './mask';
import { speedSection } from './speed';
import { wheelsSection } from './wheels';

const PICTURES = ['video', 'photo', 'adjust'];

export function installLook(): void {
  inspectorSections.add(
    { id: 'curves', order: 300, panels: PICTURES, title: 'Curves', body: curvesSection },
    { id: 'wheels', order: 400, panels: PICTURES, title: 'Colour wheels', body: wheelsSection },
    { id: 'efx', order: 500, panels: ['video', 'photo'], title: 'Effects', body: effectsSection },
    {
      id: 'efx-adjust',
      sec: 'efx',
      order: 500,
      panels: ['adjust'],
      title: 'Effects',
      open: 'always',
      body: effectsSection,
    },
    { id: 'mask', order: 600, panels: PICTURES, title: 'Mask', body: maskSection },
  );
  inspectorBlocks.add({ id: 'ramp', sec: 'speed', panels: ['video'], body: speedSection });
  textMenu.add({ id: 'adjustment', icon: 'fx_eq', label: 'Adjustment layer', run: vAddAdjustment });
  publish('__velmoran', { vAddAdjustment });
}
