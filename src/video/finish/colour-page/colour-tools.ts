/** What is loaded when somebody first compares, measures, matches or corrects colours. */
import { onRoute } from '../../../shell';
import { isPageOpen, previewDocument, previewLayers, renderInspector, resetProject } from '../../core';
import './colour-page.css';
import { drawCompareWipe } from './compare';
import { closeColourPage, drawColourPage } from './page';
import { drawColourScope, vScopes } from './scopes';
import { COLOUR_PAGE, PAGE } from './state';
import { drawWindowOverlay } from './window-handles';

export { toggleCompare } from './compare';
export { pressColourKey } from './keys';
export { clipHist, vColorMatch } from './match-colour';
export { enterColourPage, leaveColourPage } from './page';
export { toggleScopes, vScopes } from './scopes';

/**
 * Hooks the colour tools into the editor's preview, inspector, project reset and routing. Each
 * extension gets the previous behaviour as `next` and decides whether and when it runs.
 */
export function installColourTools(): void {
  previewLayers.add(
    { id: 'compare', order: -200, draw: drawCompareWipe },
    {
      id: 'scopes',
      draw() {
        vScopes();
        drawColourScope();
        if (isPageOpen(PAGE)) drawWindowOverlay();
      },
    },
  );
  previewDocument.extend('bypassed colours', (next) => () => {
    const project = next();
    // A shallow copy, so that the flag doesn't land on the project itself.
    return COLOUR_PAGE.bypass ? { ...project, noGrade: true } : project;
  });
  // The page stands where the inspector does, and changes the same things.
  renderInspector.extend('colour page', (next) => (keepWhileFocused, valuesOnly) => {
    // `next` isn't called while the page is open, so the usual inspector isn't drawn as well.
    if (isPageOpen(PAGE)) drawColourPage();
    else next(keepWhileFocused, valuesOnly);
  });
  resetProject.extend('colour page', (next) => () => {
    next();
    closeColourPage();
  });
  onRoute((view) => {
    // The page belongs to the video view, so a change to another view closes it.
    if (view !== 'video') closeColourPage();
  });
}
