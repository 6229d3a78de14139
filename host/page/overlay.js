// @ts-check
// The program's menu and message boxes, drawn into the site's own pages where the runtime has none of its own.

/**
 * @typedef {{ id: number, label: string, key?: string } | null} MenuRow
 * @typedef {{ label: string, rows: MenuRow[] }} MenuColumn
 * @typedef {{ title: string, message: string, detail?: string, buttons: string[] }} Question
 */

/**
 * @param {MenuColumn[]} menu
 * @param {(id: number) => void} choose
 * @returns {(question: Question) => Promise<number>} Asks over the page.
 */
export function installOverlay(menu, choose) {
  const STYLE = `
    :host{all:initial;font:13px/1.45 "Instrument Sans",system-ui,sans-serif;color:#e9edf2}
    nav{position:fixed;inset:0 0 auto;z-index:2147483647;display:flex;gap:4px;padding:4px 8px;background:#1e252e;box-shadow:0 8px 28px rgba(0,0,0,.45)}
    details{position:relative} summary{padding:6px 10px;border-radius:6px;list-style:none;cursor:pointer}
    details[open] summary,summary:hover,button:hover{background:#3d4b5b}
    details>div{position:absolute;top:34px;left:0;min-width:250px;padding:5px;border-radius:10px;background:#1e252e;box-shadow:0 8px 28px rgba(0,0,0,.45)}
    button{font:inherit;color:inherit;border:0;border-radius:6px;background:none;cursor:pointer}
    details button{display:flex;justify-content:space-between;gap:20px;width:100%;padding:6px 9px;text-align:left}
    :focus-visible{outline:2px solid #7ab3ec} hr{height:1px;margin:5px 9px;border:0;background:#36414e} kbd{font:11px monospace;color:#9aa4b1}
    dialog{max-width:420px;padding:20px 22px;border:0;border-radius:16px;background:#1e252e;color:inherit;box-shadow:0 28px 80px rgba(0,0,0,.6)}
    dialog::backdrop{background:rgba(6,8,11,.68)} h2{margin:0 0 6px;font-size:17px} p{margin:0 0 8px;white-space:pre-line;color:#9aa4b1}
    form{display:flex;flex-wrap:wrap;justify-content:flex-end;gap:8px;margin-top:14px} form button{height:34px;padding:0 15px;background:#2b3541}
  `;

  /** @param {string} name @param {string} [text] */
  const make = (name, text = '') => Object.assign(document.createElement(name), { textContent: text });

  const layer = () => {
    const host = document.createElement('velmoran-layer');
    const root = host.attachShadow({ mode: 'closed' });
    root.append(make('style', STYLE));
    document.documentElement.append(host);
    return { host, root };
  };

  /** @type {{ host: HTMLElement } | null} */
  let bar = null;
  const hideBar = () => {
    bar?.host.remove();
    bar = null;
  };
  const showBar = () => {
    const shown = layer();
    bar = shown;
    const nav = make('nav');
    for (const { label, rows } of menu) {
      const column = make('details');
      column.setAttribute('name', 'menu');
      const list = make('div');
      for (const row of rows) {
        const entry = row ? make('button', row.label) : make('hr');
        if (row?.key) entry.append(make('kbd', row.key));
        if (row) {
          entry.addEventListener('click', () => {
            hideBar();
            choose(row.id);
          });
        }
        list.append(entry);
      }
      column.append(make('summary', label), list);
      nav.append(column);
    }
    shown.root.append(nav);
    nav.querySelector('summary')?.focus();
  };

  // Alt alone shows the menu, as it does where the system draws it; with another key it is a shortcut.
  let alone = false;
  addEventListener('keydown', (event) => {
    alone = event.key === 'Alt' && !event.repeat;
    if (event.key === 'Escape' && bar) hideBar();
    if (event.ctrlKey && event.shiftKey && event.key.toLowerCase() === 'h') choose(0);
  });
  addEventListener('keyup', (event) => {
    if (event.key !== 'Alt' || !alone) return;
    event.preventDefault();
    if (bar) hideBar();
    else showBar();
  });
  addEventListener('pointerdown', (event) => {
    alone = false;
    if (bar && event.target !== bar.host) hideBar();
  });

  return ({ title, message, detail, buttons }) =>
    new Promise((resolve) => {
      const { host, root } = layer();
      const dialog = document.createElement('dialog');
      dialog.setAttribute('aria-label', title);
      const form = make('form');
      form.setAttribute('method', 'dialog');
      for (const [at, label] of buttons.entries())
        form.append(Object.assign(make('button', label), { value: String(at) }));
      dialog.append(make('h2', message), ...(detail ? [make('p', detail)] : []), form);
      dialog.addEventListener('close', () => {
        host.remove();
        resolve(dialog.returnValue === '' ? buttons.length - 1 : Number(dialog.returnValue));
      });
      root.append(dialog);
      dialog.showModal();
    });
}
