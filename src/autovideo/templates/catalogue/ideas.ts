/** What ready-made videos can be about. Each idea comes in every style. */

export interface TemplateIdea {
  /**
   * Taken from the key of BY_CATEGORY, not from the line itself. styled copies it to the template,
   * videoTemplateCategories shows it as a chip, and findTemplates compares the chosen chip with it
   * exactly, so capitals and spaces count, as in "Real estate". ALSO_CALLED looks it up as well:
   * if the Food key were renamed there alone, a search for "restaurant" would lose the help of
   * that entry. A key called "All" or "Trending" would appear twice among the chips, because the
   * Set there only removes doubles among the ideas.
   */
  cat: string;
  /**
   * The same for all templates made from the idea, so seven entries share one name and the name of
   * the style tells them apart. findTemplates looks here in its first round, which puts a match
   * ahead of one that only the search words give. The id doesn't contain it, so rewording a name
   * leaves the ids as they are.
   */
  name: string;
  /** Finds free clips. The first word alone must do, too. */
  q: string;
  /**
   * The opening text, shown from second 0, and also the title of the preview. Through that title
   * findTemplates searches it together with the name: "Packing light" opens with "One bag, two
   * weeks", so "bag" finds it among the first matches. It must not be empty, because textsOf drops
   * an empty middle or last text but adds this one unconditionally, and the preview would have no
   * words either.
   */
  first: string;
  /** May be empty. */
  middle: string;
  /**
   * The closing text, which textsOf starts 2.4 seconds before the end and shows for 2.3. When it
   * is empty, the video simply has no closing text. Neither this nor the middle text is searched
   * by findTemplates: "Good morning, Vienna" closes the night train idea, yet "Vienna" doesn't
   * find it. A word that people should be able to search for belongs in the name, the first text
   * or the search words.
   */
  last: string;
  /** A key of the library's music. */
  music: string;
}

