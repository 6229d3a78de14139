/** Where sentences end, in text and in recognised speech: not every point ends one. */
import { EMOJI } from '../../../shell';

const set = (words: string) => new Set(words.split(' '));

/** Somebody's name or a number follows. */
const TITLES = set(
  'Mr Mrs Ms Mx Dr Prof Profa Rev Gen Col Capt Sgt Lt Gov Hon Hr Hrn Fr Frl Dipl Nr Mme Mlle MM Mgr Sr Sra Srta Dra Lic Ud Uds Ing Ir Drs Dhr Mevr Doç Yrd Mgr Inż Dott Avv Geom',
);
/** Never the last word, in any language that is spoken here. */
const INSIDE = set(
  'mr mrs dr prof vs approx dept bzw ca evtl ggf inkl exkl zzgl abzgl sog vgl bspw bzgl nr núm aprox pág sr sra srta dra bijv incl excl resp dhr mevr sig sigg dott avv pag np ul tzn tzw inż godz św örn bkz cad mah ул просп стр напр проф им डॉ प्रो',
);
/** The same of single letters, without their points: "e.g.", "z. B.", "i. d. R." */
const LETTERS_INSIDE = set('eg ie zb dh ua va dr pex pej maw oa dwz tav');
/** These may end a sentence; a capital letter tells. */
const AT_END = set('etc usw enz ecc itd itp osv vb hrs mins secs lbs oz т.д т.п др a.m p.m');
/** So may these, but words with capital letters follow them, too: "3 Mio. Euro". */
const IN_NAMES = set(
  'Mio Mrd Tsd mln mld tys млн млрд тыс Std Inc Ltd Co Corp Jr Bros St Ste Av av Ave Blvd Rd Mt Str',
);
/** Shortened only before a number. */
const COUNTED = set(
  'No Nos p pp fig Fig vol Vol art Art cap ch Kap Abb Bd S Jan Feb Mar Apr Jun Jul Aug Sep Sept Oct Okt Nov Dec Dez max min Max Min tel Tel',
);
/** With which sentences begin, and names don't. */
const OPENINGS = set(
  `The A An It He She We They You I This That These Those There Then But And So In On At If When What Who Why How My Our Your His Her Their
  Der Die Das Ein Eine Er Sie Es Wir Ihr Ich Du Und Aber Dann Da Dort Doch Heute Wenn Was Wer Wie Wo Im Am Auch Hier Nun
  Le La Les Un Une Il Elle On Nous Vous Ils Elles Je Tu Ce Cette Mais Et Puis Dans
  El Los Las Una Ella Ellos Yo Nosotros Pero Y En Si Está Son
  O Os As Um Uma Ele Ela Eu Nós Mas E Em Se Não Isso
  De Het Een Hij Zij Ze We Ik Jij Je Dat Dit Maar Toen
  Lui Lei Noi Loro Poi Quando Questo Questa To On Ona Oni Ja My Potem Kiedy Ale W Na Bu Ama Sonra Han Hon Det Vi Jag Sedan
  Он Она Оно Они Мы Вы Я Это Но И А В На Потом Когда`.replaceAll(/\s+/g, ' '),
);
/** After these a number with a point is a date or a place in a row: "am 3. Mai", "der 2. Versuch". */
const BEFORE_ORDINAL = set(
  'der die das dem den des am vom zum zur im beim bis ab seit jeder jede jedes ihr sein mein',
);
const MONTHS =
  /^(?:Jan|Feb|Mär|Apr|Mai|Jun|Jul|Aug|Sep|Okt|Nov|Dez|Jahrhundert|Weltkrieg|Platz|Klasse|Stock|Liga|Runde)/;

const MARKS = '.!?…。！？।؟';
const CLOSING = `"'”’“‘»«›‹)\\]」』）`;
const ENDING = new RegExp(`^(.*?)([${MARKS}]+)([${CLOSING}]*)$`, 'u');
/** Not as "iPhone" does. */
const startsSmall = (word: string) => /^\p{Ll}(?!\p{Lu})/u.test(word);
const bare = (word: string) => word.replace(/^[^\p{L}\p{N}]+/u, '');

