import { describe, expect, it } from 'vitest';
import { normalise, queryTerms, type SearchItem, searchItems, tokens } from './search';
import { TOOL_CATEGORIES, UX_TOOLS } from './tool-index';

const item = (over: Partial<SearchItem> & { label: string }, keywords = ''): SearchItem => ({
  type: 'tool',
  desc: '',
  icon: '',
  boost: 0,
  run: () => {},
  lw: tokens(over.label),
  kw: tokens(keywords),
  d: normalise(over.desc ?? ''),
  ...over,
});
const tools = UX_TOOLS.map(([key, label, cat, keywords]) =>
  item({ key, label, desc: `${TOOL_CATEGORIES[cat].name} tool` }, keywords),
);
const found = (query: string) => searchItems(tools, query, 'home')?.map(({ label }) => label);

describe('the words of a query', () => {
  it.each([
    ['How do I remove background noise?', ['remove', 'background', 'noise']],
    ['make it', ['make', 'it']],
    ['tracks glass bass gas', ['track', 'glass', 'bass', 'gas']],
    ['Émilie’s café', ['emilie', 's', 'cafe']],
    ['…?!', []],
  ])('%s', (query, terms) => expect(queryTerms(query)).toEqual(terms));
});

describe('the tool search', () => {
  it.each([
    ['remove noise', 'Remove noise'],
    ['how do I remove background noise', 'Remove noise'],
    ['subtitles', 'Add captions to a video'],
    ['make a video smaller', 'Compress a video'],
    ['iphone photos to jpg', 'HEIC to JPG'],
    ['mp4 to mp3', 'Audio from video (MP4 to MP3)'],
    ['sing along', 'Karaoke version of a song'],
    ['drum machine', 'Beat maker'],
  ])('answers "%s" with "%s" first', (query, best) => expect(found(query)?.[0]).toBe(best));

  it('lists only what matches every word when anything does', () => {
    expect(found('remove background noise')).not.toContain('Remove a photo background');
  });

  it('needs half of the words otherwise', () => {
    expect(found('noise xylophone')).toContain('Remove noise');
    expect(found('noise xylophone bassoon')).toEqual([]);
  });

  it('has no answer when nothing is asked', () => expect(found('!?')).toBeUndefined());

  it('prefers the buttons of the view that shows', () => {
    const split = (view: 'audio' | 'video') => item({ type: 'cmd', label: 'Split', view, desc: view });
    const order = (view: 'audio' | 'video') =>
      searchItems([split('audio'), split('video')], 'split', view)?.map((one) => one.view);
    expect(order('audio')).toEqual(['audio', 'video']);
    expect(order('video')).toEqual(['video', 'audio']);
  });
});