/** One idea a line: name, search words, first, middle and last text, music. */
const BY_CATEGORY: Readonly<Record<string, string>> = {
  Social: `
    Get to know me | portrait smile | Get to know me | Three things, ten seconds | Now tell me yours | pop
    Week in clips | friends laughing | My week in clips | | See you next Sunday | lofi-v2
    Photo dump | camera photos | Photo dump | Blurry ones included | Which one is your favourite? | bright
    New post is up | smartphone hand | New post is up | It took me all week | Link in my bio | edm-v1
    Giveaway | gift box | Giveaway time | Follow, like, tag a friend | Ends Sunday at midnight | funk-v2
    Ask me anything | microphone | Ask me anything | Leave a question below | Answers on Friday | hiphop
    Thank you, 10,000 | confetti | 10,000 of you | | Thank you for being here | future
    Story time | campfire night | Story time | It only gets stranger | Part two tomorrow | suspense-v1
    Behind the camera | camera filming | Behind the camera | | This is what it really looks like | lofi-v4
    Unpopular opinion | coffee talk | Unpopular opinion | Hear me out | Agree or not? | trap-v2
    Outfit of the day | fashion outfit | Outfit of the day | | Keep it or change it? | house-v1
    Live tonight | laptop desk lights | Live tonight | 8 pm, bring snacks | See you there | synthwave
    Best friends | friends beach | People I’d call at 3 am | | Tag yours | pop-v3
    Fresh start | sunrise window | Fresh start | New month, new list | Day one is today | bright-v2
    You decide | friends talking | This one or that one? | Vote in the comments | Results tomorrow | chip
    Things I love lately | flowers table | Things I love lately | | What should I try next? | acoustic-v1
    Reply to a comment | smartphone typing | You asked, I answer | | Keep the questions coming | hiphop-v3
    One year ago | calendar memories | One year ago today | So much has changed | What a year | piano-v2
    Small wins | coffee notebook | Small wins only | | What was yours today? | lofi-v5
    Room tour | bedroom cozy | Welcome to my room | | Which corner would you steal? | lofi
    Night out | city night lights | One night in the city | | Worth being tired for | house-v4`,
  Business: `
    Grand opening | shop front | We’re open | Come in and say hello | Saturday from 10 am | bright
    Meet the team | team office | Meet the team | And the office dog | The people behind your order | corporate
    New in the shop | shelf product | New in the shop | Only a few of each | Come and see it | pop-v1
    How it’s made | workshop hands | Made by hand | From first cut to last polish | Order yours today | acoustic
    Weekend sale | shopping bags | Weekend sale | 20% off everything | Until Sunday evening | funk
    Customer story | customer happy | “I’d come back any time” | | Thank you, Maria | piano-v1
    Three reasons to try us | handshake office | Three reasons to try us | Quick, fair and close to you | Book a first visit | corporate-v2
    We’re hiring | office laptop | We’re hiring | Could it be you? | Write to us today | bright-v3
    Product launch | product studio light | It’s here | Smaller, lighter, better | Available now | edm
    Behind the counter | bakery morning | Behind the counter | | Open every day from 7 | jazz
    Free delivery | parcel delivery | We bring it to you | | Free delivery this week | pop-v4
    Five years of us | celebration office | Five years of us | From one desk to twelve people | Thank you for every order | corporate-v3
    Packing your order | package box | Packing your order | Wrapped by hand | On its way tomorrow | lofi-v1
    Before we open | cafe chairs | 6 am, before we open | | Coffee’s ready at 8 | jazz-v2
    Ask the expert | advisor meeting | Ask the expert | One question, one minute | Send us yours | corporate-v1
    New opening hours | door open sign | New opening hours | Now open on Mondays, too | See you soon | bright-v5
    Gift cards | gift ribbon | Can’t decide? | | Give them a gift card | acoustic-v3
    Our workshop | carpenter wood | A look into our workshop | | Visit us on Friday | country
    Season finale | autumn shop window | Last pieces of the season | Up to half price | When it’s gone, it’s gone | house`,
  Lifestyle: `
    Morning routine | morning coffee | My morning routine | No phone before coffee | Have a good one | lofi
    Sunday reset | laundry home | Sunday reset | Sheets, floors, fridge | Ready for the week | ambient
    Night routine | candle bedroom | Winding down | Phone in another room | Sleep well | zen
    Desk makeover | desk setup | Desk makeover | Two hours, one lamp, no mess | Worth it? | lofi-v3
    Plant care | plants home | Plant day | Water, light, a kind word | How are yours doing? | bossa
    Thrift finds | clothes market | Thrift finds | | All of this for €18 | funk-v1
    Slow living | window tea | Doing less today | | And that’s fine | ambient-v1
    What I read this month | books reading | What I read this month | | Your turn: one book I need | piano
    A rainy day in | rain window | A rainy day in | | Stay dry | lofi-v5
    Capsule wardrobe | fashion clothes rack | Ten pieces, 30 outfits | | Save this for packing | house-v2
    Declutter with me | boxes home | Declutter with me | One bag, one drawer, one song | Feels lighter already | bright-v1
    City walk | city walking | A walk with no plan | | Where should I go next? | jazz-v1
    Moving day | moving boxes | Moving day | | First night in the new place | pop-v2
    Self-care evening | spa candles | An evening just for me | | You deserve one, too | zen-v1
    Film look | camera street | A day on film | | 36 pictures, no second try | acoustic-v2`,
  Food: `
    Five-minute breakfast | breakfast table | Breakfast in five | Eggs, toast, done | Enjoy | bright
    Pasta night | pasta dish | Pasta night | Salt the water like the sea | Second helping? | bossa-v1
    Best burger in town | burger fries | The best burger in town? | | Tell me where to go next | funk
    Coffee at home | coffee cup | Better coffee at home | Grind it fresh, pour it slowly | Cheers | jazz
    Cake for a friend | cake baking | A cake from scratch | | Happy birthday, Sam | acoustic
    Market haul | vegetables market | Saturday market | Whatever looks good today | Soup it is | country-v1
    Street food tour | street food | Street food tour | Six stands, one evening | I’m never cooking again | afro
    Healthy lunch boxes | lunch box vegetables | Lunch for the whole week | | Sunday cooking pays off | bright-v4
    Pizza Friday | pizza oven | Pizza Friday | Hot stone, ninety seconds | Who’s coming over? | funk-v3
    Ice cream weather | ice cream | Ice cream weather | | One more scoop | tropical
    Today’s special | restaurant plate | Today’s special | Until it’s gone | A table for two? | jazz-v3
    Grandma’s recipe | cooking family | Grandma’s recipe | She never measured anything | Almost as good as hers | acoustic-v4
    Barbecue season | barbecue grill | Barbecue season | | Bring a salad | country`,
  Travel: `
    Weekend away | mountain lake | Weekend away | Two days, one small bag | Back on Monday, sadly | acoustic
    Road trip | road car | Road trip | Windows down, music up | The long way home | synthwave-v1
    Under the stars | stars tent | Under the stars | No signal, no plans | Good night | ambient
    Hidden lakes | lake forest | Hidden lakes | | Don’t tell everyone | piano-v3
    Three days in Lisbon | lisbon street | Three days in Lisbon | Trams, tiles and custard tarts | Até logo | bossa
    Beach day | beach waves | Beach day | | Sand everywhere, no regrets | tropical-v1
    Packing light | suitcase clothes | One bag, two weeks | | Save this for your next trip | lofi-v2
    Night train | train window | The night train | Fall asleep here, wake up there | Good morning, Vienna | jazz-v2
    City in 24 hours | city skyline | 24 hours, one city | | Where next? | house
    Island hopping | island boat | Island hopping | Five islands, one small boat | Take me back | tropical
    Places to see once | landscape sunrise | Places to see once | | Which one first? | epic-v1
    Solo trip | backpack hiking | My first trip alone | Nervous for about an hour | Do it | future-v1
    Mountain hut | mountain cabin | Up to the mountain hut | | The soup was worth it | country-v2
    Airport diary | airport plane | Gate 22, 6:10 am | | Next stop: the sea | lofi-v4
    Winter escape | snow cabin | Winter escape | | Hot chocolate, no emails | cine`,
  Fitness: `
    Leg day | gym squat | Leg day | | Stairs tomorrow: no | phonk
    Ten-minute workout | workout home | Ten minutes, no excuses | 40 seconds on, 20 off | Same time tomorrow? | edm
    First 5K | running park | My first 5K | Slow counts | 32 minutes and proud | rock
    Morning yoga | yoga sunrise | Breathe in | | Have a calm day | zen
    Progress check | gym mirror | Three months in | | Keep showing up | trap
    Boxing session | boxing gloves | Round one | | Hands up, chin down | drill
    Swim with me | swimming pool | 5:45, the pool is empty | | Best part of my day | house-v3
    Stretch it out | stretching mat | Sat all day? | Three stretches for your back | Your back says thanks | ambient-v2
    Bike to work | bicycle city | A month by bike | | No more traffic jams | rock-v1
    New class | class fitness | New class | Every Tuesday at 7 pm | First time is free | future-v2
    Home gym tour | dumbbells home | A gym in two square metres | | What would you add? | hiphop-v2
    Climbing day | climbing wall | One more try | | Got it | phonk-v1`,
  Events: `
    Save the date | wedding rings | Save the date | We’re getting married | 14 June, by the lake | romantic
    Happy birthday | birthday cake | Happy birthday | Make a wish | Here’s to the next one | funk
    Party invitation | party lights | You’re invited | Saturday, 8 pm, our place | Bring someone you like | house
    Wedding thank-you | wedding flowers | Thank you for coming | | With love, Anna and Leo | romantic-v1
    Concert night | concert crowd | Doors open at 7 | | Hear you there | rock
    Graduation | graduation caps | We did it | Four years, a lot of coffee | What’s next? | epic
    Baby shower | baby clothes | Someone small is coming | | See you on Sunday | kids
    Garage sale | market flea | Garage sale | Everything must find a home | Saturday from 9 | country-v3
    Street festival | festival street | The street is ours | Music, food and dancing | This weekend | reggaeton
    Team day out | team outdoors | Team day out | | Same again next year? | pop-v5
    Charity run | runners people | Running for a good cause | Every kilometre counts | Join us | bright-v6
    Anniversary | couple dinner | Ten years of us | | I’d say yes again | piano
    Open day | school hallway | Open day | Look around, ask anything | Friday, 3 to 6 pm | corporate
    Farewell | friends hug | We’ll miss you | | Don’t be a stranger | acoustic-v5`,
  Gaming: `
    Stream starts soon | gaming setup | Starting soon | Grab a drink | Here we go | synthwave
    Best moments | gaming headset | Best moments | And one terrible one | Follow for more | edm-v2
    New setup | gaming desk lights | New setup | | Rate it out of 10 | future
    Boss fight | gaming screen | Try number 47 | So close | Finally | epic-v2
    Game night | controller friends | Game night | Loser does the dishes | Rematch? | chip-v1
    Speedrun | gaming keyboard | Can I beat 20 minutes? | | New personal best | chip
    Tournament day | esports arena | Tournament day | Sixteen teams, one cup | Good game | drill-v1
    Retro corner | arcade machine | One more coin | | What was your first game? | chip-v3
    Patch notes | gaming monitor | What’s new in this update | | Buff or nerf? | phonk-v2`,
  Education: `
    Word of the day | dictionary book | Word of the day | Use it once before tonight | See you tomorrow | lofi
    Explained in 15 seconds | blackboard chalk | Explained in 15 seconds | | Now you know | bright
    Study with me | study desk | Study with me | 25 minutes, then a break | You did it | lofi-v1
    History minute | museum history | On this day | | Follow for one a day | cine-v1
    Science at home | science experiment | Try this at home | Vinegar, soda, stand back | Why does it work? | kids-v1
    Language tip | language notebook | Don’t translate | Learn whole phrases | Say it out loud once | bossa-v2
    Exam week | library books | Exam week | | Sleep is studying, too | lofi-v3
    Book summary | book pages | One book, three ideas | | Read it if you have a weekend | piano-v4
    Maths trick | calculator paper | Times 11, in your head | | Send this to a student | chip-v2
    New course | classroom laptop | New course | Start any time | First lesson is free | corporate-v4`,
  'Real estate': `
    Just listed | house exterior | Just listed | Three bedrooms, one big garden | Book a viewing | piano
    Apartment tour | apartment interior | Come on in | | Could you live here? | house-v5
    Open house | house door | Open house | Sunday, 11 am to 1 pm | See you there | acoustic
    Just sold | keys house | Sold | | Yours could be next | bright-v2
    Kitchen first | kitchen modern | It starts with the kitchen | | See the rest on our site | jazz
    Neighbourhood guide | neighborhood street | What’s around the corner | Park, bakery, school | Five minutes on foot | lofi-v4`,
  Holidays: `
    Merry Christmas | christmas tree | Merry Christmas | Warm, bright and loud | From our home to yours | xmas
    Happy New Year | fireworks night | Happy New Year | Three, two, one | Make it a good one | edm
    Christmas market | christmas market | Christmas market | | One more mulled wine | xmas-v1
    Halloween night | halloween pumpkin | Halloween night | Don’t open the door | Sweet dreams | suspense
    Valentine’s Day | valentine roses | For my favourite person | | Be mine? | romantic-v2
    Easter brunch | easter eggs | Happy Easter | 24 eggs, one big garden | Found them all? | kids-v2
    Mother’s Day | mother flowers | For the best mum | | I love you | piano-v1
    Father’s Day | father child | Thanks, Dad | For every lift, joke and repair | Happy Father’s Day | acoustic-v1
    Thanksgiving table | thanksgiving dinner | What we’re thankful for | | Save room for pie | country
    Diwali lights | diwali lamps | Happy Diwali | | Light, sweets and family | afro-v1
    Eid greetings | eid lanterns | Eid Mubarak | | With love from all of us | ambient-v3
    Lunar New Year | lanterns red | Happy Lunar New Year | | Luck, health and dumplings | future-v3
    Hanukkah | menorah candles | Happy Hanukkah | | Eight nights of light | acoustic-v2
    Summer holidays | summer sea | School’s out | | See you in September | tropical-v2
    First snow | snow forest | First snow | | Hot chocolate, anyone? | xmas-v2`,
  Music: `
    New single | music studio | New single | Out this Friday | Listen now | future
    Tour dates | concert stage | We’re on the road | | Tickets in bio | rock
    Studio diary | studio microphone | Day 12 in the studio | | Turn it up | hiphop-v1
    Acoustic session | guitar acoustic | One take, one guitar | | Which song next? | acoustic-v3
    DJ set | dj club | Friday, midnight | | Wear good shoes | house
    Beat of the week | drums music | Made this in an hour | Wait for the drop | Who’s rapping on this? | trap-v1
    Vinyl Sunday | vinyl record | Vinyl Sunday | | Side B is better | jazz-v4
    First gig | singer stage | Our first gig | Eleven people and a dog | Best night ever | rock-v2`,
  Nature: `
    Golden hour | sunset field | Golden hour | | No filter needed | ambient
    Into the woods | forest path | Into the woods | | Leave only footprints | cine
    Ocean calm | ocean waves | Listen to this | | Breathe out | zen-v2
    Wild and small | butterfly flower | Look closer | | So much is going on | piano-v2
    Spring is here | flowers spring | Spring is here | | Finally | bossa-v3
    Above the clouds | mountain clouds | Above the clouds | Up at four, worth it | Good morning | epic
    Birds of the garden | birds garden | Who lives in my garden? | | Can you name all five? | acoustic-v4
    Autumn colours | autumn leaves | Autumn, slowly | | Crunch, crunch | piano-v3`,
  Family: `
    Family day out | family park | Family day out | Mud, sun, ice cream | Everybody slept in the car | acoustic
    Baby’s first year | baby smile | Your first year | So many firsts | Happy birthday, little one | kids
    First day of school | school child backpack | First day of school | New shoes, big backpack | They grow so fast | piano
    Grandparents | grandparents family | Stories from Grandma | | Call yours today | acoustic-v5
    Sibling love | children playing | Partners in crime | | Mostly friends | kids-v3
    Home movie | family home | Home movie, 2026 | | The little things | piano-v4`,
  Sports: `
    Match day | football stadium | Match day | Kick-off at 3 | Come on, you reds | epic
    Goal of the month | football goal | Goal of the month | | Watch it again | phonk
    Training camp | training athletes | Nobody sees this part | | The season starts here | drill
    Skate session | skateboard park | Landed it | After 63 tries | Same spot tomorrow | hiphop-v4
    Surf report | surf waves | Up before the sun | | Two metres and clean | tropical-v3
    Season highlights | basketball game | Our season | Nine wins, one family | See you in autumn | rock-v3`,
  Pets: `
    A day with my dog | dog walking | A day with my dog | Walk, nap, snack, repeat | Good boy | funk-v4
    Cat logic | cat home | Cat logic | | She owns this house | jazz-v5
    New puppy | puppy cute | Meet Biscuit | Eight weeks old, zero manners | Welcome home | kids-v4
    Adopt me | dog shelter | Looking for a sofa | | Come and meet me | acoustic-v2`,
};

