/** Other words for what the templates are tagged with. */
import { plainLetters } from '../../../shell';

/** Each row: the words to look for, then those that people type for them. */
const ROWS: readonly (readonly [found: string, typed: string])[] = [
  [
    'pride, lgbtq',
    'gay, lesbian, lgbt, lgbtq, lgbtqia, queer, trans, transgender, bisexual, rainbow, csd, coming out',
  ],
  ['christmas', 'xmas, santa, noel, navidad, kerst, weihnachten, noël, natale, festive, december'],
  [
    'birthday',
    'bday, b-day, verjaardag, cumpleaño, anniversaire, geburtstag, compleanno, aniversário, birth day',
  ],
  [
    'wedding',
    'marriage, bride, bridal, groom, engagement, engaged, save the date, bruiloft, hochzeit, boda, mariage, matrimonio, casamento',
  ],
  ['baby shower', 'newborn, gender reveal, pregnant, pregnancy, baby, babyshower'],
  ['church', 'christian, worship, bible, jesus, sermon, mass, kerk'],
  ['eid', 'muslim, ramadan, islamic, iftar, eid al'],
  ['hanukkah', 'jewish, menorah, chanukah'],
  ['diwali', 'hindu, deepavali, festival of lights'],
  ['lunar new year', 'chinese new year, cny, spring festival, year of the'],
  ['new year', 'nye, new years, oud en nieuw, silvester, countdown'],
  ['halloween', 'spooky, ghost, pumpkin, witch, horror, scary, trick or treat'],
  ['easter', 'easter bunny, egg hunt, pasen, ostern'],
  ['mother', 'mom, mum, mama, moederdag, muttertag'],
  ['father', 'dad, papa, vaderdag, vatertag'],
  ['valentine', 'romantic, romance, sweetheart, date night, valentijn'],
  ['thanksgiving', 'turkey, harvest, grateful'],
  ['st patrick', 'irish, shamrock'],
  [
    'fitness, gym, workout',
    'workout, exercise, crossfit, training, trainer, personal trainer, bodybuilding, sportschool',
  ],
  [
    'food, menu, recipe, pizza, restaurant',
    'restaurant, dining, eat, eating, chef, cooking, cook, kitchen, dish, lunch, dinner, eten',
  ],
  ['café, coffee', 'cafe, coffeeshop, espresso, latte, barista, koffie'],
  ['bakery, cake', 'cake, dessert, pastry, cupcake, bread, taart'],
  ['cocktail, wine, club', 'bar, beer, pub, drinks, cocktails, happy hour, borrel'],
  ['music, concert, event', 'dj, band, gig, concert, singer, song, album, single, spotify, muziek'],
  [
    'real estate, home, house, open house',
    'realtor, realty, property, house, apartment, flat, huis, woning, makelaar, rent, rental',
  ],
  [
    'hiring, career',
    'job, jobs, vacancy, vacature, recruit, recruiting, recruitment, career, careers, work with us',
  ],
  [
    'school, course, workshop, tutoring',
    'education, teacher, student, students, class, lesson, learn, learning, university, college, school',
  ],
  ['kids, birthday, daycare, camp', 'kid, kids, children, child, toddler, family'],
  ['pet, dog, lost pet, vet', 'dog, cat, pet, puppy, kitten, animal, animals, hond, kat'],
  ['car wash, car repair, auto', 'car, auto, garage, mechanic'],
  ['business, launch, conference', 'corporate, company, marketing, startup, brand, agency, b2b'],
  [
    'sale, black friday, offer',
    'discount, promo, promotion, offer, deal, deals, clearance, cyber monday, korting, uitverkoop, angebot, rebajas, soldes, saldi',
  ],
  ['thank you, milestone, followers', 'thanks, thank you, bedankt, followers, subscribers'],
  ['launch, new, coming soon', 'announcement, announce, news, new product, release, update'],
  ['quote', 'motivation, motivational, inspiration, inspirational, saying, affirmation'],
  ['travel, beach, hotel', 'vacation, holiday, trip, beach, summer holiday, vakantie, reis'],
  [
    'beauty, nail, barber, spa',
    'makeup, skincare, salon, hair, hairdresser, nails, manicure, cosmetics, beauty',
  ],
  ['spa, yoga, wellness', 'massage, relax, wellness, meditation, mindfulness'],
  ['gaming, esports, stream', 'game, games, gamer, twitch, streamer, stream, esport, minecraft, fortnite'],
  ['match, sport, race', 'sport, sports, football, soccer, basketball, tennis, voetbal'],
  ['graduation', 'graduate, grad, diploma, class of'],
  ['wedding', 'anniversary'],
  ['party, celebrat', 'celebration, celebrate, feest, fiesta, fête, festa'],
  [
    'earth day, beach clean-up, plant, garden',
    'eco, green, environment, climate, sustainable, nature, recycle',
  ],
  ['fundraiser, charity, volunteer', 'charity, donate, donation, nonprofit, volunteer, goede doel'],
  ['webinar, live, workshop', 'online, zoom, live, livestream, seminar'],
  ['instagram', 'ig, insta'],
  ['facebook', 'fb'],
  ['story, instagram story', 'tiktok, reel, reels, shorts'],
  ['x post, x header', 'twitter, tweet'],
  ['presentation', 'slides, slide, deck, powerpoint, keynote'],
  ['invitation', 'invite, invites, uitnodiging, einladung, invitación, invitation'],
  ['flyer', 'leaflet, folder, brochure, handout'],
  ['banner, header, cover', 'banner, header, cover'],
  ['pinterest', 'pinterest, pin'],
  ['youtube thumbnail', 'thumbnail, thumb, yt'],
  ['clinic, dental, physio', 'doctor, dentist, clinic, health, medical, hospital'],
  ['law', 'lawyer, attorney, legal, advocaat'],
  ['accounting, insurance, tax', 'money, finance, tax, taxes, accountant, bookkeeping'],
  ['shop, sale, fashion', 'shop, store, boutique, ecommerce, webshop, winkel'],
  [
    'fashion, lookbook, collection',
    'fashion, clothes, clothing, outfit, style, shoes, jewelry, jewellery, kleding',
  ],
  ['florist, flower', 'flowers, bouquet, bloemen'],
  ['book', 'book, books, reading, author, novel'],
  ['exhibition, art, gallery', 'art, artist, painting, gallery, museum'],
  ['photo', 'photo, photographer, photography, photoshoot'],
  ['comedy, laugh', 'comedy, standup, stand-up, funny'],
  ['movie', 'film, cinema, movie'],
  ['postcard, invitation', 'card, greeting card'],
  // Theirs are square, unlike those of pages.
  ['podcast', 'podcast cover'],
  ['new music', 'album cover, single cover'],
  ['book', 'book cover'],
];

/** In plain letters. */
export const TEMPLATE_SYNONYMS: ReadonlyMap<string, readonly string[]> = new Map(
  ROWS.flatMap(([found, typed]) =>
    plainLetters(typed)
      .split(', ')
      .map((word) => [word, plainLetters(found).split(', ')] as const),
  ),
);
