/** What people type in other languages, and the English words that the templates are tagged with. */
import { searchedList } from './letters';

/** German, French, Spanish, Italian, Portuguese and Dutch. None of them is a word that English templates have. */
const ROWS: Readonly<Record<string, string>> = {
  // What it is.
  menu: 'speisekarte, getränkekarte, tageskarte, mittagstisch, à la carte, plat du jour, menú del día, carta del restaurante, piatto del giorno, cardápio, ementa, prato do dia, menukaart',
  'business card':
    'visitenkarte, carte de visite, tarjeta de visita, tarjeta de presentación, biglietto da visita, cartão de visita, visitekaartje',
  card: 'karte, grußkarte, carte, tarjeta, biglietto, cartão, kaart, kaartje',
  invitation:
    'einladung, einladungskarte, faire-part, invito, partecipazione, convite, uitnodiging, invitación',
  postcard: 'postkarte, ansichtskarte, carte postale, tarjeta postal, cartolina, cartão postal, ansichtkaart',
  poster: 'plakat, aushang, affiche, cartel, locandina, cartaz',
  flyer: 'flugblatt, handzettel, prospekt, tract, prospectus, folleto, volante, volantino, panfleto, foldertje',
  certificate:
    'urkunde, zertifikat, attestation, certificat, certificado, attestato, certificato, oorkonde, certificaat',
  letterhead: 'briefkopf, briefpapier, papier à en-tête, papel membretado, carta intestata, papel timbrado',
  presentation: 'präsentation, présentation, presentación, presentazione, apresentação, presentatie',
  newsletter: 'rundbrief, infolettre, boletín, nieuwsbrief',
  coupon: 'gutschein, bon de réduction, cupón, buono sconto, cupom, cadeaubon, waardebon',
  quote: 'zitat, spruch, citation, citazione, citação, citaat, spreuk',
  tips: 'tipps, conseils, consejos, consigli, dicas',

  // Shops and offers.
  sale: 'ausverkauf, schlussverkauf, sonderangebot, rabatt, aktion, remise, réduction, oferta, descuento, liquidación, offerta, sconto, promozione, promoção, desconto, liquidação, aanbieding, opruiming, korting, uitverkoop, angebot, rebajas, soldes, saldi',
  'for sale': 'zu verkaufen, à vendre, se vende, en venta, vendesi, in vendita, vende-se, à venda, te koop',
  'garage sale':
    'flohmarkt, trödelmarkt, vide-grenier, vide grenier, brocante, mercadillo, mercatino, feira da ladra, rommelmarkt, vlooienmarkt',
  market: 'markt, marché, mercado, mercato',
  'farmers market': 'bauernmarkt, wochenmarkt, marché fermier, boerenmarkt',
  shop: 'laden, geschäft, magasin, tienda, negozio, loja, winkel',
  'grand opening':
    'neueröffnung, eröffnung, inauguration, inauguración, gran apertura, inaugurazione, inauguração',
  'opening hours':
    'öffnungszeiten, horaires, horaires d’ouverture, horario, orari, orario di apertura, horário, openingstijden',
  hiring:
    'stellenangebot, stellenanzeige, wir stellen ein, aushilfe gesucht, recrutement, nous recrutons, on recrute, emploi, offre d’emploi, empleo, oferta de empleo, se busca personal, lavoro, offerta di lavoro, cercasi personale, emprego, vaga de emprego, estamos contratando, personeel gezocht, vacature',
  'real estate':
    'immobilien, immobilie, immobilier, inmobiliaria, immobiliare, imobiliária, imóveis, vastgoed, makelaar',
  house: 'haus, maison, casa, huis',
  apartment: 'wohnung, appartement, apartamento, appartamento, piso, woning',
  restaurant: 'gasthaus, gaststätte, restaurante, ristorante',
  food: 'essen, nourriture, comida, cibo, eten',
  recipe: 'rezept, recette, receta, ricetta, receita, recept',
  coffee: 'kaffee, cafetería, caffè, caffetteria, koffie',
  bakery: 'bäckerei, boulangerie, panadería, panetteria, padaria, bakkerij',
  cake: 'kuchen, torte, gâteau, tarta, torta, bolo, taart',
  'ice cream': 'eisdiele, eis, glacier, helado, gelateria, sorvete, ijsje',
  wine: 'wein, weinprobe, vin, vino, degustazione, vinho, wijn, wijnproeverij',
  hairdresser: 'friseur, friseursalon, coiffeur, peluquería, parrucchiere, cabeleireiro, kapper',
  nails: 'nagelstudio, ongles, manicura, unghie',
  beauty: 'kosmetik, beauté, belleza, bellezza, beleza, schoonheid, schoonheidssalon',
  cleaning: 'reinigung, gebäudereinigung, nettoyage, limpieza, pulizie, limpeza, schoonmaak',
  dentist: 'zahnarzt, dentiste, dentista, tandarts',
  doctor: 'arzt, arztpraxis, médecin, médico, dottore, huisarts',
  lawyer: 'anwalt, rechtsanwalt, avocat, abogado, avvocato, advogado, advocaat',
  fitness: 'fitnessstudio, salle de sport, gimnasio, palestra, academia de ginástica, sportschool',
  hotel: 'ferienwohnung, gîte, albergo, pousada, vakantiehuis',
  moving: 'umzug, déménagement, mudanza, trasloco, mudança, verhuizing',
  flowers: 'blumen, blumenladen, fleurs, fleuriste, flores, floristería, fiori, fiorista, bloemist, bloemen',
  photographer: 'fotograf, photographe, fotógrafo, fotograaf',
  dog: 'hund, hunde, chien, perro, cachorro, hond',
  'lost pet':
    'hund entlaufen, katze vermisst, chien perdu, chat perdu, perro perdido, cane smarrito, cachorro perdido, hond vermist, kat vermist',
  cat: 'katze, gato, gatto, kat',
  travel:
    'reise, urlaub, voyage, vacances, viaje, vacaciones, viaggio, vacanze, viagem, férias, vakantie, reis',

  // Days and events.
  birthday:
    'geburtstag, geburtstagsfeier, fête d’anniversaire, cumple, festa di compleanno, festa de aniversário, verjaardag, cumpleaños, anniversaire, compleanno, aniversário',
  wedding:
    'hochzeit, heirat, trauung, noces, nozze, matrimonio, huwelijk, trouwen, bruiloft, boda, mariage, casamento',
  'baby shower': 'babyparty, geburt, naissance, nacimiento, nascita, nascimento, geboorte, geboortekaartje',
  christmas: 'weihnacht, weihnachts, weihnachten, noël, navidad, natale, natal, kerst, kerstmis',
  'new year':
    'neujahr, silvester, bonne année, nouvel an, año nuevo, feliz año nuevo, nochevieja, capodanno, buon anno, ano novo, feliz ano novo, nieuwjaar, oud en nieuw',
  easter: 'ostern, oster, pâques, pascua, pasqua, páscoa, pasen',
  mother: 'muttertag, fête des mères, día de la madre, festa della mamma, dia das mães, moederdag',
  father: 'vatertag, fête des pères, día del padre, festa del papà, dia dos pais, vaderdag',
  valentine:
    'valentinstag, saint-valentin, saint valentin, san valentín, san valentino, dia dos namorados, valentijnsdag, valentijn',
  'thank you': 'danke, vielen dank, merci, gracias, grazie, obrigado, obrigada, bedankt, dank je wel',
  party: 'feier, soirée, fête, fiesta, festa, feest',
  'summer festival':
    'sommerfest, straßenfest, stadtfest, fête de la musique, verbena, festa junina, sagra, zomerfeest',
  concert: 'konzert, concierto, concerto, optreden',
  music: 'musik, musique, música, muziek',
  event: 'veranstaltung, événement, evento, evenement',
  course: 'kurs, cours, curso, corso, cursus, stage de formation',
  school: 'schule, école, escuela, colegio, scuola, escola',
  'back to school':
    'schulanfang, einschulung, rentrée scolaire, rentrée, vuelta al cole, volta às aulas, terug naar school',
  graduation:
    'abschlussfeier, abifeier, remise des diplômes, graduación, laurea, formatura, diploma-uitreiking',
  kids: 'kinder, enfants, niños, bambini, crianças, kinderen',
  church: 'kirche, gottesdienst, église, iglesia, chiesa, igreja, kerk',
  book: 'buch, bücher, livre, libro, livro, boek',
  garden: 'garten, jardin, jardín, giardino, jardim, tuin',
  summer: 'sommer, été, verano, verão, zomer',
  autumn: 'herbst, automne, otoño, autunno, outono, herfst',
  volunteer: 'ehrenamt, freiwillige, bénévoles, voluntarios, volontari, voluntários, vrijwilligers',
  donate: 'spende, spenden, collecte de fonds, donación, donazione, doação, doneren',
  drinks: 'borrel',
  football: 'voetbal',
  charity: 'goede doel',
  clothing: 'kleding',
  // It is no garden for kids.
  kindergarten: 'kindergarten',
  retirement: 'ruhestand, retraite, jubilación, pensionamento, aposentadoria, pensioen',
};

