/** What a voice says when it is tried before anything was typed. */
export const SAMPLE_SENTENCES: Readonly<Record<string, string>> = {
  en: 'This is how I sound. I read out whatever you type.',
  es: 'Así suena mi voz. Leo en voz alta todo lo que escribas.',
  fr: 'Voici ma voix. Je lis à haute voix tout ce que vous écrivez.',
  it: 'Questa è la mia voce. Leggo ad alta voce tutto quello che scrivi.',
  pt: 'Esta é a minha voz. Leio em voz alta tudo o que você escrever.',
  de: 'So klingt meine Stimme. Ich lese alles vor, was du eintippst.',
  nl: 'Zo klinkt mijn stem. Ik lees alles voor wat je typt.',
  hi: 'नमस्ते।',
  tr: 'Merhaba.',
  ru: 'Здравствуйте.',
  pl: 'Cześć.',
  ar: 'مرحبا.',
  zh: '你好。',
};
