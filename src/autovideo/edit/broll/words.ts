/** Words that say nothing about what could be seen. No keyword is taken from either list. */

const list = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/));

/** What holds English sentences together, what people say while they think, and when things happen. */
export const BROLL_STOP_WORDS = list(`
  a an the this that these those of in on at to for from by with without within into onto upon over under above below
  between among through during before after since until while about against around across along behind beside besides
  beyond near toward towards off out up down back away ahead forward apart
  together inside outside alone and or but nor so yet if then else than as because although though unless
  whether whereas i me my mine myself you your yours yourself yourselves he him his himself she her hers herself it its
  itself we us our ours ourselves they them their theirs themselves who whom whose which what where when why how am is
  are was were be been being do does did done doing have has had having can could will would shall should may might must
  ought cannot can't couldn't won't wouldn't shouldn't don't doesn't didn't isn't aren't wasn't weren't haven't hasn't
  hadn't i'm i've i'll i'd you're you've you'll you'd he's she's it's it'll we're we've we'll we'd they're they've they'll
  they'd that's there's here's what's let's who's where's how's not no yes yeah yep nope okay ok oh um uh hmm well like
  just very really quite rather too also even only still already again ever never always often sometimes usually maybe
  perhaps probably actually basically literally simply exactly totally definitely certainly absolutely obviously
  honestly seriously anyway anyways however therefore otherwise instead meanwhile here there everywhere anywhere
  somewhere nowhere now today tonight tomorrow yesterday soon later once twice both each every either neither all any
  some none most more less least much many few little own same such other another others anyone everyone someone nobody
  everybody somebody anybody nothing something anything everything one two three four five six seven eight nine ten
  hundred thousand million first second third last next`);

/** Verbs that nobody can film, adjectives that fit everything, and what people say about their own videos. */
export const BROLL_WEAK_WORDS = list(`
  add adds added allow allows allowed appear appears appeared apply applies applied ask asks asked become becomes became
  begin begins began begun believe believes believed bring brings brought build builds built call calls called care cares
  cared cause causes caused change changes changed check checks checked choose chooses chose chosen come comes came
  consider considers considered contain contains contained continue continues continued cost costs create creates created
  decide decides decided describe describes described develop develops developed end ends ended enjoy enjoys enjoyed
  expect expects expected explain explains explained fail fails failed feel feels felt figure figures figured fill fills
  filled find finds found finish finishes finished follow follows followed forget forgets forgot forgotten gave get gets
  got gotten give gives given goes gone gonna gotta guess guesses guessed happen happens happened hate hates hated hear
  hears heard help helps helped hold holds held hope hopes hoped imagine imagines imagined improve improves improved
  include includes included increase increases increased keep keeps kept kind kinds knew know knows known lead leads
  learn learns learned learnt leave leaves left lets listen listens listened look looks looked lose loses lost love loves
  loved made make makes manage manages managed matter matters mean means meant mention mentions mentioned mind minds miss
  misses missed move moves moved need needs needed notice notices noticed offer offers offered open opens opened pick
  picks picked prefer prefers preferred prove proves proved provide provides provided pull pulls pulled push pushes pushed
  puts reach reaches reached read reads realise realised realize realized reason reasons receive received recommend
  recommended remain remains remember remembers remembered remove removes removed require requires required said save
  saves saved says saying seem seems seemed seen sees send sends sent sets share shares shared show shows showed shown
  sort sorts sound sounds speak speaks spoke spoken spend spends spent stand stands stood start starts started stay stays
  stayed stop stops stopped suggest suggests suggested suppose supposed take takes taken talk talks talked tell tells told
  thank thanks thanked thing things think thinks thought took tried tries turn turns turned understand understands
  understood used uses using wait waits waited want wants wanted wanna went wish wishes wished wonder wondered work works
  worked worry worries worried write writes wrote written
  able amazing awesome awful available average bad basic beautiful best better big bigger biggest bright clear common
  complete cool correct crazy current decent different difficult easier easiest easy entire excellent extra fair famous
  fast favorite favourite final fine free fresh full funny general good great greatest half happy hard harder high higher
  huge important incredible insane interesting large larger likely long longer lovely main major nice normal obvious
  perfect personal pleasant plenty popular possible pretty proper quick quickly random ready real recent regular right
  similar simple single slow small smaller smart special specific strange strong super sure terrible tiny total true
  typical unique useful usual weird whole wonderful worst worth wrong young
  amount answer answers area aspect bits case cases chance detail details difference example examples fact facts folks
  guys idea ideas instance issue issues item items level lots option options part parts people person piece pieces place
  places point points problem problems question questions result results side sides situation step steps story stuff
  style term terms topic topics type types version versions way ways word words
  afternoon ago century date dates day days decade early evening hour hours late lately minute minutes moment moments
  month months morning period recently seconds time times week weekend weeks year years
  channel channels click comment comments episode hello link links subscribe subscribed subscriber subscribers video
  videos viewer viewers watch watched welcome`);
