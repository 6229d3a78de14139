/** All that the chat says, in seven languages. */

export interface ChatWords {
  /**
   * Each key is required, so a new one compiles only once all seven languages below have a text
   * for it.
   */
  tr: string;
  /**
   * Fits the time an id spends in the `waiting` set of Translations, until an answer, a failure or
   * a lost connection takes it out.
   */
  trg: string;
  trd: string;
  /**
   * Pairs with `showtr` for the two sides of `Translations.toggle`: this one fits while the
   * translation is on view, `showtr` while `showsOriginal` is true.
   */
  orig: string;
  showtr: string;
  /**
   * The mode held in `isAuto`. English, Dutch and German call it automatic, while the other four
   * say "always".
   */
  auto: string;
  /**
   * Translations passes this key to `failed` when the server's error is `budget`, then switches
   * automatic translation off and empties the queue, so the remaining messages aren't tried in
   * vain.
   */
  trBudget: string;
  /**
   * The key for translation errors other than `budget` and `slow`. In automatic mode it is passed
   * on once until `setAuto` resets that; otherwise it comes with each failure. `slow` has no key
   * of its own here: its text is in `e`.
   */
  trOff: string;
  chat: string;
  title: string;
  /**
   * Lower case in all seven languages, as is `you`, so both can stand inside a line.
   */
  online: string;
  name: string;
  pick: string;
  join: string;
  type: string;
  send: string;
  report: string;
  reported: string;
  /**
   * The 7 days are plain text that no code here reads, so a change to how long messages are kept
   * needs an edit in each language. The bans match the refusals `links`, `contact`, `words` and
   * `topic`.
   */
  rules: string;
  change: string;
  empty: string;
  conn: string;
  /**
   * Promises a new attempt, which holds because `Connection.lose` sets its retry timer before it
   * calls `lost`. A plain `leave` cancels the timer and doesn't call `lost`.
   */
  off: string;
  close: string;
  room: string;
  you: string;
  /** Why a message was refused, by the server's word for it. */
  e: ReadonlyMap<string, string>;
}

/** In the order in which the refusals stand below. */
const CODES = ['links', 'contact', 'words', 'topic', 'slow', 'repeat', 'muted', 'name'] as const;
/**
 * One string for each entry of CODES, so a language with a refusal too few or too many doesn't
 * compile. Two texts in the wrong order do compile. A ninth code needs a ninth string here, as the
 * `!` below would otherwise let undefined through as a text.
 */
type Refusals = readonly [string, string, string, string, string, string, string, string];
/**
 * Pairs texts with codes by position alone: `slow` is at index 4 of CODES, so it gets the fifth
 * text, in English "Slow down a little, then try again." A code that isn't in CODES has no entry,
 * and `get` gives undefined for it.
 */
const refusals = (...texts: Refusals) => new Map<string, string>(CODES.map((code, i) => [code, texts[i]!]));

/**
 * The language that `languagesOf` falls back to when a page declares none. ROOMS has no room with
 * the id `en`, so `firstRoom` answers `general` for it unless a room was kept.
 */
const en: ChatWords = {
  tr: 'Translate',
  trg: 'Translating…',
  trd: 'Translated',
  orig: 'Show original',
  showtr: 'Show translation',
  auto: 'Auto-translate',
  trBudget: 'Translation is resting until tomorrow.',
  trOff: "Translation isn't available right now.",
  chat: 'Chat',
  title: 'Community chat',
  online: 'online',
  name: 'Your name',
  pick: 'Pick a name to join the chat',
  join: 'Join chat',
  type: 'Write a message',
  send: 'Send',
  report: 'Report',
  reported: 'Reported. Thanks.',
  rules:
    'Be kind and help each other. Messages are public and kept for 7 days. No swearing, politics or religion. No links, contact details or personal info.',
  change: 'Change name',
  empty: 'No messages yet. Say hi!',
  conn: 'Connecting…',
  off: 'Connection lost. Reconnecting…',
  close: 'Close chat',
  room: 'Room',
  you: 'you',
  e: refusals(
    "Links aren't allowed in the chat.",
    "To keep everyone safe, phone numbers, emails and usernames aren't allowed.",
    'Please keep it friendly. That message was not sent.',
    "Politics, religion and other heated topics aren't allowed here. Let's keep it about creating.",
    'Slow down a little, then try again.',
    'You just sent that.',
    "You can't send messages right now because of reports.",
    'Pick another name (2 to 20 letters).',
  ),
};

