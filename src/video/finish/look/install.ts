/*
 * Enters the tools for a clip's look into the lists that the editor's core keeps: sections and
 * blocks of the inspector, a key of the snapshots and an entry of the text menu. Nothing is
 * entered on import, only when installLook is called. The bodies are handed over as functions, not
 * called here, and the panels named with each entry say for which kinds of item it is meant.
 */
import * as v from 'valibot';
import { publish } from '../../../shell';
import { inspectorBlocks, inspectorSections, SNAPSHOT_KEYS, textMenu, vAddAdjustment } from '../../core';
import { colourScienceField } from './colour-science';
import { curvesSection } from './curves';
import { effectsSection } from './effects';
import { footageField } from './log-footage';
import { maskSection } from './mask';
import { oneColourFields } from './one-colour';
import { speedSection } from './speed';
import { wheelsSection } from './wheels';

/**
 * Camera footage, one-colour and the ordinary effects section are for these two; curves, wheels
 * and mask also take adjustment layers.
 */
const CLIPS = ['video', 'photo'];
const PICTURES = [...CLIPS, 'adjust'];

export function installLook(): void {
  inspectorSections.add(
    { id: 'curves', order: 300, panels: PICTURES, title: 'Curves', body: curvesSection },
    { id: 'wheels', order: 400, panels: PICTURES, title: 'Colour wheels', body: wheelsSection },
    { id: 'efx', order: 500, panels: CLIPS, title: 'Effects', body: effectsSection },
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
  inspectorBlocks.add(
    { id: 'footage', sec: 'color', order: -200, panels: CLIPS, body: footageField },
    { id: 'one-colour', sec: 'color', order: -100, panels: CLIPS, body: oneColourFields },
    { id: 'ramp', sec: 'speed', panels: ['video'], body: speedSection },
    { id: 'science', sec: null, order: -100, panels: ['project'], body: colourScienceField },
  );
  // The setting that colourScienceField switches. It starts as false, which is standard Rec.709,
  // and has to be a boolean.
  SNAPSHOT_KEYS.add({ id: 'aces', initial: () => false, schema: v.boolean() });
  textMenu.add({
    id: 'adjustment',
    order: 500,
    group: 'layer',
    icon: 'fx_eq',
    label: 'Adjustment layer',
    run: vAddAdjustment,
  });
  publish('__velmoran', { vAddAdjustment });
}
