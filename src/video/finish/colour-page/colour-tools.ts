/** What is loaded when somebody first compares, measures or matches colours. */
import { previewLayers } from '../../core';
import { drawCompareWipe } from './compare';
import { drawColourScope, vScopes } from './scopes';
import './colour-page.css';

export { toggleCompare } from './compare';
export { clipHist, vColorMatch } from './match-colour';
export { toggleScopes, vScopes } from './scopes';

export function installColourTools(): void {
  previewLayers.add(
    { id: 'compare', order: -200, draw: drawCompareWipe },
    {
      id: 'scopes',
      draw() {
        vScopes();
        drawColourScope();
      },
    },
  );
}
