/** The end of a quick tool: what came out, and what one may do next. */
import './frame.css';
import { html, nothing, type TemplateResult } from 'lit-html';
import { type DialogButton, icon, openDialog, saveBlob } from '../../shell';

interface NextStep {
  label?: string;
  fn(): void;
}

export interface DoneSpec {
  title?: string;
  /** The result in one line: "94 MB → 19 MB". */
  big?: string;
  lines?: readonly (string | TemplateResult)[];
  /** The saved file, which can be had again. */
  blob?: Blob;
  name?: string;
  /** Starts the same tool again. */
  again?: NextStep;
  /** A side road. */
  more?: NextStep & { label: string };
}

export function qtDone({ title = 'Done', big, lines = [], blob, name, again, more }: DoneSpec): void {
  const next = ({ fn }: NextStep): DialogButton['onClick'] => {
    return (close) => {
      close();
      fn();
    };
  };
  const buttons: DialogButton[] = [{ label: 'Close', cls: 'primary', onClick: (close) => close() }];
  if (blob && name) buttons.unshift({ label: 'Download again', onClick: () => void saveBlob(name, blob) });
  if (again) buttons.unshift({ label: again.label ?? 'Do another', onClick: next(again) });
  if (more) buttons.unshift({ label: more.label, cls: 'left', onClick: next(more) });
  openDialog({
    title,
    width: 440,
    body: html`<div class="qtdone"><span class="ok">${icon('check')}</span>
      ${big ? html`<p class="big">${big}</p>` : nothing}
      ${lines.map((line) => html`<p>${line}</p>`)}</div>`,
    buttons,
  });
}