/** Whether the point after a word only shortens it. */
function isShortened(word: string, next: string, before: string | undefined): boolean {
  const goesOn = startsSmall(next);
  if (/^\d{1,2}$/.test(word)) {
    // At the beginning it numbers what follows.
    const isOrdinal = before === '' || goesOn || MONTHS.test(next);
    return isOrdinal || (before !== undefined && BEFORE_ORDINAL.has(bare(before).toLowerCase()));
  }
  if (TITLES.has(word) || INSIDE.has(word.toLowerCase())) return true;
  if (AT_END.has(word.toLowerCase())) return goesOn;
  // A house has a number, too: "Goethestr. 12".
  if (/^\d/.test(next) && (COUNTED.has(word) || /\p{Ll}str$/u.test(word))) return true;
  // "z. B." is one abbreviation.
  const letters = before !== undefined && /^\P{L}*\p{L}\.$/u.test(before) ? bare(before) + word : word;
  const isLetters = /^(?:\p{L}\.)*\p{L}$/u.test(letters);
  if (letters.includes('.') && LETTERS_INSIDE.has(letters.replaceAll('.', '').toLowerCase())) return true;
  if (isLetters || IN_NAMES.has(word)) return !OPENINGS.has(next.replace(/['’,;:!?].*$/, ''));
  // "Ludwig XIV. war"
  return goesOn && /^[IVX]+$/.test(word);
}

/**
 * Whether a sentence ends with this word. The one after it tells abbreviations from ends, and so does the one before, which
 * is empty at the beginning of a sentence. Where a text has capital letters, none begins with a small one.
 */
export function endsSentence(word: string, next = '', before?: string, hasCapitals = true): boolean {
  const [, said, marks, closing] = ENDING.exec(word.replace(EMOJI, '').trim()) ?? [];
  if (said === undefined) return false;
  const follows = bare(next.trim());
  // “How deep?” he asked.
  if ((hasCapitals || closing || /^(?:…|\.{2,})$/.test(marks!)) && startsSmall(follows)) return false;
  return marks !== '.' || !isShortened(bare(said), follows, before);
}

/** Ends without a space behind them: in Chinese, and where somebody forgot it. Addresses go on in small letters. */
const UNSPACED = /[。！？।؟]+[”’」』）)]*|(?<=\p{Ll})[.!?…]+["”’)]*(?=\p{Lu}(?:\p{Ll}|$))/gu;
/** A mark or quote that stands apart, as in French, belongs to the word before it. So does an emoji. */
const APART = '[!?…»”\\u{200d}\\u{fe0f}\\p{Extended_Pictographic}\\p{Emoji_Modifier}\\p{Regional_Indicator}]+';
const WORD = new RegExp(`\\S+(?:[^\\S\\n]+${APART}(?=\\s|$))*`, 'gu');
const LINE_APART = new RegExp(`\\s*\\n\\s*(?=${APART}(?:\\s|$))`, 'gu');

/** One at the beginning tells nothing: phones write it by themselves, and "I". */
const USES_CAPITALS = /^\P{L}*\p{Lu}.*(?!I\b)\p{Lu}/su;

/** The sentences of a text. Each line ends one, too. */
export function sentencesOf(text: string): string[] {
  const hasCapitals = USES_CAPITALS.test(text);
  const joined = text.replaceAll('\r', '').replaceAll(LINE_APART, ' ');
  const lines = joined.replaceAll(UNSPACED, '$&\n').split('\n');
  return lines.flatMap((line) => {
    const words = [...line.matchAll(WORD)];
    const sentences: string[] = [];
    let start = 0;
    let first = 0;
    for (const [i, { 0: word, index }] of words.entries()) {
      const next = words[i + 1];
      const before = i === first ? '' : words[i - 1]![0];
      if (next && !endsSentence(word.replaceAll(/\s/g, ''), next[0], before, hasCapitals)) continue;
      sentences.push(line.slice(start, index + word.length).trim());
      start = index + word.length;
      first = i + 1;
    }
    return sentences;
  });
}
