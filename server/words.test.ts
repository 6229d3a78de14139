import { expect, test } from 'vitest';
import { refusedName, refusedText } from './words';

test('what people write about music, food and animals stands; what hurts or leads away does not', () => {
  for (const text of [
    'Mass in B minor',
    'Party like a king',
    'Hardcore bass 174 BPM, with a burro and a pinto',
    'Tainted Love, cover for guitar (fingering in the description)',
    'Bitte einmal mit Sahne',
    'Canción con mi mamá, del año 2026',
    'Assessment of the classic Essex grass',
    'Take 2, 10:30 on 2026-12-31. It is 44.1 kHz',
    'Wait...what? Yes.No.',
    'Um gato e uma aranha',
  ]) {
    expect([text, refusedText(text)]).toEqual([text, null]);
  }
  for (const [text, why] of [
    ['what the FUCK', 'words'],
    ['f u c k this', 'words'],
    ['sh1t', 'words'],
    ['fuuuuck', 'words'],
    ['du Arschloch', 'words'],
    ['vaffanculo', 'words'],
    ['Vote for Trump', 'topic'],
    ['see https://x.example', 'links'],
    ['cheap at best-beats.com', 'links'],
    ['write to ann@example.com', 'contact'],
    ['add me @bluebird99', 'contact'],
    ['call 06 12 34 56 78', 'contact'],
  ] as const) {
    expect([text, refusedText(text)]).toEqual([text, why]);
  }
});

test('names are friendly, and nobody speaks for the site', () => {
  for (const name of ['bluebird', 'cass.the_bass', 'Mozart1756', 'peacock', 'Anna K']) {
    expect([name, refusedName(name)]).toEqual([name, null]);
  }
  for (const [name, why] of [
    ['Admin', 'reserved'],
    ['velmoran_team', 'reserved'],
    ['m.o.d', 'reserved'],
    ['fuckface99', 'words'],
    ['big.ass', 'words'],
  ] as const) {
    expect([name, refusedName(name)]).toEqual([name, why]);
  }
});
