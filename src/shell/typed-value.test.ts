// @vitest-environment happy-dom
import { html, render } from 'lit-html';
import { expect, it } from 'vitest';
import { typedValue } from './typed-value';

it('a view that is drawn anew leaves a half-typed number alone, and corrects a finished one', () => {
  let tempo = 100;
  const draw = () =>
    render(
      html`<input .value=${typedValue(String(tempo))} @change=${({ target }: Event) => {
        tempo = Math.min(220, Number((target as HTMLInputElement).value));
        draw();
      }}>`,
      document.body,
    );
  draw();
  const field = document.querySelector('input')!;
  // Draws anew right after the input event, so the returned text is what survived the redraw.
  // `tempo` is still 100 here, as nothing but a change event sets it.
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    draw();
    return field.value;
  };
  expect([type('14'), type('140')]).toEqual(['14', '140']);
  type('999');
  field.dispatchEvent(new Event('change'));
  expect(field.value).toBe('220');
  // `tempo` is already 220, so the redraw passes the same string as the last one. It replaces 999
  // only because the directive compares with the field itself, not with what was drawn before.
  type('999');
  field.dispatchEvent(new Event('change'));
  expect(field.value).toBe('220');
  tempo = 90;
  draw();
  expect(field.value).toBe('90');
});
