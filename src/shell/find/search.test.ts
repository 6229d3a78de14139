/*
 * Checks how a query is cut into words and which answer comes first, with the program's own tool
 * index instead of made-up entries. The tools are turned into search items once and shared by the
 * tests, which only read them. Most cases look at the first answer alone, so a changed title or
 * keyword in the index can make a phrase fail although the search itself is untouched.
 */
import { describe, expect, it } from 'vitest';
import { normalise, queryTerms, type SearchItem, searchItems, tokens } from './search';
import { TOOL_CATEGORIES, TOOLS } from './tool-index';

/**
 * Builds a search item the way the page index does, with label, keywords and description already
 * cut up or normalised. `over` is spread last, so a given type, key or view replaces the default.
 * The boost stays 0 unless given, so popular tools get no lead here.
 */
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
/**
 * Every tool of the index takes part, whether or not a runner exists for it. The description has
 * the same form as in the page index, since its words can count in a match.
 */
const tools = TOOLS.map(({ id, title, category, words }) =>
  item({ key: id, label: title, desc: `${TOOL_CATEGORIES[category].name} tool` }, words),
);
/**
 * Gives the labels in ranked order. For a query without words `searchItems` returns null, and the
 * optional call turns that into undefined.
 */
const found = (query: string) => searchItems(tools, query, 'home')?.map(({ label }) => label);

/** What people type, and the tool that they mean. */
const PHRASES = {
  'speech to text': 'transcribe',
  'text to speech': 'tts',
  'wav to mp3': 'convert',
  'mp4 to mp3': 'video',
  'mp3 cutter': 'cut',
  'get rid of wind noise': 'nr',
  'put two songs together': 'join',
  'my recording is too quiet': 'loud',
  'remove singer from song': 'vocal',
  'remove buzzing': 'hum',
  'make my voice sound better': 'enhance',
  'isolate vocals': 'stems',
  'sound like a robot': 'voice',
  'type out an interview': 'transcribe',
  'flac to mp3': 'convert',
  'iphone ringtone': 'ring',
  'process a whole folder': 'batch',
  'record a podcast': 'mic',
  'whoosh sound effect': 'sounds',
  'rain sounds to sleep': 'noise',
  '1000 hz test tone': 'tone',
  nightcore: 'speed',
  'fix singing out of tune': 'tune',
  'transpose a song': 'pitch',
  'how fast is this song': 'bpm',
  'what key is this song in': 'bpm',
  'make a rap beat': 'beats',
  'write a melody': 'keys',
  'tune my ukulele': 'tuner',
  'click track': 'metro',
  'chords for a song': 'chords',
  'karaoke maker': 'karaoke',
  'edit podcast by text': 'transcript',
  'learn a song on piano': 'music',
  'mashup two songs': 'mix',
  'burn subtitles into video': 'captions',
  'remove silence from a video': 'pauses',
  'remove um': 'transcript',
  'youtube thumbnail': 'thumb',
  'cut a part out of a video': 'vcut',
  'add a song to my video': 'addmusic',
  'video too big for email': 'vcompress',
  'avi to mp4': 'vconvert',
  'put videos together': 'vmerge',
  'my video is sideways': 'vrotate',
  'vertical video for tiktok': 'vcrop',
  'time lapse': 'vspeed',
  'change video speed': 'vspeed',
  'take the sound off a video': 'vmute',
  'play a video backwards': 'vreverse',
  'shaky footage': 'stab',
  'hide a face': 'blur',
  'blur number plate': 'blurarea',
  censor: 'blurarea',
  'green screen': 'bg',
  '480p to 1080p': 'upscale',
  'translate a video to spanish': 'dub',
  'capture my screen': 'record',
  'podcast clips for tiktok': 'clips',
  'tier list': 'viral',
  'b-roll': 'broll',
  'erase a person from a photo': 'imerase',
  'make photo background transparent': 'imbg',
  'image to text': 'ocr',
  'write on a picture': 'imtext',
  'birthday card': 'design',
  'photos side by side': 'collage',
  'jpg to png': 'imconvert',
  'enlarge a photo': 'imup',
  'pie chart': 'chart',
  'wifi qr code': 'qr',
  'make a business card': 'design',
  'party invitation': 'design',
  'presentation slides': 'design',
  'event flyer': 'poster',
  'make a photo look better': 'imedit',
  'enhance a photo': 'imedit',
  'open a psd': 'psd',
  'crop a picture': 'crop',
  'logo for my company': 'logo',
  'brand kit': 'brand',
  'logo on my video': 'brand',
  'subtitle generator': 'captions',
  'shorten a video': 'vcut',
  'gif maker': 'gif',
  'stitch videos together': 'vmerge',
  'cut off the start of a song': 'cut',
  'compress mp3': 'convert',
  'voice memo to mp3': 'convert',
  'remove echo': 'enhance',
  'change tempo': 'music',
  'speed up a song': 'speed',
  'pitch changer': 'pitch',
  'screen recording with sound': 'record',
  'text to image': 'aiimg',
  'unblur photo': 'imup',
  'remove pimples': 'imerase',
  'passport photo': 'crop',
  'album cover': 'design',
  'master a song': 'loud',
  'split stereo to mono': 'convert',
  'lower music when talking': 'mix',
  'trim a voice memo': 'cut',
  'batch convert to mp3': 'batch',
  'podcast intro music': 'sounds',
  'remove background music from video': 'stems',
  'play piano online': 'keys',
  'drum pattern': 'beats',
  'chroma key': 'bg',
  'smooth skin': 'imedit',
  'combine two pictures': 'collage',
};

