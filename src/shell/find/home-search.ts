/** The search box of the start page, with its results in a list under it. */
import { listen, query } from '../../base';
import { exampleWords, offeredTools } from './offered';
import { forgetSearchIndex } from './page-index';
import { bindSearchInput } from './results';

const NARROW = 520;

export function installHomeSearch(): void {
  const box = query('#uxHome');
  const input = query<HTMLInputElement>('#uxHomeQ');
  if (!box || !input) return;
  const count = offeredTools().length;
  const examples = exampleWords().map(({ phrase }) => phrase);
  input.placeholder = `Search ${count} free tools${innerWidth >= NARROW && examples.length > 0 ? `: ${examples.join(', ')}…` : ''}`;

  const list = document.createElement('div');
  list.id = 'uxHomeHits';
  list.className = 'hits';
  list.hidden = true;
  list.setAttribute('role', 'listbox');
  list.setAttribute('aria-label', 'Results');
  box.append(list);

  const show = (on: boolean) => {
    list.hidden = !on;
    input.setAttribute('aria-expanded', String(on));
  };
  const leave = () => {
    show(false);
    input.blur();
  };
  const draw = bindSearchInput(input, list, (item) => {
    input.value = '';
    leave();
    item.run();
  });
  show(false);
  listen(input, 'input', () => {
    show(input.value.trim() !== '');
    // A phone's keyboard takes the lower half.
    list.scrollIntoView({ block: 'nearest' });
  });
  listen(input, 'focus', () => {
    forgetSearchIndex();
    if (input.value.trim() === '') return;
    draw();
    show(true);
  });
  listen(input, 'keydown', (event) => {
    if (event.key === 'Escape') leave();
  });
  // A press on a row must not take the focus, or the list would be gone before the click.
  listen(list, 'mousedown', (event) => event.preventDefault());
  listen(box, 'focusout', () => show(false));
  listen(document, 'pointerdown', (event) => {
    if (!(event.target instanceof Node && box.contains(event.target))) show(false);
  });
}
