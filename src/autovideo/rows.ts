/** What the page knows of automatic video before anybody has used it. */
import { addClipRows } from './clips/rows';
import { addEditRows } from './edit/rows';
import { addShortsRows } from './shorts/rows';
import { addTemplateRows } from './templates/rows';
import { addTextRows } from './text/rows';

export function addAutoVideoRows(): void {
  addTextRows();
  addShortsRows();
  addTemplateRows();
  addClipRows();
  addEditRows();
}
