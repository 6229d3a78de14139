/*
 * Gives `browserName` whole user agent strings and compares the label it builds from name, major
 * version and mobile mark.
 */
import { expect, test } from 'vitest';
import { browserName } from './error-reports';

test('browsers are told apart, though most claim to be several', () => {
  const webkit = 'Mozilla/5.0 (X) AppleWebKit/537.36 (KHTML, like Gecko)';
  // Name and number are found separately: `Edg/` comes first in `BROWSERS`, but `Chrome/120`
  // stands first in the string, hence "Edge 120".
  for (const [agent, name] of [
    [`${webkit} Chrome/120.0.0.0 Safari/537.36`, 'Chrome 120'],
    [`${webkit} Chrome/120.0.0.0 Safari/537.36 Edg/121.0`, 'Edge 120'],
    [`${webkit} Chrome/118.0 Safari/537.36 OPR/104.0`, 'Opera 118'],
    [
      'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0) AppleWebKit/605 Version/17.1 Mobile/15E Safari/604',
      'Safari 17 mobile',
    ],
    ['Mozilla/5.0 (Android 14; Mobile; rv:122.0) Gecko/122.0 Firefox/122.0', 'Firefox 122 mobile'],
    ['curl', 'Other'],
  ] as const) {
    expect(browserName(agent)).toBe(name);
  }
});
