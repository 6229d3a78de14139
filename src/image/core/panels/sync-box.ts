import { byId, queryAll, roundTo } from '../../../shell';
import { selectedLayers } from '../document';
import type { DesignLayer } from '../types';

export type BoxKey = 'x' | 'y' | 'w' | 'h' | 'rot';

/** As its field shows it. A horizon is straight or not by less than a degree. */
export const boxValue = (layer: DesignLayer, key: BoxKey) =>
  String(roundTo(layer[key] ?? 0, key === 'rot' ? 0.1 : 1));

/** While a layer is dragged its numbers follow, without the panel being drawn anew. */
export function syncBoxInputs(): void {
  const [layer] = selectedLayers();
  if (!layer) return;
  for (const field of queryAll<HTMLInputElement>('.imxy [data-p]', byId('imRight'))) {
    if (field !== document.activeElement) field.value = boxValue(layer, field.dataset['p'] as BoxKey);
  }
}