/**
 * Turns the rows around, from one English entry with many foreign words to one entry for each
 * foreign word: "boda" and "mariage" both lead to "wedding". The English side may be several
 * words, as in "business card". If a word stands in two rows, the later row wins, because a Map
 * keeps the last value for a key. Being a Map, it also has no answer for typed words such as
 * "constructor", which a plain object would inherit.
 */
export const FOREIGN: ReadonlyMap<string, string> = new Map(
  Object.entries(ROWS).flatMap(([english, words]) =>
    searchedList(words).map((word) => [word, english] as const),
  ),
);
/** Longer ones first. */
const PHRASES = [...FOREIGN.keys()].filter((word) => word.includes(' ')).sort((a, b) => b.length - a.length);

/**
 * Only words of four or more letters can be half of a compound. Shorter ones such as "eis" or
 * "kat" would be found at the edge of many unrelated words. Entries with blanks or hyphens are
 * left out as well, so the list holds nothing but letters and can go into the pattern without
 * escaping.
 */
const JOINED = [...FOREIGN.keys()].filter((word) => /^\p{L}{4,}$/u.test(word)).join('|');
/** "Geburtstagseinladung" is an invitation to a birthday. */
const COMPOUND = new RegExp(`^(${JOINED})(?:s|n|en)?(${JOINED})$`);

