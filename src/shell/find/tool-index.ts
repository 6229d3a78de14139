/** Every tool of the program: what the start page lists and the tool search finds. */

/** In the order in which the search lists them. */
export const TOOL_CATEGORIES = {
  video: { name: 'Video', icon: 'film' },
  audio: { name: 'Audio', icon: 'wave' },
  music: { name: 'Music', icon: 'keys' },
  image: { name: 'Image', icon: 'image' },
} as const;

export type ToolCategory = keyof typeof TOOL_CATEGORIES;

/** The keywords are what people type: single words, and whole phrases where the order of the words tells the tool. */
export type ToolEntry = readonly [id: string, title: string, category: ToolCategory, keywords: string];

// biome-ignore format: one row, one line
export const UX_TOOLS: readonly ToolEntry[] = [
  ['viral', 'Make a ranking or quiz short', 'video', 'ranking top 5 10 tier list quiz guess would you rather shorts reels tiktok viral best worst countdown'],
  ['text2video', 'Make a video from text', 'video', 'text to video ai prompt script generate faceless write article story idea'],
  ['auto', 'Edit a video automatically', 'video', 'automatic auto edit capcut magic let by itself for me montage'],
  ['captions', 'Add captions to a video', 'video', 'subtitles captions srt text words automatic burn subtitle transcription words on screen subtitle generator transcribe closed'],
  ['clips', 'Long video to short clips', 'video', 'shorts reels tiktok clips highlights long podcast repurpose cut into parts best moments viral clip'],
  ['pauses', 'Cut pauses from a video', 'video', 'silence silent gaps jump cut ums remove dead air shorten'],
  ['vcut', 'Cut and trim a video', 'video', 'trim cut split video shorten cutter trimmer part out scene beginning end off shorten a video'],
  ['addmusic', 'Add music to a video', 'video', 'background music song soundtrack video put add a song to my video mp3 audio'],
  ['thumb', 'Thumbnail maker', 'video', 'thumbnail youtube cover picture preview'],
  ['record', 'Record your screen', 'video', 'screen recorder webcam camera record capture capture my screen desktop tutorial lecture recording with sound'],
  ['dub', 'Translate a video (dubbing)', 'video', 'translate dubbing language dub voice spanish english other foreign'],
  ['visualizer', 'Audio visualizer video', 'video', 'visualizer waveform spectrum music video podcast audiogram moving wave'],
  ['gif', 'Turn a video into a GIF', 'video', 'gif animated video to gif mp4 loop meme gif maker'],
  ['slowmo', 'Smooth slow motion', 'video', 'slow motion slowmo frames smoother fps'],
  ['upscale', 'Upscale a video', 'video', '4k hd 1080p resolution sharper quality upscale enhance blurry sharp sharpen low'],
  ['stab', 'Stabilise shaky video', 'video', 'stabilize stabilise shaky shake steady wobbly footage handheld video stabilizer'],
  ['bg', 'Remove a video background', 'video', 'background remove green screen chroma video replace greenscreen blur chroma key'],
  ['blur', 'Blur faces in a video', 'video', 'blur face faces privacy anonymize hide person licence plate censor pixelate'],
  ['vcompress', 'Compress a video', 'video', 'compress smaller size shrink reduce discord email whatsapp too big large file send upload mb video compressor'],
  ['vconvert', 'Convert a video', 'video', 'convert mov mp4 webm avi mkv format mov to mp4 mkv to mp4 converter change'],
  ['vmerge', 'Merge videos', 'video', 'merge join combine videos put two videos together clips one after another stitch'],
  ['vcrop', 'Crop a video', 'video', 'crop video frame vertical square cut off edges black bars tiktok reels aspect ratio'],
  ['vrotate', 'Rotate or flip a video', 'video', 'rotate flip mirror video sideways turn upside down wrong way upright'],
  ['vspeed', 'Speed up or slow down a video', 'video', 'speed fast faster slow timelapse video faster time lapse slower double'],
  ['vmute', 'Remove the sound from a video', 'video', 'mute remove sound audio silent video take off without sound'],
  ['vreverse', 'Reverse a video', 'video', 'reverse backwards rewind play backward reverse a clip'],
  ['video', 'Audio from video (MP4 to MP3)', 'audio', 'extract audio mp4 to mp3 sound from video rip get youtube mp4 to wav convert video to mp3'],
  ['enhance', 'Enhance voice', 'audio', 'voice clear podcast studio sound quality improve better clean up a recording echo muffled unclear speech interview make sound better fix bad audio remove echo remove reverb'],
  ['nr', 'Remove noise', 'audio', 'noise background hiss denoise clean static get rid of wind noise fan traffic street air conditioner recording reduction removal dog barks reduce hiss crackling'],
  ['vocal', 'Remove vocals', 'audio', 'vocals instrumental acapella singing remove voice singer voice from song lyrics vocal remover karaoke'],
  ['stems', 'Split a song into stems', 'audio', 'stems vocals drums bass guitar separate split isolate extract separate singer instrument piano remove background music from a video'],
  ['hum', 'Remove hum and buzz', 'audio', 'hum buzz electrical 50hz 60hz buzzing humming mains cable ground remove noise in my recording'],
  ['loud', 'Match loudness', 'audio', 'loudness lufs volume normalize louder quieter youtube spotify too quiet turn up the volume loud level recording boost amplify even soft normalise audio lower the volume master a song mastering'],
  ['voice', 'Voice changer', 'audio', 'voice changer robot chipmunk deep alien sound like a robot monster child man woman funny disguise'],
  ['tts', 'Text to speech', 'audio', 'speech voice read aloud voiceover narration ai text out loud reader talking ai voice generator audiobook'],
  ['transcribe', 'Transcribe audio to text', 'audio', 'transcribe speech to text transcript dictation type out write down interview lecture meeting notes mp3 to text'],
  ['transcript', 'Edit audio by editing text', 'audio', 'descript transcript text edit words podcast by text word speech to text mp3 to text turn a podcast into text'],
  ['cut', 'Cut audio', 'audio', 'trim cut audio song mp3 shorten mp3 cutter trimmer part out of song split file recording chop up cut off the start of a song intro voice memo'],
  ['join', 'Join audio files', 'audio', 'merge combine join audio songs put two songs together one after another merger combine mp3 joiner stitch'],
  ['mix', 'Mix tracks', 'audio', 'multitrack mix tracks layers several instruments over each other overlay voice over music at the same time dj mashup duet two songs ducking lower music when talking pan left right'],
  ['convert', 'Convert audio', 'audio', 'mp3 wav m4a flac ogg convert format wav to mp3 m4a to mp3 flac to mp3 ogg to mp3 mp3 to wav converter change file type aac to mp3 wma opus convertor compress mp3 smaller voice memo to mp3 audio file size stereo to mono'],
  ['ring', 'Make a ringtone', 'audio', 'ringtone iphone android m4r phone call tone turn a song into a ringtone youtube'],
  ['batch', 'Batch process audio', 'audio', 'batch many files bulk whole folder recordings at once several convert to mp3'],
  ['mic', 'Record your voice', 'audio', 'record voice microphone mic recorder podcast voiceover memo record audio guitar dictaphone recording voice over'],
  ['sounds', 'Free sound effects and music', 'audio', 'sound effects sfx music free library royalty whoosh laugh clap stock download free music for videos rain nature podcast intro music'],
  ['tone', 'Tone generator', 'audio', 'tone generator frequency hz sine beep test pitch hearing'],
  ['noise', 'White noise generator', 'audio', 'white noise pink brown sleep rain relax ocean calm sleep sounds rain sound'],
  ['speed', 'Slowed and reverb', 'music', 'slowed reverb nightcore sped up slow down faster speed up a song'],
  ['tune', 'Auto-tune', 'music', 'autotune auto tune pitch correction fix singing out of tune off key vocals t-pain vocal tuner autotune my voice'],
  ['pitch', 'Change the pitch', 'music', 'pitch shift higher lower key change transpose semitone octave raise lower a song pitch changer voice deeper'],
  ['karaoke', 'Karaoke version of a song', 'music', 'karaoke instrumental sing along without vocals singer backing track maker'],
  ['bpm', 'BPM and key finder', 'music', 'tempo key bpm detect how fast is this song what beats per minute'],
  ['beats', 'Beat maker', 'music', 'beat drum machine drums hip hop rap trap rhythm loop make music beat for my lyrics pattern'],
  ['keys', 'Piano roll and MIDI', 'music', 'piano roll midi melody compose studio song write notes piano tune make music midi editor play piano'],
  ['chords', 'Chord progression generator', 'music', 'chords progression chord guitar piano accompaniment'],
  ['music', 'Slow down a song to practise', 'music', 'slow down song practise practice loop learn slower without changing the pitch repeat part practice guitar learn a song on piano tempo change the tempo slow down audio'],
  ['metro', 'Metronome', 'music', 'metronome click tempo beat keep time bpm'],
  ['tuner', 'Tuner', 'music', 'tuner guitar ukulele bass tune violin string instrument out of tune'],
  ['imedit', 'Photo editor', 'image', 'photo editor picture image edit photoshop photoshop alternative retouch brighten enhance photo improve filter photo enhancer unblur black and white smooth skin portrait vintage'],
  ['imbg', 'Remove a photo background', 'image', 'background remove cutout transparent png white cut out person'],
  ['design', 'Design from a template', 'image', 'canva design template instagram post birthday card invitation flyer banner story cv presentation slides resume menu restaurant youtube banner album cover certificate'],
  ['aiimg', 'Create a picture with AI', 'image', 'ai image generator picture art generate drawing make painting photo to cartoon text to image'],
  ['aidesign', 'AI design generator', 'image', 'ai design poster post instagram post with ai'],
  ['psd', 'Open a Photoshop file', 'image', 'photoshop psd photoshop file viewer'],
  ['imerase', 'Remove objects from photos', 'image', 'remove object people erase magic eraser person tourist stranger blemish get rid of from photo remove text from image remove watermark from photo pimple spots scratches'],
  ['imup', 'Upscale an image', 'image', 'upscale enlarge image resolution sharper bigger larger photo without losing quality blurry 4k sharpen a photo unblur photo pixelated'],
  ['imcompress', 'Compress images', 'image', 'compress image smaller size jpg photo file too big shrink kb mb photos for email'],
  ['imconvert', 'Convert images', 'image', 'convert image jpg png webp heic avif photo picture change file type jpg to png'],
  ['heic', 'HEIC to JPG', 'image', 'heic iphone jpg photo picture open convert'],
  ['webppng', 'WebP to PNG', 'image', 'webp png convert photo'],
  ['webpjpg', 'WebP to JPG', 'image', 'webp jpg convert photo jpeg'],
  ['pngjpg', 'PNG to JPG', 'image', 'png jpg convert photo jpeg'],
  ['resize', 'Resize images', 'image', 'resize scale dimensions pixels make picture smaller bigger size photo'],
  ['crop', 'Crop an image', 'image', 'crop image photo cut picture edges square profile picture pfp passport photo'],
  ['imtext', 'Add text to a photo', 'image', 'text on photo caption words write on a picture quote'],
  ['watermark', 'Watermark photos', 'image', 'watermark logo protect add my logo to photos copyright name sign'],
  ['meme', 'Meme generator', 'image', 'meme funny picture with text caption'],
  ['ocr', 'Copy text from an image', 'image', 'ocr text from image copy scan read text from a screenshot photo document'],
  ['collage', 'Photo collage', 'image', 'collage grid photos put photos side by side together several combine two pictures'],
  ['poster', 'Poster and flyer maker', 'image', 'poster flyer event leaflet print a4 sign'],
  ['logo', 'Logo maker', 'image', 'logo brand company business icon favicon'],
  ['qr', 'QR code generator', 'image', 'qr code barcode link website wifi'],
  ['chart', 'Chart maker', 'image', 'chart graph bar pie diagram data table infographic'],
  ['animate', 'Animated post maker', 'image', 'animated post animation moving instagram story motion'],
  ['mockup', 'Mockup generator', 'image', 'mockup device phone laptop t-shirt mug product frame'],
  ['sky', 'Replace the sky', 'image', 'sky replace clouds sunset change photo'],
  ['colorize', 'Colourise old photos', 'image', 'colorize colourise black white old photo restore black and white photo to colour'],
  ['batchimg', 'Batch photo editor', 'image', 'batch many photos edit at once whole folder all'],
];

