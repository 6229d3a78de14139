import { expect, test } from 'vitest';
import { type Language, languageOf, upperCase } from './language';

test.each<[Language | '', string]>([
  ['en', "I'm in love with this town."],
  ['de', 'Dann ging er nach Hause.'],
  ['nl', 'Toen ging hij naar huis.'],
  ['fr', 'L’eau est froide.'],
  ['es', 'Se fue a casa con su perro.'],
  ['pt', 'Ele foi para um lugar melhor.'],
  ['it', 'Poi è andato a casa.'],
  ['pl', 'Potem poszedł do domu.'],
  ['tr', 'İyi bir gün için'],
  ['sv', 'Jag är här nu.'],
  ['da', 'Han er her nu.'],
  ['ru', 'Потом он пошёл домой.'],
  ['el', 'Μετά πήγε σπίτι.'],
  ['hi', 'फिर वह घर गया।'],
  ['ar', 'ثم ذهب إلى البيت.'],
  ['zh', '新的 iPhone 来了'],
  ['ja', '今日はいい天気です。'],
  ['ko', '오늘 날씨가 좋다.'],
  ['th', 'สวัสดีครับ'],
  ['en', 'The sign 日本 means Japan.'],
  ['', 'Berlin 2024'],
])('%s: %s', (language, text) => {
  expect(languageOf(text)).toBe(language);
});

test.each([
  ['İyi bir gün için', 'İYİ BİR GÜN İÇİN'],
  ['iyi ki doğdun', 'İYİ Kİ DOĞDUN'],
  ['Kış indirimi', 'KIŞ İNDİRİMİ'],
  ['Bizi takip et', 'BİZİ TAKİP ET'],
  ['Seni seviyorum', 'SENİ SEVİYORUM'],
  ['Καλημέρα', 'ΚΑΛΗΜΕΡΑ'],
  ['It is a big day', 'IT IS A BIG DAY'],
  // All of these have a word that is Turkish as well.
  ['King size bed', 'KING SIZE BED'],
  ['Happy birthday, Kim!', 'HAPPY BIRTHDAY, KIM!'],
  ['Comida sana', 'COMIDA SANA'],
  ['Ile to kosztuje?', 'ILE TO KOSZTUJE?'],
  ['Yok bisa yok!', 'YOK BISA YOK!'],
])('"%s" in capital letters', (text, capitals) => {
  expect(upperCase(text)).toBe(capitals);
});
