/** More settings for the brush and the eraser. */
import { type BrushField, checkRow, chipRow, IM, refreshPanels } from '../../core';
import { BRUSH_PRESETS } from './presets';

const CHOICES = Object.entries(BRUSH_PRESETS).map(([key, { label }]) => [key, label] as const);

function choose(preset: string): void {
  // The panels are drawn again so that the chip of the new brush is the marked one.
  IM.brush.preset = preset;
  refreshPanels();
}

export const PRESET_FIELDS: readonly BrushField[] = [
  { id: 'preset', order: 100, body: () => chipRow(CHOICES, IM.brush.preset ?? 'round', choose) },
  {
    id: 'pressure',
    order: 500,
    // Compared with `false`, so a setting that was never made counts as on, just as `pressureOf`
    // takes it.
    body: () =>
      checkRow('Use pen pressure (drawing tablets and Apple Pencil)', IM.brush.pressure !== false, (isOn) => {
        IM.brush.pressure = isOn;
      }),
  },
];