/** Whether people find the tool by these words. */
export function isIndexed(id: string): boolean {
  return UX_TOOLS.some(([known]) => known === id);
}

/** Tools with an icon of their own; the others show their category's. */
const OWN_ICONS: Readonly<Record<string, string>> = {
  enhance: 'fx_enhance',
  nr: 'fx_nr',
  vocal: 'fx_vocal',
  stems: 'fx_stems',
  tts: 'tts',
  sounds: 'fx_pitch',
  auto: 'fx_enhance',
  record: 'screen',
  thumb: 'camera',
  imbg: 'image',
  design: 'shape',
  aiimg: 'fx_enhance',
  psd: 'open',
  dub: 'globe',
  cut: 'cut',
  join: 'join',
  mix: 'mix',
  batch: 'batch',
  ring: 'ring',
  convert: 'convert',
  video: 'wave',
  loud: 'fx_loud',
  bpm: 'fx_tempo',
  clips: 'clips',
  pauses: 'silence',
  captions: 'cc',
  transcribe: 'cc',
  voice: 'fx_pitch',
  vcompress: 'batch',
  vconvert: 'convert',
  vmerge: 'join',
  visualizer: 'wave',
  imcompress: 'image',
  imconvert: 'image',
  resize: 'image',
  ocr: 'open',
  meme: 'shape',
  chords: 'fx_tempo',
  noise: 'wave',
  text2video: 'fx_enhance',
  viral: 'bolt',
};

export function toolIcon(id: string, category: ToolCategory): string {
  return OWN_ICONS[id] ?? TOOL_CATEGORIES[category].icon;
}

/** Shorter titles for the start page's grid. */
const GRID_TITLES: Readonly<Record<string, string>> = {
  join: 'Join files',
  batch: 'Batch process',
  video: 'Audio from video',
  imconvert: 'Convert images (HEIC, WebP…)',
};

export function gridTitle(id: string, title: string): string {
  return GRID_TITLES[id] ?? title;
}

export const POPULAR_TOOLS: readonly string[] = [
  'text2video',
  'viral',
  'captions',
  'nr',
  'imbg',
  'vcompress',
  'vocal',
  'enhance',
  'design',
  'tts',
];