/**
 * `nl` is also the id of a room, as are the codes of the five languages after it, so `firstRoom`
 * can lead their pages to a room of their own.
 */
const nl: ChatWords = {
  tr: 'Vertalen',
  trg: 'Bezig met vertalen…',
  trd: 'Vertaald',
  orig: 'Origineel tonen',
  showtr: 'Vertaling tonen',
  auto: 'Automatisch vertalen',
  trBudget: 'Vertalen kan morgen weer.',
  trOff: 'Vertalen lukt nu even niet.',
  chat: 'Chat',
  title: 'Community-chat',
  online: 'online',
  name: 'Je naam',
  pick: 'Kies een naam om mee te doen',
  join: 'Meedoen',
  type: 'Schrijf een bericht',
  send: 'Versturen',
  report: 'Melden',
  reported: 'Gemeld. Bedankt.',
  rules:
    'Wees aardig en help elkaar. Berichten zijn openbaar en blijven 7 dagen staan. Geen gescheld, politiek of religie. Geen links, contactgegevens of persoonlijke gegevens.',
  change: 'Naam wijzigen',
  empty: 'Nog geen berichten. Zeg hallo!',
  conn: 'Verbinden…',
  off: 'Verbinding verbroken. Opnieuw verbinden…',
  close: 'Chat sluiten',
  room: 'Kamer',
  you: 'jij',
  e: refusals(
    'Links zijn niet toegestaan in de chat.',
    'Voor ieders veiligheid zijn telefoonnummers, e-mailadressen en gebruikersnamen niet toegestaan.',
    'Houd het vriendelijk. Dat bericht is niet verstuurd.',
    'Politiek, religie en andere verhitte onderwerpen zijn hier niet toegestaan. Laten we het over maken hebben.',
    'Doe het iets rustiger aan en probeer het dan opnieuw.',
    'Dat heb je net al verstuurd.',
    'Je kunt nu geen berichten sturen, omdat je bent gemeld.',
    'Kies een andere naam (2 tot 20 letters).',
  ),
};

const de: ChatWords = {
  tr: 'Übersetzen',
  trg: 'Wird übersetzt…',
  trd: 'Übersetzt',
  orig: 'Original zeigen',
  showtr: 'Übersetzung zeigen',
  auto: 'Automatisch übersetzen',
  trBudget: 'Übersetzt wird erst morgen wieder.',
  trOff: 'Übersetzen geht gerade nicht.',
  chat: 'Chat',
  title: 'Community-Chat',
  online: 'online',
  name: 'Dein Name',
  pick: 'Wähle einen Namen, um mitzureden',
  join: 'Mitreden',
  type: 'Nachricht schreiben',
  send: 'Senden',
  report: 'Melden',
  reported: 'Gemeldet. Danke.',
  rules:
    'Sei nett und hilf anderen. Nachrichten sind öffentlich und bleiben 7 Tage. Kein Fluchen, keine Politik, keine Religion. Keine Links, Kontaktdaten oder persönlichen Angaben.',
  change: 'Namen ändern',
  empty: 'Noch keine Nachrichten. Sag hallo!',
  conn: 'Wird verbunden…',
  off: 'Verbindung verloren. Wird neu verbunden…',
  close: 'Chat schließen',
  room: 'Raum',
  you: 'du',
  e: refusals(
    'Links sind im Chat nicht erlaubt.',
    'Damit alle sicher sind, sind Telefonnummern, E-Mail-Adressen und Benutzernamen nicht erlaubt.',
    'Bleib bitte freundlich. Diese Nachricht wurde nicht gesendet.',
    'Politik, Religion und andere Streitthemen sind hier nicht erlaubt. Reden wir lieber über das, was wir machen.',
    'Etwas langsamer, dann versuch es noch einmal.',
    'Das hast du gerade schon gesendet.',
    'Du kannst gerade keine Nachrichten senden, weil du gemeldet wurdest.',
    'Wähle einen anderen Namen (2 bis 20 Buchstaben).',
  ),
};