/**
 * Translates a single word, and may give back several. Phrases have to be replaced before, since a
 * word on its own no longer shows which phrase it belonged to.
 */
function toEnglish(word: string): string {
  // A word that is listed itself is not taken apart: "geburtstagsfeier" gives "birthday", though
  // its halves would give "birthday party". Otherwise the pattern has to cover the whole word. For
  // "hochzeitseinladung" it gives "hochzeit" and "einladung"; slice(1) drops the full match, and
  // the linking s is not captured. Without a match, exec returns null and the word stays in one
  // piece.
  const parts = FOREIGN.has(word) ? [word] : (COMPOUND.exec(word)?.slice(1) ?? [word]);
  // A part that isn't listed stays as it was typed, so English words and names pass through
  // unchanged. The two halves above become "wedding invitation".
  return parts.map((part) => FOREIGN.get(part) ?? part).join(' ');
}

/** Takes plain letters with single blanks. */
export function inEnglish(text: string): string {
  // Phrases go first, because "carte de visite" would lose its "carte" to "card" if single words
  // were translated before. Longer phrases go before shorter ones they contain: "feliz año nuevo"
  // becomes "new year" as a whole, where "año nuevo" alone would leave "feliz" behind. The blanks
  // around text and phrase let a phrase match whole words only, also at the very beginning and
  // end. They are put back with the English, so that a neighbouring phrase can still match.
  const words = PHRASES.reduce(
    (rest, phrase) => rest.replace(` ${phrase} `, ` ${FOREIGN.get(phrase)} `),
    ` ${text} `,
  );
  // Takes the outer blanks off again and translates what the phrases left. "einladung zum
  // geburtstag" becomes "invitation zum birthday": unknown words are kept here, and leaving out
  // such fillers is up to the search. The English that came from phrases passes through toEnglish
  // too, so an English word used in the rows must not be listed as a foreign word for something
  // else. Empty text gives empty text.
  return words.trim().split(' ').map(toEnglish).join(' ');
}
