/**
 * The words that hold sentences together, by language. They say nothing of what a text is about, and they tell which
 * language it is in.
 */
export const EMPTY_WORDS = {
  en: `the a an and or but if so of to in on at by for from with about into over than then as is are was were be been am do does did
    has have had having can could will would should must may might not no don didn isn wasn won t s d m re ll ve i you he she it we they
    me him her us them my your his its our their this that these those there here what which who when where why how all some any
    every more most many much very just also only now up out off because while after before again get got like`,
  de: `der die das den dem des ein eine einen einem einer eines und oder aber doch denn weil wenn als ob dass daß ich du er sie es wir
    ihr mich mir dich dir sich uns euch ihm ihn ihnen ihre ihren ihrem ihrer ihres mein meine meinen meinem meiner dein deine deinen
    deinem deiner sein seine seinen seinem seiner unser unsere unseren unserer euer eure in im ins an am auf aus bei beim mit nach
    von vom vor zu zum zur für durch gegen ohne um über unter zwischen seit bis ist sind war waren bin bist seid wird werden wurde
    wurden worden wäre wären hat haben hatte hatten habe hast habt hätte hätten kann kannst können könnt konnte konnten könnte
    könnten muss musst müssen musste mussten soll sollen sollte sollten will willst wollen wollte wollten darf dürfen mag möchte
    möchten nicht kein keine keinen keinem keiner nichts nie niemals niemand noch nur nun schon sehr so auch mehr viel viele vielen
    wie was wer wen wem wo wann warum wieso welche welcher welches dieser diese dieses diesen diesem jede jeder jedes jeden jedem
    jemand alle allen aller alles man mal immer wieder oft hier da dort dann danach heute gestern morgen jetzt etwas einfach ganz
    ganze ganzen gut gute guten besser beste besten gerade eigentlich vielleicht machen macht mache gemacht gibt geben gegeben gehen
    geht ging gingen kommen kommt kam kamen lassen lässt sagen sagt sagte sagten tun getan damit dabei dafür dazu darum davon daran
    darauf dadurch daher deshalb trotzdem sondern jedoch während bevor nachdem selbst andere anderen anderer anderes wirklich sowie
    beide beiden gern gerne erst erste ersten letzte letzten weil wenig wenige fast genau sogar sonst zuerst endlich wissen weiß neue neuen
    neuer neues`,
  fr: `le la les l un une des du de d au aux et ou où mais donc car ni que qu qui quoi dont si je j tu il elle on nous vous ils elles me
    m te t se s lui leur leurs eux moi toi soi y en ce c cet cette ces ça cela ceci mon ma mes ton ta tes son sa ses notre nos votre
    vos ne n pas plus moins jamais rien personne aucun aucune est es sont suis êtes sommes était étaient être été sera seront serait
    fut a ai as ont avez avons avait avaient avoir eu aura aurait fait faire font faites peut peux peuvent pouvez pouvoir pourrait
    doit dois doivent devez devoir veut veux veulent voulez vouloir va vas vont vais allez aller dit dire sait savoir faut voir voit
    dans par pour sur sous avec sans vers chez entre depuis pendant avant après contre à comme quand comment pourquoi combien quel
    quelle quels quelles tout toute tous toutes très trop peu beaucoup bien mal aussi encore toujours souvent parfois déjà ici là
    alors puis ensuite enfin ainsi même mêmes autre autres chaque quelque quelques plusieurs parce puisque lorsque lorsqu jusque
    jusqu aujourd hui hier demain maintenant vraiment peut-être presque seulement bon bonne bons bonnes mieux meilleur meilleure
    premier première dernier dernière chose choses`,
  es: `el la los las lo un una unos unas y e o u pero sino ni que si de del al a en con por para sin sobre entre hasta desde hacia
    durante según contra yo tú él ella ello nosotros vosotros ellos ellas usted ustedes me te se nos os le les mi mis tu tus su sus
    nuestro nuestra nuestros nuestras este esta esto estos estas ese esa eso esos esas aquel aquella aquello no nunca nada nadie
    ningún ninguna es son soy eres somos era eran ser sido fue fueron será serán sería está están estoy estás estamos estaba estaban
    estar ha han he has hemos había habían haber hay hubo tiene tienen tengo tienes tenemos tenía tener puede pueden puedo puedes
    podemos poder podría debe deben deber quiere quieren quiero querer va van voy vas vamos ir hace hacen hago hacer hizo hecho dice
    dicen decir dijo sabe saber como cómo cuando cuándo donde dónde porque porqué quien quién quienes cual cuál cuales qué cuánto
    más menos muy mucho mucha muchos muchas poco poca pocos pocas todo toda todos todas también tampoco ya aún todavía siempre
    veces vez aquí allí ahí ahora hoy ayer mañana luego después antes entonces así aunque mientras pues solo sólo tan tanto otro
    otra otros otras cada algo alguien algún alguna algunos algunas mismo misma bien mal mejor peor bueno buena buenos buenas primero
    primera último última cosa cosas casi quizás`,
  pt: `o a os as um uma uns umas e ou mas nem que se de do da dos das em no na nos nas num numa ao aos à às com por para pelo pela pelos
    pelas sem sobre entre até desde durante contra eu tu ele ela nós vós eles elas você vocês me te lhe lhes meu minha meus minhas
    teu tua seu sua seus suas nosso nossa nossos nossas este esta isto estes estas esse essa isso esses essas aquele aquela aquilo
    não nunca nada ninguém nenhum nenhuma é são sou somos era eram ser sido foi foram será serão seria está estão estou estamos
    estava estavam estar tem têm tenho temos tinha tinham ter teve há havia houve pode podem posso podemos poder poderia deve devem
    dever quer querem quero querer vai vão vou vamos ir faz fazem faço fazer fez feito diz dizem dizer disse sabe saber como quando
    onde porque porquê quem qual quais quanto mais menos muito muita muitos muitas pouco pouca poucos poucas tudo todo toda todos
    todas também já ainda sempre vezes vez aqui ali lá agora hoje ontem amanhã depois antes então assim embora enquanto pois só
    apenas tão tanto outro outra outros outras cada algo alguém algum alguma alguns algumas mesmo mesma bem mal melhor pior bom boa
    bons boas primeiro primeira último última coisa coisas quase talvez`,
  it: `il lo la i gli le l un uno una e ed o ma però né che se di del dello della dell dei degli delle a ad al allo alla all ai agli alle
    da dal dallo dalla dall dai dagli dalle in nel nello nella nell nei negli nelle su sul sullo sulla sull sui sugli sulle con per
    tra fra senza sopra sotto fino verso durante contro io tu lui lei noi voi loro mi ti si ci vi ne me te mio mia miei mie tuo tua
    tuoi tue suo sua suoi sue nostro nostra nostri nostre vostro vostra questo questa quest questi queste quello quella quell quelli
    quelle non mai niente nulla nessuno nessuna è sono sei siamo siete era erano essere stato stata stati state sarà sarebbe fu ha
    hanno ho hai abbiamo avete aveva avevano avere avuto può possono posso puoi possiamo potere potrebbe deve devono devo dovere
    vuole vogliono voglio vuoi volere va vanno vado vai andiamo andare fa fanno faccio fai fare fatto dice dicono dire detto sa
    sapere come quando dove perché chi cosa cose quale quali quanto cui più meno molto molta molti molte poco poca pochi poche tutto
    tutta tutti tutte anche ancora già sempre spesso volta volte qui qua lì là ora adesso oggi ieri domani poi dopo prima allora così
    mentre quindi dunque solo soltanto tanto altro altra altri altre ogni qualcosa qualcuno qualche alcuni alcune stesso stessa bene
    male meglio peggio buono buona buoni buone primo ultimo ultima quasi forse davvero c d`,
  nl: `de het een en of maar want dus omdat als dat dan toen ik jij je u hij zij ze wij we jullie hen hun mij me jou hem haar ons onze mijn
    jouw uw zijn zich deze dit die in op aan bij met van voor naar uit over onder door tot tegen tussen zonder sinds tijdens om te
    is ben bent was waren wordt worden werd werden geweest heb hebt heeft hebben had hadden kan kunt kunnen kon konden zou zouden
    moet moeten moest mag mogen wil wilt willen wilde zal zullen gaat gaan ging gingen komt komen kwam doet doen deed gedaan maakt
    maken gemaakt zegt zeggen zei weet weten laat laten niet geen niets nooit niemand nog maar al alles alle allemaal heel erg zeer
    ook meer minder veel weinig hoe wat wie waar wanneer waarom welke welk elke elk ieder iedere iedereen iemand iets er hier daar
    nu vandaag gisteren morgen altijd vaak soms weer even eens eigenlijk misschien gewoon echt zo zoals andere ander zelf zelfs beide
    eerste laatste goed goede beter beste nieuwe bijna alleen toch wel ja nee daarom daarna terwijl voordat nadat`,
  pl: `i oraz a ale lub albo czy że żeby aby bo ponieważ więc jednak jeśli jeżeli gdy kiedy jak jako co kto gdzie dlaczego który która które
    którzy którego której których którym w we z ze na do od po za przed pod nad przy przez dla bez o u między podczas ja ty on ona ono
    my wy oni one mnie mi ciebie ci cię jego jej jemu mu ją nim niej nich nas nam was wam ich im się siebie sobie mój moja moje twój
    twoja twoje nasz nasza nasze wasz swój swoja swoje swoją ten ta to te tego tej tych tym tą tę tamten jest są być był była było
    były będzie będą jestem jesteś jesteśmy ma mają mam masz mieć miał miała może mogą mogę można móc musi muszą trzeba chce chcą
    chcę robi robić zrobić nie nic nikt nigdy żaden już jeszcze tylko także też również bardzo więcej mniej dużo wiele mało trochę
    wszystko wszyscy wszystkie każdy każda każde tu tutaj tam teraz dziś dzisiaj wczoraj jutro zawsze często czasem potem wtedy
    tak taki taka takie inny inna inne sam sama same coś ktoś nawet prawie właśnie naprawdę dobry dobra dobre dobrze lepiej
    najlepszy pierwszy ostatni`,
  tr: `ve veya ya ama fakat ancak çünkü eğer ise ki de da bir bu şu o ben sen biz siz onlar bana sana ona bize size onlara beni seni onu
    bizi sizi benim senim senin onun bizim sizin onların kendi kendine için ile gibi kadar göre sonra önce üzerinde altında arasında
    içinde karşı doğru beri dolayı rağmen mi mı mu mü değil yok var hiç hiçbir her herkes hepsi bütün tüm bazı birçok çok az daha en
    pek oldukça ne neden niçin nasıl nerede nereye zaman kim hangi kaç şey şeyi şeyler bunu buna bunun bunlar şimdi bugün dün yarın
    artık hala hâlâ henüz hemen her hep asla belki sadece yalnız bile zaten yine tekrar böyle şöyle öyle burada orada şurada oldu
    olan olarak olur olmak olduğu olduğunu olacak etmek eder etti eden ediyor yapmak yapar yaptı yapıyor gelir geldi gider gitti
    vardı yoktu iyi daha ilk son yeni diğer başka aynı`,
  sv: `och eller men för att som om när då så än jag du han hon den det vi ni de dem dig mig honom henne oss er sig min mitt mina din ditt
    dina sin sitt sina hans hennes vår vårt våra deras en ett denna detta dessa i på av till från med vid hos under över mellan genom
    utan mot efter före sedan innan är var varit vara blir blev bli blivit har hade ha haft kan kunde kunna ska skall skulle måste
    vill ville får fick gör göra gjorde går gick gå kommer kom säger sa sade inte inga ingen inget aldrig ingenting nu också bara
    mycket många mer mest lite mindre hur vad vem vilken vilket vilka var varför alla allt varje någon något några här där idag igår
    imorgon alltid ofta ibland igen redan ännu kanske verkligen samma andra annan själv även eftersom medan därför bra bättre bästa
    första sista nya nästan`,
  da: `og eller men for at som om når da så end jeg du han hun den det vi i de dem dig mig meg deg ham hende henne os oss jer sig seg min mit
    mitt mine din dit ditt dine sin sit sitt sine hans hendes hennes vores vår deres en et ett denne dette disse på av af til fra med
    ved hos under over mellem mellom gennem gjennom uden uten mod mot efter etter før siden er var været vært være bliver blir blev
    ble blive bli har havde hadde have ha haft kan kunne skal skulle må måtte vil ville får fik fikk gør gjør gøre gjøre gjorde går
    gik gikk kommer kom siger sier sagde sa ikke ingen intet aldrig aldri ingenting nu nå også kun bare meget mye mange mere mer mest
    lidt litt hvor hvordan hvad hva hvem hvilken hvorfor hvis alle alt hver nogen noen noget noe nogle her der dag altid alltid ofte
    igen igjen allerede måske kanskje virkelig samme anden andre selv fordi mens derfor god godt bedre bedste første sidste nye næsten`,
  ru: `и а но или да что чтобы как если когда где куда откуда почему зачем потому поэтому хотя пока в во на с со к ко от до из за под над
    при без для о об обо про через между после перед по у я ты он она оно мы вы они меня мне мной тебя тебе тобой его ему им нем нём ее
    её ей ней нас нам нами вас вам вами их ими них себя себе собой мой моя моё мое мои твой твоя твои наш наша наше наши ваш ваша ваше
    ваши свой своя своё свое свои своих своей своего этот эта это эти этого этой этих этому тот та то те того той тех тому есть был
    была было были быть будет будут буду бы не ни нет ничего никто никогда уже еще ещё только также тоже очень более менее больше
    меньше много мало все всё всех всем весь вся каждый каждая каждое кто какой какая какое какие который которая которое которые
    которых здесь тут там сейчас теперь сегодня вчера завтра всегда часто иногда потом тогда так такой такая такое такие другой
    другая другие сам сама сами самый самая что-то кто-то даже почти именно просто может могут можно нужно надо хочет хотят делать
    сделать говорит сказал хорошо лучше первый последний новый`,
  el: `ο η το οι τα του της των τον την τη τους τις ένας ένα μια μία και κι ή αλλά όμως αν ότι πως που πού να θα για με σε στο στη στην στον
    στα στις στους από προς χωρίς κατά μετά πριν μέχρι ως πάνω κάτω μέσα έξω μεταξύ εγώ εσύ αυτός αυτή αυτό αυτοί αυτές αυτά αυτόν αυτήν
    εμείς εσείς μου σου μας σας με σε μένα εσένα είναι είμαι είσαι είμαστε ήταν ήμουν έχει έχουν έχω έχεις έχουμε είχε είχαν μπορεί
    μπορούν μπορώ μπορείς πρέπει θέλει θέλω θέλεις κάνει κάνω κάνουν έκανε λέει είπε ξέρω δεν δε μη μην όχι ναι τίποτα κανείς κανένας
    ποτέ πια ακόμα ακόμη μόνο επίσης πολύ πολλά πολλές πολλοί πιο λίγο λιγότερο περισσότερο όλα όλοι όλες όλο κάθε κάποιος κάποια κάτι
    ποιος ποια ποιο τι πότε γιατί επειδή όταν όπως όσο ενώ εδώ εκεί τώρα σήμερα χθες αύριο πάντα συχνά μετά τότε έτσι άλλος άλλη άλλο
    ίδιο ίδια ίσως σχεδόν απλά καλά καλύτερα πρώτο τελευταίο νέο`,
  hi: `का के की को से में पर ने और या लेकिन मगर कि जो तो भी ही अगर यदि क्योंकि इसलिए जब तब जहाँ जहां कब कहाँ कहां क्यों कैसे क्या कौन कितना कितने
    मैं मुझे मेरा मेरी मेरे तुम तुम्हें तुम्हारा आप आपको आपका आपकी आपके हम हमें हमारा हमारी हमारे वह वे यह ये उस उसे उसका उसकी उसके उन उन्हें उनका उनकी उनके
    इस इसे इसका इसकी इसके इन इन्हें इनका इनकी इनके अपना अपनी अपने है हैं हूँ हूं था थी थे हो होता होती होते होना होगा होगी हुआ हुई हुए रहा रही रहे गया गई
    गए जाता जाती जाते जाना कर करता करती करते करना किया किए की करें सकता सकती सकते चाहिए नहीं न मत कुछ कोई सब सभी हर बहुत ज्यादा ज़्यादा कम
    अधिक सिर्फ केवल अब आज कल यहाँ यहां वहाँ वहां फिर बाद पहले साथ लिए तक एक दो दिया लिया वाला वाली वाले ऐसा ऐसे बस हमेशा कभी`,
  ar: `في من إلى الى على عن مع بين حتى منذ خلال بعد قبل عند حول ضد بدون تحت فوق و أو او ثم لكن بل أن ان إن لأن كي إذا اذا لو لما كما حيث بينما
    أنا انا أنت انت أنتم هو هي هم هن نحن هذا هذه هؤلاء ذلك تلك أولئك الذي التي الذين ما ماذا لماذا كيف متى أين اين من أي كم هل لا لم لن ليس
    ليست غير كان كانت كانوا يكون تكون سوف قد لقد كل بعض جميع كثير كثيرا قليل جدا أكثر اكثر أقل فقط أيضا ايضا الآن اليوم أمس غدا دائما
    أبدا هنا هناك له لها لهم لنا لي لك به بها بهم فيه فيها منه منها عليه عليها إليه عنه عنها معه نفس نفسه يمكن يجب شيء أحد واحد عندما
    مثل يا نعم كلا أول آخر`,
  zh: `的 了 在 是 我 你 您 他 她 它 我们 你们 他们 她们 它们 这 那 这个 那个 这些 那些 这里 那里 这样 那样 什么 怎么 怎样 如何 为什么 谁 哪 哪里 哪个 几
    多少 和 与 或 或者 但 但是 可是 不过 因为 所以 如果 虽然 然后 而 而且 并 并且 也 都 就 才 又 再 还 还是 还有 很 非常 太 更 最 不 没 没有 不是 不会 不能 会 能
    可以 可能 应该 必须 要 想 让 把 被 给 对 从 到 向 用 以 为 为了 于 之 其 有 一 一个 一些 一样 一起 一下 个 种 次 每 每个 所有 自己 别人 大家 现在 今天 昨天
    明天 已经 正在 曾经 总是 经常 有时 时候 以后 以前 之后 之前 知道 觉得 认为 开始 成为 变得 只 只是 只有 真的 其实 其他 吗 呢 吧 啊 着 过 地 得 好 来 去 说 做 看`,
  ja: `私 僕 俺 あなた 彼 彼女 何 誰 今日 昨日 明日 今 時 事 物 方 人 為 様 中 前 後 間 一つ 一番 本当 全て 全部 自分 皆 最初 最後 必要 場合`,
  ko: `나는 너는 그는 그녀는 우리는 저는 내가 네가 제가 나의 우리 그리고 그러나 하지만 그래서 그런데 또는 또한 만약 때문에 이 그 저 것 것은 것이 것을 수
    있다 있는 있습니다 있어요 있고 없다 없는 없습니다 없어요 하다 하는 합니다 해요 하고 했다 했습니다 된다 되는 됩니다 이다 입니다 이에요 예요 아니다 아닙니다
    않다 않는 않습니다 않아요 안 못 더 가장 매우 아주 정말 너무 많은 많이 모든 모두 각 어떤 무엇 무엇을 누구 어디 언제 왜 어떻게 지금 오늘 어제 내일 항상 자주
    다시 이미 아직 그냥 바로 여기 저기 거기 위해 통해 대한 대해 함께 같은 다른 이런 그런 한 두 번`,
  th: `ที่ และ หรือ แต่ ถ้า เพราะ ดังนั้น ใน บน ของ จาก ถึง กับ แก่ โดย เพื่อ สำหรับ ระหว่าง เมื่อ ก่อน หลัง ฉัน ผม คุณ เขา เธอ มัน เรา พวก นี้ นั้น
    โน้น อะไร ใคร ไหน อย่างไร ทำไม เป็น คือ อยู่ มี ได้ ให้ ไป มา ทำ จะ ต้อง ควร อาจ สามารถ กำลัง แล้ว ยัง ไม่ ไม่มี ก็ ด้วย มาก น้อย กว่า ที่สุด ทุก
    ทั้งหมด บาง หลาย แค่ เท่านั้น ตอนนี้ วันนี้ เมื่อวาน พรุ่งนี้ เสมอ อีก เช่น ซึ่ง ว่า การ ความ ครับ ค่ะ คะ นะ หนึ่ง คน สิ่ง`,
} as const;