const es: ChatWords = {
  tr: 'Traducir',
  trg: 'Traduciendo…',
  trd: 'Traducido',
  orig: 'Ver original',
  showtr: 'Ver traducción',
  auto: 'Traducir siempre',
  trBudget: 'La traducción descansa hasta mañana.',
  trOff: 'Ahora no se puede traducir.',
  chat: 'Chat',
  title: 'Chat de la comunidad',
  online: 'en línea',
  name: 'Tu nombre',
  pick: 'Elige un nombre para entrar en el chat',
  join: 'Entrar',
  type: 'Escribe un mensaje',
  send: 'Enviar',
  report: 'Denunciar',
  reported: 'Denunciado. Gracias.',
  rules:
    'Sé amable y ayuda a los demás. Los mensajes son públicos y se guardan 7 días. Sin insultos, política ni religión. Sin enlaces, datos de contacto ni información personal.',
  change: 'Cambiar nombre',
  empty: 'Aún no hay mensajes. ¡Saluda!',
  conn: 'Conectando…',
  off: 'Se perdió la conexión. Volviendo a conectar…',
  close: 'Cerrar el chat',
  room: 'Sala',
  you: 'tú',
  e: refusals(
    'No se permiten enlaces en el chat.',
    'Por la seguridad de todos, no se permiten teléfonos, correos ni nombres de usuario.',
    'Mantén un tono amable. Ese mensaje no se ha enviado.',
    'Aquí no se permiten la política, la religión ni otros temas polémicos. Hablemos de crear.',
    'Ve un poco más despacio y vuelve a intentarlo.',
    'Acabas de enviar eso.',
    'Ahora no puedes enviar mensajes porque te han denunciado.',
    'Elige otro nombre (de 2 a 20 letras).',
  ),
};

/**
 * The sentences address the reader as vous. Apostrophes are the typographic ’, as in Italian,
 * since a straight one would end the single-quoted string.
 */
const fr: ChatWords = {
  tr: 'Traduire',
  trg: 'Traduction…',
  trd: 'Traduit',
  orig: 'Voir l’original',
  showtr: 'Voir la traduction',
  auto: 'Toujours traduire',
  trBudget: 'La traduction se repose jusqu’à demain.',
  trOff: 'La traduction n’est pas disponible pour le moment.',
  chat: 'Chat',
  title: 'Chat de la communauté',
  online: 'en ligne',
  name: 'Votre nom',
  pick: 'Choisissez un nom pour rejoindre le chat',
  join: 'Rejoindre',
  type: 'Écrire un message',
  send: 'Envoyer',
  report: 'Signaler',
  reported: 'Signalé. Merci.',
  rules:
    'Soyez aimables et aidez-vous. Les messages sont publics et conservés 7 jours. Pas d’insultes, de politique ni de religion. Pas de liens, de coordonnées ni d’informations personnelles.',
  change: 'Changer de nom',
  empty: 'Pas encore de messages. Dites bonjour !',
  conn: 'Connexion…',
  off: 'Connexion perdue. Reconnexion…',
  close: 'Fermer le chat',
  room: 'Salon',
  you: 'toi',
  e: refusals(
    'Les liens ne sont pas autorisés dans le chat.',
    'Pour la sécurité de tous, les numéros de téléphone, adresses e-mail et noms d’utilisateur ne sont pas autorisés.',
    'Restez aimables, s’il vous plaît. Ce message n’a pas été envoyé.',
    'La politique, la religion et les autres sujets qui fâchent ne sont pas autorisés ici. Parlons plutôt de création.',
    'Ralentissez un peu, puis réessayez.',
    'Vous venez d’envoyer cela.',
    'Vous ne pouvez pas envoyer de messages pour le moment, car on vous a signalé.',
    'Choisissez un autre nom (2 à 20 lettres).',
  ),
};

/**
 * Serves pt-BR and pt-PT alike, because `twoLetters` drops the region. The wording is Brazilian,
 * as in "Conectando…".
 */
