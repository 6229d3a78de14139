import { publish } from '../../../shell';
import { imDraw, imPresent, imRedo, imUndo, renderPagesStrip, showDesignEditor } from '../operations';
import { imSyncPage } from '../page-list';
import { IM } from '../state';
import { moreRows } from '../tables/panels';
import { imAddPage, imGoPage } from './pages';
import { drawPagesStrip, isStripHidden, schedulePagesStrip } from './strip';

export function installPages(): void {
  renderPagesStrip.provide(drawPagesStrip);
  const thenStrip = (next: () => void) => () => {
    next();
    renderPagesStrip();
  };
  imUndo.extend('page strip', thenStrip);
  imRedo.extend('page strip', thenStrip);
  showDesignEditor.extend('page strip', (next) => (on) => {
    next(on);
    if (on) renderPagesStrip();
  });
  imDraw.extend('page strip', (next) => () => {
    next();
    schedulePagesStrip();
  });
  moreRows.add(
    {
      id: 'add page',
      order: 300,
      icon: 'plus',
      label: 'Add a page',
      shown: isStripHidden,
      run: () => imAddPage(),
    },
    {
      id: 'present',
      order: 400,
      icon: 'play',
      label: 'Present',
      shown: isStripHidden,
      run: () => imPresent(IM.doc?.cur),
    },
  );
  publish('__velmoranImage', { imAddPage, imGoPage, imPresent, imSyncPage });
}
