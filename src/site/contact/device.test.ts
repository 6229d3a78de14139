/*
 * Runs deviceLine over a table of user agents and compares the whole line it returns. Screen,
 * memory, WebGPU and language stay the same throughout, so only the browser and system part
 * differs between cases.
 */
import { expect, test } from 'vitest';
import { deviceLine } from './device';

test('browsers and systems are told by their own names, not by those that they claim', () => {
  const chrome = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/126.0.0.0 Safari/537.36';
  const safari = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605 Version/17.5 Safari/605';
  // Edge and Opera also contain Chrome's name. The two Safari rows share one text, and only the
  // touch points turn macOS into iOS.
  const cases: [userAgent: string, touchPoints: number, told: string][] = [
    [chrome, 0, 'Chrome 126 on Windows'],
    [`${chrome} Edg/125.0`, 0, 'Edge 125 on Windows'],
    [`${chrome} OPR/111.0`, 0, 'Opera 111 on Windows'],
    ['Mozilla/5.0 (Android 14; Mobile; rv:127.0) Gecko/127.0 Firefox/127.0', 5, 'Firefox 127 on Android'],
    [safari, 0, 'Safari 17 on macOS'],
    [safari, 5, 'Safari 17 on iOS'],
    ['something else', 0, 'Browser'],
  ];
  const about = { screen: { width: 1920, height: 1080 }, memory: 16, hasWebGpu: true, language: 'en' };
  for (const [userAgent, touchPoints, told] of cases) {
    expect(deviceLine({ userAgent, touchPoints, ...about })).toBe(
      `${told}, screen 1920×1080, 16 GB memory, WebGPU on, en`,
    );
  }
});
