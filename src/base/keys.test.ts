import { afterEach, expect, it, vi } from 'vitest';
import { hintText } from './keys';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['Click the line. Double-click a point to remove it.', 'Tap the line. Double-tap a point to remove it.'],
  ['Drag the line. Ctrl+click it to add a point; double-click to remove it.', 'Drag the line.'],
  ['Click anything to edit it. Right-click clips for more.', 'Tap anything to edit it. Hold clips for more.'],
  [
    'Click the first point, or double-click or press Enter to end.',
    'Tap the first point, or double-tap to end.',
  ],
  ['Esc cancels. Double-click a path later.', 'Double-tap a path later.'],
  ['Pick two or more, or drop them here. They stay here.', 'Pick two or more. They stay here.'],
  ['MP3, WAV… or drop it here.', 'MP3, WAV…'],
  ['MP3, or a video. Or drop it here.', 'MP3, or a video.'],
  ['or drop it here, or paste a screenshot (Ctrl+V).', ''],
  ['Paste them into the box with Ctrl+V.', 'Paste them into the box.'],
])('"%s" speaks to fingers', (text, touch) => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  expect(hintText(text)).toBe(text);
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  expect(hintText(text)).toBe(touch);
});
