/** Designs from words, and what is done to a whole design: other sizes, the brand, texts by AI. */
import { lacksAi, later, publish } from '../../../shell';
import { imDesignDialog, leftSections, moreRows, rightSections, startSections } from '../../core';
import { imApplyBrand, imMakeSizes, LEFT, MORE, PAGE_HELP, START } from './entries';
import { imAiWrite, WRITE } from './write';

export function installDesignHelp(): void {
  const openDesignDialog = later(() => import('./dialog')).fn('openDesignDialog');
  imDesignDialog.provide((prompt) => void openDesignDialog(prompt));
  leftSections.add(...LEFT);
  rightSections.add(PAGE_HELP, WRITE);
  moreRows.add(...MORE);
  // A field at the top of the first screen that leads nowhere would only be in the way.
  if (!lacksAi('text')) startSections.add(START);
  const options = later(() => import('./options'));
  publish('__velmoranImage', {
    imDesignFromPrompt: later(() => import('./plan')).fn('imDesignFromPrompt'),
    imDesignOptions: options.fn('imDesignOptions'),
    buildDesignOption: options.fn('buildDesignOption'),
    imRelayout: later(() => import('./relayout/relayout')).fn('imRelayout'),
    ...{ imDesignDialog, imAiWrite, imMakeSizes, imApplyBrand },
  });
}
