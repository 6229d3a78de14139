/** The tool search and the links to tools, once every room has added what it offers. */
import { publish } from '../hooks';
import { addViewTools, toolRunners } from '../tool-runners';
import { installHomeSearch } from './home-search';
import { uxSearch } from './results';
import { uxRunTool } from './run-tool';
import { installSearchWindow, uxOpenSearch } from './search-window';
import { isIndexed, UX_TOOLS } from './tool-index';

export function installFind(): void {
  addViewTools();
  for (const { id, unlisted } of toolRunners.rows()) {
    if (!unlisted && !isIndexed(id)) {
      throw new Error(`The tool "${id}" has no line in find/tool-index.ts, so nobody would find it.`);
    }
  }
  installSearchWindow();
  installHomeSearch();
  publish('__ux', { uxSearch, uxOpenSearch, uxRunTool, UX_TOOLS });
}
