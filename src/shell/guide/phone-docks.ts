/**
 * The bar of main actions at the foot of a narrow window, for views that bring none of their own. Each of its
 * buttons stands for one of the view's and does what that does.
 */
import { html, render } from 'lit-html';
import { listen, query } from '../../base';
import { VIEW_SECTIONS, type ViewKey } from '../current-view';
import { icon } from '../icons';
import { partsAt } from '../view-parts';
import { views } from '../views';
import type { DockButton } from './view-help';

function press({ target }: DockButton): void {
  const element = document.getElementById(target);
  if (element instanceof HTMLSelectElement) {
    element.focus();
    try {
      element.showPicker();
    } catch {
      element.click();
    }
  } else {
    element?.click();
  }
}

function drawDock(dock: HTMLElement, view: ViewKey, buttons: readonly DockButton[]): void {
  render(
    html`${buttons.map((one) => {
      const target = document.getElementById(one.target);
      const playing = target?.getAttribute('aria-pressed') === 'true';
      const drawing = one.icon
        ? icon(one.icon)
        : (query('svg', target ?? dock)?.cloneNode(true) ?? icon('play'));
      return html`<button ?hidden=${!target || target.hidden} ?disabled=${target?.matches(':disabled') ?? true}
        @click=${() => press(one)}>${drawing}${one.label === 'Play' && playing ? 'Stop' : one.label}</button>`;
    })}${partsAt(view, 'dock')}`,
    dock,
  );
}

export function addPhoneDocks(): void {
  for (const { id, dock: buttons = [] } of views.rows()) {
    const section = document.getElementById(VIEW_SECTIONS[id]);
    if (!section || query('.dock', section) || !buttons.some(({ target }) => document.getElementById(target)))
      continue;
    const dock = document.createElement('nav');
    dock.className = 'dock uxdock';
    dock.setAttribute('aria-label', 'Main actions');
    section.append(dock);
    const draw = () => drawDock(dock, id, buttons);
    // What a button can do shows in these of its attributes; its drawing changes along with them.
    const watcher = new MutationObserver((changes) => {
      if (changes.some(({ target }) => !dock.contains(target))) draw();
    });
    watcher.observe(section, {
      subtree: true,
      attributes: true,
      attributeFilter: ['disabled', 'hidden', 'aria-pressed', 'title', 'aria-label'],
    });
    listen(dock, 'click', draw);
    draw();
  }
}
