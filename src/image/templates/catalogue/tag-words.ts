/*
 * Widens the tags of templates in place, so that related words find them too. The tags a template
 * came with choose rows from the table, two looser patterns add words for menus and certificates,
 * and the name of its size can add some for invitations. All words are chosen before the tags are
 * written, so added ones bring in no others within a call.
 */
import type { DesignTemplate } from '../../core';

const FOOD = 'food restaurant menu pizza cafe coffee bakery dinner recipe';

/** What people may call a template that has one of these words among its tags. */
const TAG_ENRICH_WORDS: readonly (readonly [key: string, words: string])[] = [
  ['Sale', 'sale discount offer deal promo shop black friday store ecommerce'],
  ['Launch', 'launch new product announcement announce release collection'],
  ['Event', 'event concert music gig night show festival ticket live'],
  ['Quote', 'quote motivation inspiration saying words'],
  ['Tips', 'tips how to guide list advice health'],
  ['Food', FOOD],
  ['Travel', 'travel trip holiday vacation tour city'],
  ['Fitness', 'fitness gym workout sport training yoga health'],
  ['Business', 'business corporate company growth marketing report'],
  ['Podcast', 'podcast episode audio show interview'],
  ['Gaming', 'gaming game stream twitch esports'],
  ['Real estate', 'real estate house home property for sale rent'],
  ['Workshop', 'workshop course class lesson education school webinar'],
  ['Party', 'party birthday celebration celebrate invite invitation anniversary'],
  ['Hiring', 'hiring job jobs career recruit vacancy team'],
  ['Milestone', 'milestone thank you thanks followers celebration'],
  ['Wedding', 'wedding marriage save the date love engagement invitation'],
  ['card', 'business card contact'],
  ['logo', 'logo brand identity'],
  ['document', 'document print a4 letter'],
];

/** More words to find them by. */
export function enrichTemplateTags(templates: DesignTemplate[]): void {
  for (const template of templates) {
    const { tags = '' } = template;
    // Blanks on both sides make a key match as whole words and in its own case: "Sale" fits "Sale
    // Instagram post", but "sale" and "Sales" do not.
    const words = TAG_ENRICH_WORDS.flatMap(([key, more]) => (` ${tags} `.includes(` ${key} `) ? [more] : []));
    if (/menu/i.test(tags)) words.push(FOOD);
    if (/certificate/i.test(tags)) words.push('award diploma school');
    if (/invitation/i.test(template[1])) words.push('invite party birthday wedding');
    // The old tags stay in front, so a second call would match and append the same words again.
    template.tags = [tags, ...words].join(' ');
  }
}