const pt: ChatWords = {
  tr: 'Traduzir',
  trg: 'Traduzindo…',
  trd: 'Traduzido',
  orig: 'Ver original',
  showtr: 'Ver tradução',
  auto: 'Traduzir sempre',
  trBudget: 'A tradução descansa até amanhã.',
  trOff: 'A tradução não está disponível agora.',
  chat: 'Chat',
  title: 'Chat da comunidade',
  online: 'online',
  name: 'Seu nome',
  pick: 'Escolha um nome para entrar no chat',
  join: 'Entrar',
  type: 'Escreva uma mensagem',
  send: 'Enviar',
  report: 'Denunciar',
  reported: 'Denunciado. Obrigado.',
  rules:
    'Seja gentil e ajude os outros. As mensagens são públicas e ficam guardadas por 7 dias. Sem palavrões, política ou religião. Sem links, contatos ou dados pessoais.',
  change: 'Mudar nome',
  empty: 'Ainda não há mensagens. Diga oi!',
  conn: 'Conectando…',
  off: 'Conexão perdida. Reconectando…',
  close: 'Fechar o chat',
  room: 'Sala',
  you: 'você',
  e: refusals(
    'Links não são permitidos no chat.',
    'Para a segurança de todos, telefones, e-mails e nomes de usuário não são permitidos.',
    'Seja gentil, por favor. Essa mensagem não foi enviada.',
    'Política, religião e outros temas polêmicos não são permitidos aqui. Vamos falar de criação.',
    'Vá um pouco mais devagar e tente de novo.',
    'Você acabou de enviar isso.',
    'Você não pode enviar mensagens agora por causa de denúncias.',
    'Escolha outro nome (de 2 a 20 letras).',
  ),
};

const it: ChatWords = {
  tr: 'Traduci',
  trg: 'Traduzione…',
  trd: 'Tradotto',
  orig: 'Mostra originale',
  showtr: 'Mostra traduzione',
  auto: 'Traduci sempre',
  trBudget: 'La traduzione riposa fino a domani.',
  trOff: 'Al momento la traduzione non è disponibile.',
  chat: 'Chat',
  title: 'Chat della community',
  online: 'online',
  name: 'Il tuo nome',
  pick: 'Scegli un nome per entrare nella chat',
  join: 'Entra',
  type: 'Scrivi un messaggio',
  send: 'Invia',
  report: 'Segnala',
  reported: 'Segnalato. Grazie.',
  rules:
    'Sii gentile e aiuta gli altri. I messaggi sono pubblici e restano per 7 giorni. Niente insulti, politica o religione. Niente link, contatti o dati personali.',
  change: 'Cambia nome',
  empty: 'Ancora nessun messaggio. Di’ ciao!',
  conn: 'Connessione…',
  off: 'Connessione persa. Riconnessione…',
  close: 'Chiudi la chat',
  room: 'Stanza',
  you: 'tu',
  e: refusals(
    'I link non sono ammessi nella chat.',
    'Per la sicurezza di tutti, numeri di telefono, e-mail e nomi utente non sono ammessi.',
    'Sii gentile, per favore. Il messaggio non è stato inviato.',
    'Politica, religione e altri temi accesi non sono ammessi qui. Parliamo di creare.',
    'Rallenta un po’, poi riprova.',
    'L’hai appena inviato.',
    'Ora non puoi inviare messaggi, perché sei stato segnalato.',
    'Scegli un altro nome (da 2 a 20 lettere).',
  ),
};

/**
 * The names of the constants become the keys, so renaming `nl` would also change the code under
 * which Dutch is found. A further language needs its two-letter code as its name and a place in
 * this list.
 */
const LANGUAGES: ReadonlyMap<string, ChatWords> = new Map(Object.entries({ en, nl, de, es, fr, pt, it }));

/**
 * Makes `pt-BR` into `pt` and `EN` into `en`, the form of the keys in LANGUAGES. An empty string
 * stays empty, which the callers below use as "not given".
 */
const twoLetters = (language: string) => language.slice(0, 2).toLowerCase();

/** The page's language, and the one into which messages are translated for whoever reads it. */
export function languagesOf(declared: string, preferred: readonly string[]): { page: string; reader: string } {
  // Only an empty declaration becomes `en`. A language without texts passes through: `sv-SE` gives
  // `sv`, for which `wordsIn` has nothing.
  const page = twoLetters(declared) || 'en';
  // Only the first preference counts, and an empty list gives the page's language. On a Dutch
  // page, `['de-DE', 'en']` makes the reader `de`, while `['en-US', 'de']` ends as `nl` through
  // the next step.
  const reader = twoLetters(preferred[0] ?? '') || page;
  // Many browsers say English whatever their owner speaks.
  return { page, reader: reader === 'en' ? page : reader };
}

/**
 * Gives undefined for a language without texts, so the caller has to choose what to show instead.
 */
export const wordsIn = (language: string): ChatWords | undefined => LANGUAGES.get(language);
