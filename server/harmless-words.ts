/** Words that the lists of rude ones hold, and that people need: for animals, music, food, or in another language. */
export const HARMLESS: ReadonlySet<string> = new Set(
  `
  bareback|bastardo|bastinado|big black|big breasts|birdlock|blonde action|blonde on blonde action|bondage|boob|brown showers
  brunette action|butt|cornhole|domination|ecchi|erotic|escort|eunuch|fecal|fingering|genitals|girl on|grope|guro|hard core
  hardcore|hooker|hot chick|how to kill|how to murder|huge fat|intercourse|jelly donut|juggs|kinky|lemon party|mong|mr hands
  panties|panty|playboy|pleasure chest|poof|poon|rectum|rosy palm|rusty trombone|sadism|santorum|scat|scissoring|semen|sexual
  sexuality|sexually|sexy|shrimping|skeet|snatch|snowballing|spunk|strappado|suck|sucks|sultry women|swinger|tainted love|taste my
  tied up|tight white|tit|tongue in a|topless|tushy|twink|twinkie|undressing|violet wand|wrapping men|wrinkled starfish|xx|yaoi
  barenaked|coon|coons|cum|dick|idiota|imbécil|imbecille|make me come|negro|nipple|nude|quim|sex|slut|spread legs|strap on|tits|xxx
  afzuigen|bimbo|de ballen|draaikont|een nummertje maken|flikken|kloten|kont|mafketel|naaien|poep|poepen|rukken|schoft|teef
  ass|rape|pute|fick|pinkeln|vögeln|cul|bordel|bagnarsi|cagna|fica|figa|palloso|pippa|porca|sbattersi
  aardappels afgieten|achter het raam zitten|afrossen|aftrekken|anita|asbak|aso|balen|bedonderen|bekken|belazeren|beurt|boemelen
  brugpieper|buffelen|de hond uitlaten|de koffer induiken|de pijp uitgaan|del|dombo|driehoog achter wonen|drol|een beurt geven
  een halve man en een paardekop|een wip maken|eikel|engerd|gadverdamme|gat|gedoogzone|gras maaien|griet|hol|johny|kanen|klooien
  knor|lummel|matje|muts|naakt|nicht|opzouten|paal|palen|penoze|pijpen|pik|poot|pot|potverdorie|raaskallen|remsporen|reutelen
  schatje|slempen|spuiten|standje|stootje|sufferd|toeter|vergallen|viespeuk|watje|wippen|wuftje|zaadje|zuigen
  bonze|fratze|ische|kimme|lümmel|möpse|mufti|nackt|nippel|popel|poppen|reudig|rosette|schabracke|schiesser|schnackeln
  asesinato|asno|caca|concha|drogas|esperma|fiesta de salchichas|haciendo el amor|heroína|infierno|maciza|maldito|martillo|orina
  pinche|pis|racista|sádico|sexo|tía buena|travesti|trio
  baiser|bander|bigornette|bite|bitte|bourré|bourrée|brouter le cresson|chatte|con|conne|folle|gerbe|gerber|grande folle|gueule
  jouir|malpt|meuf|pédale|péter|pipi|ramoner|suce|tanche|trique
  aborto|amador|aranha|ariano|balalao|biscate|bissexual|bumbum|burro|camisinha|cerveja|chupar|cocaína|coito|comer|cona|consolo
  corno|cu|dum raio|frango assado|gozar|grelho|heterosexual|homem gay|homosexual|inferno|lésbica|mama|passar um cheque|pau|pinto
  queca|saco|torneira|veado|xana
  assatanato|balle|battere|belino|biga|brinca|cadavere|casci|cesso|cozza|fava|femminuccia|finocchio|guardone|ingoio|mannaggia
  mona|monta|montare|mussa|nave scuola|padulo|palle|pesce|picio|pipì|pisello|pompa|porco|potta|quaglia|regina|sbattere|sega
  spagnola|tarzanello|tirare|topa|troia|vacca|vangare|zinne
  `
    .split(/[|\n]/)
    .map((word) => word.trim()),
);
