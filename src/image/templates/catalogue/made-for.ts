/** What the designs are for that were made one by one: their names don't tell, and nobody knows whose photos suit them. */
interface Purpose {
  readonly words: string;
  /** To look for photos by, where what is guessed from the words would be wrong. */
  readonly photos?: string;
}

export const MADE_FOR: Readonly<Record<string, Purpose>> = {
  'Sale post': { words: 'summer' },
  Announcement: { words: 'news moving new address' },
  Event: { words: 'summer open air' },
  'Story promo': { words: 'fashion shop new collection' },
  'Bold thumbnail': { words: 'challenge vlog health' },
  'Clean thumbnail': { words: 'travel vlog nature', photos: 'mountain landscape' },
  Poster: { words: 'music festival concert summer event' },
  Flyer: { words: 'farmers market food local event' },
  'Slide title': { words: 'pitch deck business plan report' },
  Invitation: { words: 'save the date marriage' },
  'Pinterest pin': { words: 'home decor tips ideas blog', photos: 'bright living room' },
  'LinkedIn post': { words: 'hiring job jobs career recruitment team' },
  'Photo collage': { words: 'travel trip holiday city', photos: 'lisbon city' },
};
