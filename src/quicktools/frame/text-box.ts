/** A large text that a tool has found, to be taken along. */
import './frame.css';
import { type DialogButton, showToast } from '../../shell';

const COPIED_MS = 1400;

/** The dialog's "Copy text", which says "Copied" for a moment. It copies what the box holds, edits included. */
export function copyButton(
  box: () => HTMLTextAreaElement,
  draw: () => void,
): (disabled: boolean) => DialogButton {
  let isCopied = false;
  const copy = async () => {
    const field = box();
    try {
      await navigator.clipboard.writeText(field.value);
    } catch {
      field.focus();
      field.select();
      showToast('Press Ctrl+C to copy.');
      return;
    }
    isCopied = true;
    draw();
    setTimeout(() => {
      isCopied = false;
      draw();
    }, COPIED_MS);
  };
  return (disabled) => ({
    label: isCopied ? 'Copied' : 'Copy text',
    cls: 'primary',
    disabled,
    onClick: () => void copy(),
  });
}
