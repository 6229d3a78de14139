import { byId, queryAll } from '../../../shell';
import { selectedLayers } from '../document';

/** While a layer is dragged its numbers follow, without the panel being drawn anew. */
export function syncBoxInputs(): void {
  const [layer] = selectedLayers();
  if (!layer) return;
  for (const field of queryAll<HTMLInputElement>('.imxy [data-p]', byId('imRight'))) {
    const value = layer[field.dataset['p'] as 'x' | 'y' | 'w' | 'h' | 'rot'] ?? 0;
    if (field !== document.activeElement) field.value = String(Math.round(value));
  }
}
