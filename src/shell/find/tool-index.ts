/** Every tool of the program: what the start page lists and the tool search finds. */

/** In the order in which the search lists them. */
export const TOOL_CATEGORIES = {
  video: { name: 'Video', icon: 'film' },
  audio: { name: 'Audio', icon: 'wave' },
  music: { name: 'Music', icon: 'keys' },
  image: { name: 'Image', icon: 'image' },
} as const;

/**
 * The union comes from the keys above: 'video', 'audio', 'music' or 'image'. A key added there
 * widens the type at once, and a key taken away makes the rows of TOOLS that still use it fail to
 * compile. This is what lets toolIcon look a category up without a check for a missing entry. The
 * type exists at compile time alone, so a string from outside needs a test of its own before it is
 * treated as a category. It carries no order either: whoever needs the categories in sequence has
 * to read the object. The search imports it for the cat field of its items.
 */
export type ToolCategory = keyof typeof TOOL_CATEGORIES;

/** The tabs of the start page, in their order. */
export const TOOL_TABS = {
  make: 'Make a video',
  mend: 'Fix a video',
  clean: 'Clean up sound',
  sound: 'Edit audio',
  photos: 'Photos and design',
  music: 'Music',
} as const;

/**
 * A row is plain data, and the exports below are views of it: POPULAR_TOOLS takes the rows with a
 * popular number and sorts them by it, so it starts with 'text2video', 'viral', 'captions' and
 * 'nr', while UX_TOOLS keeps four fields in row order. Numbers for popular start at 1, because the
 * filter goes by truthiness and would drop a 0. The sequence inside words matters too: hasPhrase
 * looks for the query's tokens side by side, so "speech to text" in the words of 'transcribe'
 * answers that query but not "text to speech". The readonly marks bind the compiler and freeze
 * nothing at run time.
 */
export interface Tool {
  /**
   * This is what the rest of the program holds on to: POPULAR_TOOLS lists ids, isIndexed compares
   * them, and a search item for a tool carries one as its key. The type is a plain string, so the
   * compiler notices neither a duplicate nor a misspelling; each new row needs an id that no other
   * row has. An id says little about the tool: 'video' is the one that takes audio out of a video
   * and has the category 'audio', and 'music' slows a song down for practice. Don't mistake such
   * an id for the category key that is spelled the same.
   */
  readonly id: string;
  /**
   * UX_TOOLS hands on this full name even where short is set: for 'join' it is "Join audio files",
   * not "Join files". The wording weighs in the search wherever a title serves as an item's label,
   * since an exact match there earns 7 points against 5 for a keyword. Take the label "Compress
   * images": tokens makes it 'compress' and 'image', and does the same to the query "compress
   * images". That gives 7 + 7, then 1.5 for a tool and 6 for the unbroken phrase, 21.5 before the
   * item's own boost. Rewording a title can therefore move a tool among the results.
   */
  readonly title: string;
  /** Shorter, for the start page. */
  readonly short?: string;
  /**
   * Independent of tab, so neither can be worked out from the other: 'karaoke' and 'pitch' are
   * 'music' but stand under the tab 'clean', and 'video' is 'audio' under 'mend'. The field is
   * required because toolIcon falls back on it when a row has no icon. The rows of TOOLS are
   * grouped by it, in the same order as the keys of TOOL_CATEGORIES; a new row belongs inside its
   * group. That position has an effect: searchItems sorts by score with a stable sort, so items
   * with equal scores stay in the order in which they were passed in.
   */
  readonly category: ToolCategory;
  /** Its category's by default. */
  readonly icon?: string;
  /** Where the start page has it, and the how-manieth it is there. */
  readonly tab: keyof typeof TOOL_TABS;
  /**
   * Counts from 1 within its own tab, so the same number occurs once in each tab that is long
   * enough: 1 is 'text2video' under 'make', 'vcompress' under 'mend' and 'beats' under 'music'.
   * The numbers of a tab run without gaps or repeats, 1 to 7 for 'music' and 1 to 30 for 'photos'.
   * Nothing checks this, so a tool put in the middle means raising the numbers after it by hand.
   * The order of the rows is a separate matter: 'viral' is the first row of TOOLS but has place 2,
   * behind 'text2video' in the second row.
   */
  readonly place: number;
  /** Its place among the tools that most people look for. */
  readonly popular?: number;
  /** What people type: single words, and whole phrases where the order of the words tells the tool. */
  readonly words: string;
}

