/** What can be typed: the clip's name, and the selection's times. */
import { byId, cleanFileName, listen, parseTime, showToast } from '../../shell';
import { setSel } from './clip';
import { scheduleSave, updateUI } from './operations';
import { A } from './state';

function rename(field: HTMLInputElement): void {
  // When nothing is left after cleaning, the old name stays, and the next line puts it back in the
  // field.
  A.name = cleanFileName(field.value) || A.name;
  field.value = A.name;
  scheduleSave();
}

function setTime(field: HTMLInputElement): void {
  if (!A.ch) return;
  const seconds = parseTime(field.value);
  if (Number.isNaN(seconds)) {
    showToast('Type a time like 1:05.250 or 65.25');
  } else {
    const samples = seconds * A.sr;
    // Without a selection both edges are the cursor, so a typed length selects from there: with
    // the cursor at 44100 and 44100 samples per second, "2" selects from 44100 to 132300.
    const { a, b } = A.sel ?? { a: A.cursor, b: A.cursor };
    // Who types a start behind the end types another end next.
    if (field.id === 'fStart') setSel(samples, Math.max(samples, b));
    else setSel(a, field.id === 'fEnd' ? samples : a + samples);
  }
  // Runs after unreadable input too, not only after a change.
  updateUI();
}

/** The empty editor shows that files may be dropped on it; the window takes them. */
function lightUpDropPlace(): void {
  const empty = byId('empty');
  listen(empty, 'dragenter', () => empty.classList.add('over'));
  // `dragleave` also fires when the pointer moves onto a child, so the light goes out only when
  // the element entered lies outside.
  listen(empty, 'dragleave', ({ relatedTarget }) => {
    if (!(relatedTarget instanceof Node && empty.contains(relatedTarget))) empty.classList.remove('over');
  });
  listen(empty, 'drop', () => empty.classList.remove('over'));
}

export function installFields(): void {
  lightUpDropPlace();
  const name = byId<HTMLInputElement>('fileName');
  listen(name, 'change', () => rename(name));
  // Gives the stylesheet the length of the text, with room for one more character.
  listen(name, 'input', () => name.style.setProperty('--chars', String(name.value.length + 1)));
  listen(name, 'keydown', ({ key }) => {
    // Comes before the blur, so that a `change` event that may follow finds the old name.
    if (key === 'Escape') name.value = A.name;
    if (key === 'Escape' || key === 'Enter') name.blur();
  });
  listen(name, 'blur', () => updateUI());
  for (const id of ['fStart', 'fEnd', 'fLen']) {
    const field = byId<HTMLInputElement>(id);
    listen(field, 'change', () => setTime(field));
    listen(field, 'keydown', ({ key }) => {
      if (key === 'Enter') field.blur();
    });
  }
}
