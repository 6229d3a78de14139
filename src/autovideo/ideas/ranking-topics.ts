/**
 * Things to rank. What stands behind a bar finds the clip, where the name alone would show something else. They are the
 * names of things that everybody has an opinion about, and short enough for one line of a short.
 */
import { noted } from './notation';

/** What is ranked; a word for where one sees it; the things. */
export type RankTopic = readonly [topic: string, scene: string, items: readonly string[]];

/**
 * Each text is cut at comma and space by noted, and the items keep their bars until readNoted:
 * 'Popcorn, Crisps|potato chips' gives Popcorn, searched as 'popcorn', and Crisps, searched as
 * 'potato chips'. Search words must differ within a topic but may return in another, as Milkshake
 * does in fast food and drinks. The same name can need different words by topic: Chocolate finds
 * 'chocolate bar' among snacks and 'chocolate ice cream' among flavours. Topics have 12 items,
 * except the theme park rides with 11. The tests count items and bars, so either change needs new
 * totals there.
 */
export const RANK_TOPICS: readonly RankTopic[] = [
  // Food and drink
  [
    'snacks',
    'food',
    noted(
      'Popcorn, Crisps|potato chips, Chocolate|chocolate bar, Pretzels, Nachos, Cookies, Salted nuts|mixed nuts, Gummy bears, Brownies, Cheese cubes|cheese board, Fresh fruit|fruit bowl, Crackers',
    ),
  ],
  [
    'pizza toppings',
    'pizza',
    noted(
      'Pepperoni|pepperoni pizza, Mushrooms|mushroom pizza, Pineapple|hawaiian pizza, Olives|olive pizza, Extra cheese|melted cheese pizza, Basil|margherita pizza, Ham|ham pizza, Peppers|pizza peppers, Onions|pizza onion, Anchovies|anchovy pizza, Spinach|spinach pizza, Tomatoes|tomato pizza',
    ),
  ],
  [
    'breakfast foods',
    'breakfast',
    noted(
      'Pancakes, Waffles|waffles syrup, Fried eggs, Bacon, Croissants, Porridge|oatmeal, Avocado toast, Cereal|cereal milk, Omelette, Yoghurt bowl|yogurt granola, French toast, Bagels|bagel cream cheese',
    ),
  ],
  [
    'ice cream flavours',
    'dessert',
    noted(
      'Vanilla|vanilla ice cream, Chocolate|chocolate ice cream, Strawberry|strawberry ice cream, Mint|mint ice cream, Pistachio|pistachio ice cream, Caramel|caramel ice cream, Lemon|lemon sorbet, Coconut|coconut ice cream, Coffee|coffee ice cream, Mango|mango ice cream, Cookie dough|cookie ice cream, Blueberry|blueberry ice cream',
    ),
  ],
  [
    'fast food',
    'street food',
    noted(
      'Burgers|cheeseburger, French fries, Hot dogs, Fried chicken, Tacos, Kebab|doner kebab, Pizza slice, Onion rings, Burritos, Chicken nuggets, Fish and chips, Milkshake',
    ),
  ],
  [
    'drinks',
    'bar',
    noted(
      'Iced coffee, Lemonade, Hot chocolate, Orange juice, Bubble tea, Green tea, Cola|cola glass ice, Smoothie|fruit smoothie, Coconut water, Milkshake, Iced tea, Sparkling water',
    ),
  ],
  [
    'desserts',
    'cake',
    noted(
      'Tiramisu, Cheesecake, Apple pie, Brownies, Crème brûlée|creme brulee, Macarons, Doughnuts, Chocolate cake, Panna cotta, Cupcakes, Churros, Fruit tart',
    ),
  ],
  [
    'pasta dishes',
    'italian food',
    noted(
      'Carbonara|spaghetti carbonara, Lasagne|lasagna, Bolognese|spaghetti bolognese, Pesto|pesto pasta, Mac and cheese, Ravioli, Gnocchi, Seafood pasta, Tortellini, Spaghetti and meatballs|meatballs spaghetti, Garlic and oil|spaghetti garlic, Tomato pasta',
    ),
  ],
  [
    'fruits',
    'market',
    noted(
      'Mango|mango fruit, Strawberries, Watermelon, Pineapple, Bananas, Cherries, Grapes, Oranges|orange fruit, Peaches|peach fruit, Kiwi|kiwi fruit, Raspberries, Apples',
    ),
  ],
  [
    'vegetables',
    'garden',
    noted(
      'Carrots, Broccoli, Sweet potato, Tomatoes, Cucumber, Spinach, Sweetcorn|corn cob, Aubergine|eggplant, Peas|green peas, Cauliflower, Beetroot, Brussels sprouts',
    ),
  ],
  [
    'ways to eat potatoes',
    'kitchen',
    noted(
      'French fries, Mashed|mashed potatoes, Baked|baked potato, Roasted|roast potatoes, Crisps|potato chips, Hash browns, Wedges|potato wedges, Gratin|potato gratin, Potato salad, Rösti|potato pancake, Potato soup, Gnocchi',
    ),
  ],
  [
    'sandwiches',
    'lunch',
    noted(
      'Grilled cheese|grilled cheese sandwich, Club sandwich, Tuna|tuna sandwich, BLT|bacon sandwich, Ham and cheese|ham cheese sandwich, Falafel wrap, Egg salad|egg sandwich, Peanut butter|peanut butter bread, Chicken wrap, Panini, Bagel and salmon|salmon bagel, Caprese|mozzarella tomato sandwich',
    ),
  ],
  // Places and travel
  [
    'holiday destinations',
    'travel',
    noted(
      'Paris|paris eiffel tower, Bali|bali temple, New York|new york skyline, Tokyo|tokyo street, Rome|rome colosseum, Iceland|iceland waterfall, Santorini|santorini village, Barcelona|barcelona city, Dubai|dubai skyline, Hawaii|hawaii beach, Cape Town|table mountain, Maldives|maldives beach',
    ),
  ],
  [
    'places to wake up',
    'morning',
    noted(
      'Beach house, Tree house, Houseboat, Mountain cabin, Camper van|camper van morning, Tent|tent sunrise, Castle, City penthouse|skyline apartment, Desert camp, Snowy chalet|chalet snow, Farmhouse, Lighthouse',
    ),
  ],
  [
    'natural wonders',
    'landscape',
    noted(
      'Northern lights, Grand Canyon, Niagara Falls, Great Barrier Reef|coral reef, Mount Everest, Sahara|sahara desert, Matterhorn, Mount Fuji, Amazon rainforest, Geysers|geyser eruption, Glaciers|glacier ice, Norwegian fjords|norway fjord',
    ),
  ],
  [
    'famous landmarks',
    'city',
    noted(
      'Eiffel Tower, Colosseum, Taj Mahal, Big Ben, Statue of Liberty, Great Wall|great wall china, Machu Picchu, Golden Gate|golden gate bridge, Pyramids|pyramids giza, Sydney Opera House, Petra|petra jordan, Sagrada Família|sagrada familia',
    ),
  ],
  [
    'ways to travel',
    'transport',
    noted(
      'Train|train journey, Road trip|road trip car, Plane|airplane wing window, Bicycle, Sailing boat, Motorbike|motorcycle road, Hot air balloon, Camper van, Cruise ship, On foot|hiking trail, Helicopter, Horse|horse riding',
    ),
  ],
  [
    'theme park rides',
    'amusement park',
    noted(
      'Roller coaster, Ferris wheel, Carousel, Bumper cars, Log flume|water ride, Haunted house, Drop tower, Swing ride|chain carousel, Go-karts|go kart, Water slide, Pirate ship|swinging ship ride',
    ),
  ],
  // Animals and nature
  [
    'pets',
    'animals',
    noted(
      'Dogs|happy dog, Cats|cat portrait, Rabbits, Hamsters, Goldfish, Parrots, Guinea pigs, Turtles|pet turtle, Budgies|budgerigar, Ferrets, Horses|horse field, Geckos',
    ),
  ],
  [
    'dog breeds',
    'dog',
    noted(
      'Golden retriever, Corgi|corgi dog, Husky|husky dog, Pug|pug dog, German shepherd, Dachshund, Border collie, Beagle|beagle dog, Poodle|poodle dog, Dalmatian|dalmatian dog, Chihuahua, French bulldog',
    ),
  ],
  [
    'wild animals',
    'wildlife',
    noted(
      'Elephants, Red pandas, Lions, Penguins, Wolves, Otters, Giraffes, Dolphins, Tigers, Koalas, Polar bears, Foxes',
    ),
  ],
  [
    'sea creatures',
    'ocean',
    noted(
      'Dolphins, Octopus, Sea turtles, Sharks, Jellyfish, Seahorses, Whales|humpback whale, Manta rays, Clownfish, Crabs, Starfish, Sea otters',
    ),
  ],
  [
    'flowers',
    'garden',
    noted(
      'Roses, Tulips, Sunflowers, Lavender, Orchids, Peonies, Daisies, Cherry blossom, Lilies, Poppies, Hydrangeas, Daffodils',
    ),
  ],
  [
    'kinds of weather',
    'sky',
    noted(
      'Sunshine|sunny sky, Snow|snow falling, Thunderstorm, Summer rain|rain window, Fog|fog forest, Rainbow, Frost|frost leaves, Strong wind|windy trees, Clear night|starry sky, Heatwave|hot sun desert, Sunset clouds, Hail|hailstones',
    ),
  ],
  // School, work and home
  [
    'school subjects',
    'classroom',
    noted(
      'Maths|math blackboard, Art|painting class, PE|school sports, History|old books, Chemistry|chemistry lab, Music|music lesson, Geography|globe map, English|book reading, Biology|microscope, Physics|physics experiment, Computing|coding laptop, Cooking|cooking class',
    ),
  ],
  [
    'jobs',
    'work',
    noted(
      'Pilot|airplane cockpit, Chef, Doctor|doctor hospital, Firefighter, Teacher|teacher classroom, Astronaut, Vet|veterinarian dog, Farmer|farmer tractor, Photographer, Programmer, Florist|florist flowers, Carpenter',
    ),
  ],
  [
    'excuses for being late',
    'clock',
    noted(
      'Traffic|traffic jam, Missed the bus|bus leaving, Alarm didn’t ring|alarm clock, Lost my keys|house keys, Bad weather|heavy rain street, The dog|dog sofa, Flat tyre|flat tire, Wrong train|train station, Long queue|people queue, Coffee first|coffee cup, Forgot the day|calendar, Couldn’t find shoes|shoes floor',
    ),
  ],
  [
    'things in a school bag',
    'school',
    noted(
      'Lunch box, Headphones, Pencil case, Water bottle, Notebook, Calculator, Snacks|granola bar, Phone charger|charging cable, Umbrella, Highlighters|highlighter pens, Glue stick, Old homework|crumpled paper',
    ),
  ],
  [
    'chores',
    'home',
    noted(
      'Washing up|washing dishes, Hoovering|vacuum cleaner, Laundry, Ironing, Cooking|cooking pan, Making the bed|making bed, Taking out rubbish|garbage bin, Cleaning windows, Watering plants, Mopping|mop floor, Food shopping|supermarket trolley, Folding socks|socks',
    ),
  ],
  [
    'ways to relax',
    'calm',
    noted(
      'Hot bath|bubble bath, Reading|reading book sofa, A walk|forest walk, Yoga|yoga mat, Music|headphones relaxing, Nap|sleeping sofa, Baking, Gardening, Painting, Massage, Gaming|playing video games, Campfire',
    ),
  ],
  // Fun and games
  [
    'sports',
    'stadium',
    noted(
      'Football|soccer, Basketball, Tennis|tennis player, Swimming|swimming race, Volleyball, Skiing, Surfing, Boxing|boxing gloves, Golf|golf swing, Ice hockey, Gymnastics, Table tennis',
    ),
  ],
  [
    'board games',
    'table',
    noted(
      'Chess, Draughts|checkers game, Backgammon, Dominoes, Jigsaw puzzle, Go|go board game, Mahjong, Playing cards, Dice games|dice, Tumbling tower|wooden block tower game, Word tiles|letter tiles, Marbles',
    ),
  ],
  [
    'video game genres',
    'gaming',
    noted(
      'Racing|racing simulator, Football|soccer video game, Platformer|retro game console, Strategy|strategy game screen, Horror|dark hallway, Farming|farm tractor field, Puzzle|puzzle cube, Fighting|arcade machine, Flying|flight simulator, Survival|campfire forest night, Dancing|dance game, Space|spaceship',
    ),
  ],
  [
    'superpowers',
    'sky',
    noted(
      'Flying|flying above clouds, Invisibility|fog silhouette, Time travel|clock gears, Super strength|weightlifting, Super speed|light trails road, Mind reading|human eye, Talking to animals|woman talking horse, Breathing under water|scuba diver, Controlling fire|fire flames, Healing|light hands, Shape shifting|butterfly cocoon, Ice powers|ice crystals',
    ),
  ],
  [
    'hobbies',
    'free time',
    noted(
      'Photography|photographer camera, Baking, Skateboarding, Painting, Chess, Gardening, Knitting, Guitar|playing guitar, Fishing, Pottery, Climbing|rock climbing, Dancing',
    ),
  ],
  [
    'musical instruments',
    'music',
    noted('Guitar, Piano, Drums, Violin, Saxophone, Flute, Harp, Trumpet, Cello, Accordion, Ukulele, Bagpipes'),
  ],
  [
    'winter activities',
    'snow',
    noted(
      'Skiing, Snowball fight, Ice skating, Sledging|sledding, Snowboarding, Building a snowman|snowman, Hot chocolate, Christmas market, Ice fishing, Sauna, Husky sledding, Fireplace evening|fireplace',
    ),
  ],
  [
    'summer activities',
    'sun',
    noted(
      'Beach day|beach people, Barbecue, Pool party|swimming pool, Camping, Picnic, Ice cream, Surfing, Festival|music festival, Hiking, Cycling, Stargazing, Kayaking',
    ),
  ],
  // Things
  [
    'smells',
    'nose',
    noted(
      'Fresh bread, Coffee|coffee beans, Rain|rain street, Cut grass|lawn mower, New books|new books, Campfire, Vanilla|vanilla pods, Clean laundry, Lavender, Oranges|orange peel, Sea air|sea waves, Popcorn',
    ),
  ],
  [
    'colours',
    'paint',
    noted(
      'Blue|blue paint, Green|green leaves, Red|red paint, Yellow|yellow flowers, Purple|purple smoke, Orange|orange sunset, Pink|pink clouds, Black|black ink, White|white feathers, Gold|gold glitter, Turquoise|turquoise water, Brown|brown wood',
    ),
  ],
  [
    'cars',
    'road',
    noted(
      'Sports car, Convertible|convertible car, Pickup truck, Electric car|electric car charging, Old classic|classic car, Camper van, Off-roader|off road car, Tiny city car|small car city, Limousine, Taxi|yellow taxi, Racing car|race car, Police car',
    ),
  ],
  [
    'sounds',
    'ears',
    noted(
      'Rain on a tent|tent rain, Cat purring|cat sleeping, Waves|ocean waves, Crackling fire|fireplace, Birdsong|bird singing, Vinyl crackle|vinyl record, Thunder|lightning, Coffee machine|espresso machine, Laughter|friends laughing, Typing|typing keyboard, Train on tracks|train tracks, Footsteps in snow|boots snow',
    ),
  ],
];