/** In the order in which the search lists them. A tool shows once its owner has added a runner. */
// biome-ignore format: one tool, one line
export const TOOLS: readonly Tool[] = [
  { id: 'viral', title: 'Make a ranking or quiz short', category: 'video', tab: 'make', place: 2, icon: 'bolt', popular: 2, words: 'ranking top 5 10 tier list quiz guess would you rather shorts reels tiktok viral best worst countdown' },
  { id: 'text2video', title: 'Make a video from text', category: 'video', tab: 'make', place: 1, icon: 'fx_enhance', popular: 1, words: 'text to video ai prompt script generate faceless write article story idea' },
  { id: 'auto', title: 'Edit a video automatically', category: 'video', tab: 'make', place: 3, icon: 'fx_enhance', words: 'automatic auto edit capcut magic let by itself for me montage' },
  { id: 'captions', title: 'Add captions to a video', category: 'video', tab: 'make', place: 5, icon: 'cc', popular: 3, words: 'subtitles captions srt text words automatic burn subtitle transcription words on screen subtitle generator transcribe closed' },
  { id: 'clips', title: 'Long video to short clips', category: 'video', tab: 'make', place: 4, icon: 'clips', words: 'shorts reels tiktok clips highlights long podcast repurpose cut into parts best moments viral clip' },
  { id: 'pauses', title: 'Cut pauses from a video', category: 'video', tab: 'mend', place: 4, icon: 'silence', words: 'silence silent gaps jump cut ums remove dead air shorten' },
  { id: 'broll', title: 'Add B-roll to a video', category: 'video', tab: 'make', place: 6, words: 'b-roll broll b roll stock footage clips over speech cutaway cutaways fitting pictures while somebody talks' },
  { id: 'vcut', title: 'Cut and trim a video', category: 'video', tab: 'make', place: 12, words: 'trim cut split video shorten cutter trimmer part out scene beginning end off shorten a video' },
  { id: 'addmusic', title: 'Add music to a video', category: 'video', tab: 'make', place: 11, words: 'background music song soundtrack video put add a song to my video mp3 audio' },
  { id: 'thumb', title: 'Thumbnail maker', category: 'video', tab: 'make', place: 7, icon: 'camera', words: 'thumbnail youtube cover picture preview' },
  { id: 'record', title: 'Record your screen', category: 'video', tab: 'make', place: 8, icon: 'screen', words: 'screen recorder webcam camera record capture capture my screen desktop tutorial lecture recording with sound' },
  { id: 'dub', title: 'Translate a video (dubbing)', category: 'video', tab: 'make', place: 9, icon: 'globe', words: 'translate dubbing language dub voice spanish english other foreign' },
  { id: 'visualizer', title: 'Audio visualizer video', category: 'video', tab: 'make', place: 10, icon: 'wave', words: 'visualizer waveform spectrum music video podcast audiogram moving wave' },
  { id: 'gif', title: 'Turn a video into a GIF', category: 'video', tab: 'make', place: 13, words: 'gif animated video to gif mp4 loop meme gif maker' },
  { id: 'slowmo', title: 'Smooth slow motion', category: 'video', tab: 'make', place: 14, words: 'slow motion slowmo frames smoother fps' },
  { id: 'upscale', title: 'Upscale a video', category: 'video', tab: 'make', place: 15, words: '4k hd 1080p resolution sharper quality upscale enhance blurry sharp sharpen low' },
  { id: 'stab', title: 'Stabilise shaky video', category: 'video', tab: 'make', place: 16, words: 'stabilize stabilise shaky shake steady wobbly footage handheld video stabilizer' },
  { id: 'bg', title: 'Remove a video background', category: 'video', tab: 'make', place: 17, words: 'background remove green screen chroma video replace greenscreen blur chroma key' },
  { id: 'blur', title: 'Blur faces in a video', category: 'video', tab: 'make', place: 18, words: 'blur face faces privacy anonymize hide person' },
  { id: 'blurarea', title: 'Blur an area of a video', short: 'Blur an area', category: 'video', tab: 'make', place: 19, words: 'blur number plate licence license plate censor pixelate hide cover part address name screen' },
  { id: 'brand', title: 'Put my brand on videos', short: 'Brand kit', category: 'video', tab: 'make', place: 20, words: 'brand kit logo intro outro colours font add my logo to a video' },
  { id: 'vcompress', title: 'Compress a video', category: 'video', tab: 'mend', place: 1, icon: 'batch', popular: 6, words: 'compress smaller size shrink reduce discord email whatsapp too big large file send upload mb video compressor' },
  { id: 'vconvert', title: 'Convert a video', category: 'video', tab: 'mend', place: 2, icon: 'convert', words: 'convert mov mp4 webm avi mkv format mov to mp4 mkv to mp4 converter change' },
  { id: 'vmerge', title: 'Merge videos', category: 'video', tab: 'mend', place: 3, icon: 'join', words: 'merge join combine videos put two videos together clips one after another stitch' },
  { id: 'vcrop', title: 'Crop a video', category: 'video', tab: 'mend', place: 6, words: 'crop video frame vertical square cut off edges black bars tiktok reels aspect ratio' },
  { id: 'vrotate', title: 'Rotate or flip a video', category: 'video', tab: 'mend', place: 7, words: 'rotate flip mirror video sideways turn upside down wrong way upright' },
  { id: 'vspeed', title: 'Speed up or slow down a video', category: 'video', tab: 'mend', place: 8, words: 'change speed fast faster slow timelapse video faster time lapse slower double' },
  { id: 'vmute', title: 'Remove the sound from a video', category: 'video', tab: 'mend', place: 9, words: 'mute remove sound audio silent video take off without sound' },
  { id: 'vreverse', title: 'Reverse a video', category: 'video', tab: 'mend', place: 10, words: 'reverse backwards rewind play backward reverse a clip' },
  { id: 'video', title: 'Audio from video (MP4 to MP3)', category: 'audio', tab: 'mend', place: 5, short: 'Audio from video', words: 'extract audio mp4 to mp3 sound from video rip get youtube mp4 to wav convert video to mp3' },
  { id: 'enhance', title: 'Enhance voice', category: 'audio', tab: 'clean', place: 1, icon: 'fx_enhance', popular: 8, words: 'voice clear podcast studio sound quality improve better clean up a recording echo muffled unclear speech interview make sound better fix bad audio remove echo remove reverb' },
  { id: 'nr', title: 'Remove noise', category: 'audio', tab: 'clean', place: 2, icon: 'fx_nr', popular: 4, words: 'noise background hiss denoise clean static get rid of wind noise fan traffic street air conditioner recording reduction removal dog barks reduce hiss crackling' },
  { id: 'vocal', title: 'Remove vocals', category: 'audio', tab: 'clean', place: 3, icon: 'fx_vocal', popular: 7, words: 'vocals instrumental acapella singing remove voice singer voice from song lyrics vocal remover karaoke' },
  { id: 'stems', title: 'Split a song into stems', category: 'audio', tab: 'clean', place: 4, icon: 'fx_stems', words: 'stems vocals drums bass guitar separate split isolate extract separate singer instrument piano remove background music from a video' },
  { id: 'hum', title: 'Remove hum and buzz', category: 'audio', tab: 'clean', place: 6, words: 'hum buzz electrical 50hz 60hz buzzing humming mains cable ground remove noise in my recording' },
  { id: 'loud', title: 'Match loudness', category: 'audio', tab: 'clean', place: 5, icon: 'fx_loud', words: 'loudness lufs volume normalize louder quieter youtube spotify too quiet turn up the volume loud level recording boost amplify even soft normalise audio lower the volume master a song mastering' },
  { id: 'voice', title: 'Voice changer', category: 'audio', tab: 'clean', place: 7, icon: 'fx_pitch', words: 'voice changer robot chipmunk deep alien sound like a robot monster child man woman funny disguise' },
  { id: 'tts', title: 'Text to speech', category: 'audio', tab: 'sound', place: 6, icon: 'tts', popular: 10, words: 'speech voice read aloud voiceover narration ai text out loud reader talking ai voice generator audiobook' },
  { id: 'transcribe', title: 'Transcribe audio to text', category: 'audio', tab: 'sound', place: 7, icon: 'cc', words: 'transcribe speech to text transcript dictation type out write down interview lecture meeting notes mp3 to text' },
  { id: 'transcript', title: 'Edit audio by editing text', category: 'audio', tab: 'sound', place: 11, words: 'descript transcript text edit words podcast by text word speech to text mp3 to text turn a podcast into text um ums uh uhs filler words remove um remove filler words' },
  { id: 'cut', title: 'Cut audio', category: 'audio', tab: 'sound', place: 1, icon: 'cut', words: 'trim cut audio song mp3 shorten mp3 cutter trimmer part out of song split file recording chop up cut off the start of a song intro voice memo' },
  { id: 'join', title: 'Join audio files', category: 'audio', tab: 'sound', place: 2, icon: 'join', short: 'Join files', words: 'merge combine join audio songs put two songs together one after another merger combine mp3 joiner stitch' },
  { id: 'mix', title: 'Mix tracks', category: 'audio', tab: 'sound', place: 3, icon: 'mix', words: 'multitrack mix tracks layers several instruments over each other overlay voice over music at the same time dj mashup duet two songs ducking lower music when talking pan left right' },
  { id: 'convert', title: 'Convert audio', category: 'audio', tab: 'sound', place: 4, icon: 'convert', words: 'mp3 wav m4a flac ogg convert format wav to mp3 m4a to mp3 flac to mp3 ogg to mp3 mp3 to wav converter change file type aac to mp3 wma opus convertor compress mp3 smaller voice memo to mp3 audio file size stereo to mono' },
  { id: 'ring', title: 'Make a ringtone', category: 'audio', tab: 'sound', place: 5, icon: 'ring', words: 'ringtone iphone android m4r phone call tone turn a song into a ringtone youtube' },
  { id: 'batch', title: 'Batch process audio', category: 'audio', tab: 'sound', place: 9, icon: 'batch', short: 'Batch process', words: 'batch many files bulk whole folder recordings at once several convert to mp3' },
  { id: 'mic', title: 'Record your voice', category: 'audio', tab: 'sound', place: 10, words: 'record voice microphone mic recorder podcast voiceover memo record audio guitar dictaphone recording voice over' },
  { id: 'sounds', title: 'Free sound effects and music', category: 'audio', tab: 'sound', place: 8, icon: 'fx_pitch', words: 'sound effects sfx music free library royalty whoosh laugh clap stock download free music for videos rain nature podcast intro music' },
  { id: 'tone', title: 'Tone generator', category: 'audio', tab: 'sound', place: 12, words: 'tone generator frequency hz sine beep test pitch hearing' },
  { id: 'noise', title: 'White noise generator', category: 'audio', tab: 'sound', place: 13, words: 'white noise pink brown sleep rain relax ocean calm sleep sounds rain sound' },
  { id: 'speed', title: 'Slowed and reverb', category: 'music', tab: 'clean', place: 10, words: 'slowed reverb nightcore sped up slow down faster speed up a song' },
  { id: 'tune', title: 'Auto-tune', category: 'music', tab: 'clean', place: 8, words: 'autotune auto tune pitch correction fix singing out of tune off key vocals t-pain vocal tuner autotune my voice' },
  { id: 'pitch', title: 'Change the pitch', category: 'music', tab: 'clean', place: 9, words: 'pitch shift higher lower key change transpose semitone octave raise lower a song pitch changer voice deeper' },
  { id: 'karaoke', title: 'Karaoke version of a song', category: 'music', tab: 'clean', place: 11, words: 'karaoke instrumental sing along without vocals singer backing track maker' },
  { id: 'bpm', title: 'BPM and key finder', category: 'music', tab: 'music', place: 4, icon: 'fx_tempo', words: 'tempo key bpm detect how fast is this song what beats per minute' },
  { id: 'beats', title: 'Beat maker', category: 'music', tab: 'music', place: 1, words: 'beat drum machine drums hip hop rap trap rhythm loop make music beat for my lyrics pattern' },
  { id: 'keys', title: 'Piano roll and MIDI', category: 'music', tab: 'music', place: 2, words: 'piano roll midi melody compose studio song write notes piano tune make music midi editor play piano' },
  { id: 'chords', title: 'Chord progression generator', category: 'music', tab: 'music', place: 3, icon: 'fx_tempo', words: 'chords progression chord guitar piano accompaniment' },
  { id: 'music', title: 'Slow down a song to practise', category: 'music', tab: 'music', place: 5, words: 'slow down song practise practice loop learn slower without changing the pitch repeat part practice guitar learn a song on piano tempo change the tempo slow down audio' },
  { id: 'metro', title: 'Metronome', category: 'music', tab: 'music', place: 6, words: 'metronome click tempo beat keep time bpm' },
  { id: 'tuner', title: 'Tuner', category: 'music', tab: 'music', place: 7, words: 'tuner guitar ukulele bass tune violin string instrument out of tune' },
  { id: 'imedit', title: 'Photo editor', category: 'image', tab: 'photos', place: 4, words: 'photo editor picture image edit photoshop photoshop alternative retouch brighten enhance photo improve filter photo enhancer unblur black and white smooth skin portrait vintage' },
  { id: 'imbg', title: 'Remove a photo background', category: 'image', tab: 'photos', place: 1, popular: 5, words: 'background remove cutout transparent png white cut out person' },
  { id: 'design', title: 'Design from a template', category: 'image', tab: 'photos', place: 2, icon: 'shape', popular: 9, words: 'canva design template instagram post birthday card invitation flyer banner story cv presentation slides resume menu restaurant youtube banner album cover certificate' },
  { id: 'aiimg', title: 'Create a picture with AI', category: 'image', tab: 'photos', place: 3, icon: 'fx_enhance', words: 'ai image generator picture art generate drawing make painting photo to cartoon text to image' },
  { id: 'aidesign', title: 'AI design generator', category: 'image', tab: 'photos', place: 19, words: 'ai design poster post instagram post with ai' },
  { id: 'psd', title: 'Open a Photoshop file', category: 'image', tab: 'photos', place: 8, icon: 'open', words: 'photoshop psd photoshop file viewer' },
  { id: 'imerase', title: 'Remove objects from photos', category: 'image', tab: 'photos', place: 11, words: 'remove object people erase magic eraser person tourist stranger blemish get rid of from photo remove text from image remove watermark from photo pimple spots scratches' },
  { id: 'imup', title: 'Upscale an image', category: 'image', tab: 'photos', place: 12, words: 'upscale enlarge image resolution sharper bigger larger photo without losing quality blurry 4k sharpen a photo unblur photo pixelated' },
  { id: 'imcompress', title: 'Compress images', category: 'image', tab: 'photos', place: 6, words: 'compress image smaller size jpg photo file too big shrink kb mb photos for email' },
  { id: 'imconvert', title: 'Convert images', category: 'image', tab: 'photos', place: 7, short: 'Convert images (HEIC, WebP…)', words: 'convert image jpg png webp heic avif photo picture change file type jpg to png' },
  { id: 'heic', title: 'HEIC to JPG', category: 'image', tab: 'photos', place: 24, words: 'heic iphone jpg photo picture open convert' },
  { id: 'webppng', title: 'WebP to PNG', category: 'image', tab: 'photos', place: 25, words: 'webp png convert photo' },
  { id: 'webpjpg', title: 'WebP to JPG', category: 'image', tab: 'photos', place: 26, words: 'webp jpg convert photo jpeg' },
  { id: 'pngjpg', title: 'PNG to JPG', category: 'image', tab: 'photos', place: 27, words: 'png jpg convert photo jpeg' },
  { id: 'resize', title: 'Resize images', category: 'image', tab: 'photos', place: 5, words: 'resize scale dimensions pixels make picture smaller bigger size photo' },
  { id: 'crop', title: 'Crop an image', category: 'image', tab: 'photos', place: 28, words: 'crop image photo cut picture edges square profile picture pfp passport photo' },
  { id: 'imtext', title: 'Add text to a photo', category: 'image', tab: 'photos', place: 29, words: 'text on photo caption words write on a picture quote' },
  { id: 'watermark', title: 'Watermark photos', category: 'image', tab: 'photos', place: 30, words: 'watermark logo protect add my logo to photos copyright name sign' },
  { id: 'meme', title: 'Meme generator', category: 'image', tab: 'photos', place: 9, icon: 'shape', words: 'meme funny picture with text caption' },
  { id: 'ocr', title: 'Copy text from an image', category: 'image', tab: 'photos', place: 10, icon: 'open', words: 'ocr text from image copy scan read text from a screenshot photo document' },
  { id: 'collage', title: 'Photo collage', category: 'image', tab: 'photos', place: 13, words: 'collage grid photos put photos side by side together several combine two pictures' },
  { id: 'poster', title: 'Poster and flyer maker', category: 'image', tab: 'photos', place: 14, words: 'poster flyer event leaflet print a4 sign' },
  { id: 'logo', title: 'Logo maker', category: 'image', tab: 'photos', place: 15, words: 'logo brand company business icon favicon' },
  { id: 'qr', title: 'QR code generator', category: 'image', tab: 'photos', place: 16, words: 'qr code barcode link website wifi' },
  { id: 'chart', title: 'Chart maker', category: 'image', tab: 'photos', place: 17, words: 'chart graph bar pie diagram data table infographic' },
  { id: 'animate', title: 'Animated post maker', category: 'image', tab: 'photos', place: 18, words: 'animated post animation moving instagram story motion' },
  { id: 'mockup', title: 'Mockup generator', category: 'image', tab: 'photos', place: 20, words: 'mockup device phone laptop t-shirt mug product frame' },
  { id: 'sky', title: 'Replace the sky', category: 'image', tab: 'photos', place: 21, words: 'sky replace clouds sunset change photo' },
  { id: 'colorize', title: 'Colourise old photos', category: 'image', tab: 'photos', place: 22, words: 'colorize colourise black white old photo restore black and white photo to colour' },
  { id: 'batchimg', title: 'Batch photo editor', category: 'image', tab: 'photos', place: 23, words: 'batch many photos edit at once whole folder all' },
];

