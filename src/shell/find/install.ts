/** The tool search and the links to tools, once every room has added what it offers. */
import { publish } from '../hooks';
import { addViewTools } from '../tools';
import { installHomeSearch } from './home-search';
import { uxSearch } from './results';
import { uxRunTool } from './run-tool';
import { installSearchWindow, uxOpenSearch } from './search-window';
import { UX_TOOLS } from './tool-index';

export function installFind(): void {
  addViewTools();
  installSearchWindow();
  installHomeSearch();
  publish('__ux', { uxSearch, uxOpenSearch, uxRunTool, UX_TOOLS });
}