/**
 * Position alone decides what a part means, so an idea without a middle text still needs both bars
 * around the gap. "Week in clips | friends laughing | My week in clips | | See you next Sunday |
 * lofi-v2" has six parts, the fourth empty. With one bar less, "See you next Sunday" would become
 * the middle text, "lofi-v2" the last text, and the music would be empty. There is no way to
 * escape a bar, so no text can contain one, and whatever follows a sixth part is dropped.
 */
function readIdea(cat: string, line: string): TemplateIdea {
  // Trimming takes off the indentation before the name and the spaces around the bars, but leaves
  // commas and inner spaces alone, so "Thank you, 10,000" stays one name. It also matters for the
  // gaps: between "| |" stands a single space, which is truthy and would get past the check in
  // textsOf as a text with nothing to read. Trimmed to an empty string it is left out. The
  // defaults do another job: they stand in for parts that a short line doesn't have at all, so
  // each field is a string.
  const [name = '', q = '', first = '', middle = '', last = '', music = ''] = line
    .split('|')
    .map((part) => part.trim());
  // The parts go through as written, and nothing is looked up or compared here. A music key must
  // therefore be spelled exactly as the library has it. styled hands it on unless the style brings
  // its own: "lofi-v2" of "Week in clips" goes to six of its seven templates, while the cinematic
  // one takes "cine".
  return { cat, name, q, first, middle, last, music };
}

/**
 * Read once, when the module loads. The outer trim is needed because each block begins with a line
 * break: without it the first piece of the split would be blank and become an idea with a category
 * but no name, and seven templates with it. A blank line inside a block would do just that, so
 * there must be none. The split relies on one idea standing on one line.
 */
export const TPL_IDEAS: readonly TemplateIdea[] = Object.entries(BY_CATEGORY).flatMap(([cat, lines]) =>
  lines
    .trim()
    .split('\n')
    .map((line) => readIdea(cat, line)),
);
