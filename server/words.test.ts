/*
 * Holds the filters for public texts and names to examples from both sides: what has to pass and
 * what has to be refused, with the reason. The harmless ones matter as much as the others, since
 * many contain a rude word, a date or a row of digits that a simpler rule would stop. Whoever
 * changes a pattern or a list in the filters sees here what else it touches. Each example stands
 * alone, with no state between them.
 */
import { expect, test } from 'vitest';
import { lookOf, refusedName, refusedText } from './words';

// Several of these have nine digits or more in a row, such as "120 128 132 140 BPM". They pass
// only because such numbers are cut out before the search for a phone number.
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
    'Una foto en blanco y negro',
    'Assim fica muito bom',
    'Die Schrift ist zu dick, die Vögel singen mit den Vögeln',
    'Een nummertje maken en gordijnen naaien',
    'Pute mit Reis, ein Ass im Ärmel, rape a la plancha',
    'Jag fick en gitarr till slut, sex strängar',
    'Ce n’est pas un cul-de-sac',
    'Galaxy A55, chords F A G and D A D G A D',
    'Recorded 2026-12-31 10:30:15, 31.12.2026 and 12/31/2026',
    'Tempos: 120 128 132 140 BPM, hits of 1999 2003 2010',
    'Slow motion, 1080p@60fps, filmed @60fps',
    'PXL_20260704_153012345.jpg and 2026-07-04 15.30.12.mov',
    'Screenshot 2026-07-04 at 15.30.12.png',
    'Fertig.Es klappt',
    'icon@2x.png, live @home, thanks @all, 1 000 000 000 stars, 44100 48000 96000 Hz',
  ]) {
    // The text stands on both sides so that a failure shows which one it was.
    expect([text, refusedText(text)]).toEqual([text, null]);
  }
  for (const [text, why] of [
    ['what the FUCK', 'words'],
    ['f u c k this', 'words'],
    ['sh1t', 'words'],
    ['fuuuuck', 'words'],
    ['du Arschloch', 'words'],
    ['vaffanculo', 'words'],
    ['f\u200bu\u00adc\u034fk', 'words'],
    ['fu\u0441k \u0430nd sh\u0456t', 'words'],
    ['fick dich', 'words'],
    ['kiss my ass', 'words'],
    ['Vote for Trump', 'topic'],
    ['see https://x.example', 'links'],
    ['cheap at best-beats.com', 'links'],
    ['BEST-BEATS.COM', 'links'],
    ['write to ann@example.com', 'contact'],
    ['add me @bluebird99', 'contact'],
    ['call 06 12 34 56 78', 'contact'],
    ['+1 (555) 123-4567', 'contact'],
    ['612 345 678', 'contact'],
    ['0620123456', 'contact'],
    ['06.12.34.56.78', 'contact'],
    ['06-12-34 56 78', 'contact'],
    ['06 2012 3456', 'contact'],
    ['555 123 2012', 'contact'],
    ['ann@gmail', 'contact'],
    ['0\u200b6 12\u200b34 56 78', 'contact'],
  ] as const) {
    expect([text, refusedText(text)]).toEqual([text, why]);
  }
});

/** Names from elsewhere, with something in them that means something else here. */
const OTHERS = [
  'Yoshitaka',
  'Matsushita',
  'Yoshitsune',
  'Siriporn',
  'Pornthip',
  'Siriporn O’Neil',
  'Ashit',
  'Harshit Kumar',
  'Rakshita',
  'Kshitij',
  'Rafiqul Islam',
  'Dick',
  'Isis',
  'Анна',
  '太郎 DJ',
];

test('names are friendly, and nobody speaks for the site', () => {
  for (const name of ['bluebird', 'cass.the_bass', 'Mozart1756', 'peacock', 'Anna K', ...OTHERS]) {
    expect([name, refusedName(name)]).toEqual([name, null]);
  }
  // "Harshit Shithead" shows that a harmless name excuses only itself: it is taken out, and the
  // rest is still judged. Mixing two alphabets is refused as "words" too, while "Анна", all in
  // one, passes above.
  for (const [name, why] of [
    ['Admin', 'reserved'],
    ['velmoran_team', 'reserved'],
    ['m.o.d', 'reserved'],
    ['fuckface99', 'words'],
    ['big.ass', 'words'],
    ['bullshitter', 'words'],
    ['pornstar', 'words'],
    ['s.h.i.t', 'words'],
    ['f u c k', 'words'],
    ['Harshit Shithead', 'words'],
    // Its first letter is Cyrillic.
    ['\u0410nna', 'words'],
    ['Ad\u200bmin', 'reserved'],
  ] as const) {
    expect([name, refusedName(name)]).toEqual([name, why]);
  }
});

test('names that nobody could tell apart count as the same', () => {
  // Case, spaces, dots, invisible characters and Cyrillic lookalikes must all vanish from the
  // result.
  for (const name of ['anna k', 'An\u200bna K', 'Anna\u3164K', 'Anna.K', 'Аnnа К'])
    expect([name, lookOf(name)]).toEqual([name, 'annak']);
  // Guards the other side: names that differ in a letter people can see must stay apart.
  expect(lookOf('Anne K')).not.toBe('annak');
});
