/*
 * Checks sentence splitting in many languages, on whole texts and on single pairs of words. Whole
 * texts go through sentencesOf, which also knows the word before; the pairs go straight to
 * endsSentence without it, as captions do.
 */
import { expect, test } from 'vitest';
import { endsSentence, sentencesOf } from './sentences';

/** A bar stands where one sentence ends and the next one begins. */
test.each([
  'Dr. Smith opened his first shop in the U.S. in 1998. | Visit drsmith.com today.',
  'He is in the U.S. Army. | She lives in the U.S. | The rest is history.',
  'J. K. Rowling met George W. Bush at 5 p.m. | They had tea, cake, etc. | Then they left.',
  'Write to info@a-b.co.uk or see https://x.org/?a=b.c! | Prices start at 3.50. | OK?',
  '“How deep?” he asked. | “Very.” | Nobody knew.',
  'Here are three. | 1. Nachos. | 2. Tacos! | I have 3. | You have 4.',
  'No. 5 is alive. | I said no. | Then we met at Smith & Sons Ltd. on Main St. | The end.',
  'Am 3. Mai geht es los, z. B. mit Kuchen. | „Wie tief?“ | Niemand wusste es. | Es kostet ca. 5 Euro.',
  'Der 2. Weltkrieg endete 1945. | Ludwig XIV. war König, d.h. der Chef. | Er wurde 76. | Dann starb er.',
  'Wir sind in der Goethestr. 12. | „Der 1. Gast!“ | Er lacht.',
  'M. Dupont habite av. Foch à Paris. | « Ça va ? » demanda-t-il. | « Oui ! » | Elle part, p. ex. demain.',
  'El Sr. García vive aquí. | ¿Qué tal? | ¡Muy bien! | Son aprox. 20 euros.',
  'A Sra. Silva mora no 2.º andar. | Ela é a Dra. Costa. | Tudo bem?',
  'Dhr. Jansen komt om 9.30 uur, bijv. morgen. | Hij neemt brood, kaas enz. mee. | Goed zo.',
  'Es kostet uns 3,5 Mio. Euro. | Das sind 2 Mio. | Die Zahl steigt.',
  'It is open 8 hrs. a day, in Feb. and in May. | iPhone sales are up. | OK',
  'Mieszkam na ul. Długiej, np. w maju. | To było w 1998 r. | Potem wyjechał.',
  'Çay, kahve vb. şeyler var. | Sonra gideriz.',
  'Il sig. Rossi abita qui. | Poi è partito.',
  'В 1998 г. Москва росла, и т.д. | Потом он уехал.',
  'Rien du tout ! | Great! 😂 👍🏽 | Next one 🎉 ❤️',
  'all in small letters. | it goes on. | so... yes',
  'Hey guys! | today I show you 5 tips. | first, drink water.',
])('%s', (text) => {
  expect(sentencesOf(text.replaceAll(' | ', ' '))).toEqual(text.split(' | '));
});

test('a sentence may end without a space behind it', () => {
  // A small letter before the point and a capital with a small letter after it make a break, which
  // "drsmith.com" lacks.
  expect(sentencesOf('It works.Then we left.')).toEqual(['It works.', 'Then we left.']);
  expect(sentencesOf('你好。“你好吗？”很好！')).toEqual(['你好。', '“你好吗？”', '很好！']);
});

// "e.g" and "end," fail for want of a closing mark, "p.m." because "today" begins small, and "Mr."
// as a title. An undefined next word counts as empty.
test.each([
  ['end.', 'Then', true],
  ['end?"', 'Then', true],
  ['end…)', undefined, true],
  ['end,', 'then', false],
  ['e.g', 'this', false],
  ['Mr.', 'Bean', false],
  ['p.m.', 'today', false],
])('of recognised words, %s ends a sentence before %s: %s', (word, next, ends) => {
  expect(endsSentence(word, next)).toBe(ends);
});
