// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

it('gives a view without a dock one that mirrors its buttons', async () => {
  // A table of its own, which no other test has filled.
  vi.resetModules();
  // Both are imported after the reset, so that `addPhoneDocks` reads the same new table that is
  // filled here.
  const { views } = await import('../views');
  const { addPhoneDocks } = await import('./phone-docks');
  document.body.innerHTML = `<section id="view-beats"><button id="bmPlay" aria-pressed="false"><svg></svg></button>
    <button id="bmExport" disabled>Export</button></section><section id="view-keys"></section>`;
  // No element has the id `bmPreset`, so its button is drawn hidden. `ksPlay` is missing too, and
  // as the only target of its view it leaves that one without a dock.
  views.add(
    {
      id: 'beats',
      dock: [
        { target: 'bmPlay', label: 'Play' },
        { target: 'bmPreset', label: 'Presets' },
        { target: 'bmExport', label: 'Export', icon: 'export' },
      ],
    },
    { id: 'keys', dock: [{ target: 'ksPlay', label: 'Play' }] },
  );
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

  // The press reaches `bmPlay`, whose listener sets `aria-pressed`, and that turns the label into
  // "Stop".
  buttons()[0]!.click();
  document.getElementById('bmExport')!.removeAttribute('disabled');
  // A mutation observer reports after the running code, so the dock shows the enabled export only
  // after a wait.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(buttons().map((one) => [one.textContent?.trim(), one.disabled])).toEqual([
    ['Stop', false],
    ['Export', false],
  ]);
});