describe('the words of a query', () => {
  // The cases show the rules: filler such as "how do I" goes, but "make it" keeps both words;
  // "tracks" loses its plural s, while "glass", "bass" and "gas" keep theirs; accents are dropped,
  // and a curly apostrophe parts a word in two. Punctuation alone leaves no terms.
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

  // Compares ids, not titles, so a tool can be renamed without touching the table as long as its
  // phrases still lead to it.
  it.each(Object.entries(PHRASES))('takes "%s" for %s', (phrase, id) => {
    expect(searchItems(tools, phrase, 'home')?.[0]?.key).toBe(id);
  });

  it('lists only what matches every word when anything does', () => {
    // The photo tool has "remove" and "background" in its title but lacks "noise". Two words of
    // three don't count once another tool has them all.
    expect(found('remove background noise')).not.toContain('Remove a photo background');
  });

  it('lists what matches most words otherwise', () => {
    // No tool knows the two instruments, so one matching word of three is enough to be listed.
    expect(found('noise xylophone bassoon')?.[0]).toBe('Remove noise');
    // Here the best match has two words, "background" and "noise". The photo tool has only the
    // first and falls out.
    expect(found('background noise xylophone')).not.toContain('Remove a photo background');
    // A query with words that match nothing gives an empty list, which is not the same as null:
    // the list of results then says that nothing was found instead of offering all tools.
    expect(found('xylophone bassoon')).toEqual([]);
  });

  it('has no answer when nothing is asked', () => expect(found('!?')).toBeUndefined());

  it('prefers the buttons of the view that shows', () => {
    // The two buttons share their label, so apart from the view's name there is nothing else to
    // rank them by.
    const split = (view: 'audio' | 'video') => item({ type: 'cmd', label: 'Split', view, desc: view });
    const order = (view: 'audio' | 'video') =>
      searchItems([split('audio'), split('video')], 'split', view)?.map((one) => one.view);
    // The items go in as audio, then video, both times. Only the second expectation, where the
    // order is turned round, proves that the view decides and not the order of input.
    expect(order('audio')).toEqual(['audio', 'video']);
    expect(order('video')).toEqual(['video', 'audio']);
  });
});
