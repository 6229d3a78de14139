// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { addPhoneDocks } from './phone-docks';

it('gives a view without a dock one that mirrors its buttons', async () => {
  document.body.innerHTML = `<section id="view-beats"><button id="bmPlay" aria-pressed="false"><svg></svg></button>
    <button id="bmExport" disabled>Export</button></section><section id="view-keys"></section>`;
  const play = document.getElementById('bmPlay')!;
  play.addEventListener('click', () => play.setAttribute('aria-pressed', 'true'));
  addPhoneDocks();
  addPhoneDocks();
  expect(document.querySelectorAll('.dock')).toHaveLength(1);
  const buttons = () =>
    [...document.querySelectorAll<HTMLButtonElement>('.dock button')].filter((one) => !one.hidden);
  expect(buttons().map((one) => [one.textContent?.trim(), one.disabled])).toEqual([
    ['Play', false],
    ['Export', true],
  ]);

  buttons()[0]!.click();
  document.getElementById('bmExport')!.removeAttribute('disabled');
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(buttons().map((one) => [one.textContent?.trim(), one.disabled])).toEqual([
    ['Stop', false],
    ['Export', false],
  ]);
});
