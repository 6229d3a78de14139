/** The account's dialogs, one at a time. They may come while an editor is busy with what needs the account. */
import icons from 'virtual:icons?x';
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { type Close, lineIcon, query } from '../../base';
import { layOver } from '../place';

export type DialogKind = 'signin' | 'username' | 'notice';

export interface DialogView {
  title: string;
  body: TemplateResult;
  /** Its one button. */
  foot?: TemplateResult;
}

interface OpenDialog {
  kind: DialogKind;
  overlay: HTMLElement;
  uncover: Close;
}

let open: OpenDialog | null = null;
let waiters: ((result: boolean) => void)[] = [];
let opened = 0;

export const openKind = () => open?.kind ?? null;

/** How the open dialog, or what takes its place, ends. */
export const dialogResult = () =>
  new Promise<boolean>((resolve) => {
    waiters.push(resolve);
  });

function begin(kind: DialogKind): OpenDialog {
  const overlay = document.createElement('div');
  overlay.className = 'overlay wza';
  return { kind, overlay, uncover: layOver('account', overlay, () => closeDlg(false)) };
}

/**
 * Opens a dialog, or puts it in the place of the open one: who waits for that one waits on. What this returns draws it
 * again, and answers false once it has gone.
 */
export function showDialog(kind: DialogKind, view: () => DialogView): () => boolean {
  const own = ++opened;
  open ??= begin(kind);
  open.kind = kind;
  const { overlay } = open;
  const draw = () => {
    if (own !== opened || open?.overlay !== overlay) return false;
    const { title, body, foot } = view();
    render(
      html`<div class="modal" role="dialog" aria-modal="true" aria-labelledby="wzaT" tabindex="-1">
        <h2 id="wzaT">${title}</h2>
        <button type="button" class="btn ghost icon x" aria-label="Close" title="Close" @click=${() => closeDlg(false)}>${lineIcon(icons['x']!)}</button>
        <div class="mbody">${body}</div>
        ${foot ? html`<div class="mfoot">${foot}</div>` : nothing}
      </div>`,
      overlay,
    );
    return true;
  };
  draw();
  const first = query('input, .primary', overlay) ?? query('.modal', overlay);
  first?.focus({ preventScroll: true });
  if (first instanceof HTMLInputElement) first.select();
  return draw;
}

export function closeDlg(result: boolean): void {
  if (!open) return;
  const { uncover } = open;
  open = null;
  uncover();
  const told = waiters;
  waiters = [];
  for (const tell of told) tell(result);
}

export function showNotice(title: string, body: TemplateResult): void {
  showDialog('notice', () => ({
    title,
    body,
    foot: html`<button type="button" class="btn primary" @click=${() => closeDlg(true)}>OK</button>`,
  }));
}
