// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { showToast } from './toast';

it('shortens long names, and nothing else', () => {
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  const told = (message: string) => {
    showToast(message);
    return document.getElementById('toastMsg')?.textContent;
  };
  const advice = "couldn't be opened. It may be damaged or empty. MP4, MOV and MKV videos all work.";
  expect(told(`“Holiday in the mountains with everybody we know, part 12.mov” ${advice}`)).toBe(
    `“Holiday in the mountains with … part 12.mov” ${advice}`,
  );
  expect(told(`“Trip.mov” ${advice} “Lake.mov” too`)).toBe(`“Trip.mov” ${advice} “Lake.mov” too`);
});