/** The ids of those that most people look for, in their order. */
export const POPULAR_TOOLS: readonly string[] = TOOLS.filter(({ popular }) => popular)
  .sort((a, b) => a.popular! - b.popular!)
  .map(({ id }) => id);

/** Whether people find the tool by its words. */
export function isIndexed(id: string): boolean {
  // Compares the whole id exactly, with no trimming or change of case: 'tts' gives true, while
  // 'TTS' and the key of a view such as "v:" with its name give false. An id without a row is an
  // ordinary false, never an error. The answer rests on the row being there; its words aren't
  // read, and neither is whether a runner has been added, so true doesn't mean that the tool shows
  // at present. The scan walks the rows until one fits, which is cheap for a table of this size;
  // code that asks for many ids in a tight loop could build a Set once.
  return TOOLS.some((tool) => tool.id === id);
}

/**
 * Gives the name of an icon, not a drawing, and gives one for every row, so callers need no
 * fallback of their own. It reads two fields and leaves the row as it is: 'captions' has an icon
 * and yields 'cc', while 'vcut' has none and yields 'film' through its category 'video'; 'metro'
 * yields 'keys' in the same way. Code that shows a tool should ask here instead of reading icon,
 * which is undefined for many rows. The result is typed as a plain string, so a misspelt name in a
 * row passes the compiler.
 */
export function toolIcon({ icon, category }: Tool): string {
  // The operator falls back for undefined and null alone: an empty string in a row would count as
  // an icon and be returned, so a row that wants its category's icon has to leave the field out.
  // The lookup can't miss, because category is typed as a key of this very object. As it happens
  // on each call and nothing is copied into the rows, changing an icon in TOOL_CATEGORIES reaches
  // all tools without one of their own: a new name for 'image' would show for 'crop' and 'sky',
  // but not for 'psd', which has 'open'.
  return icon ?? TOOL_CATEGORIES[category].icon;
}

/** For code outside the editor. */
export const UX_TOOLS = TOOLS.map(({ id, title, category, words }) => [id, title, category, words] as const);
