/*
 * Checks the titles and leads that conversion links show, without opening a dialog. Each row holds
 * the texts, the whole title and a piece of the lead, so wording outside that piece can change
 * freely.
 */
import { expect, test } from 'vitest';
import { pictureTexts, soundTexts, videoTexts } from './conversion';

test.each([
  [
    videoTexts('mov', 'mp4'),
    'MOV to MP4',
    'Choose an MOV video. It is saved as MP4 (H.264), which plays everywhere',
  ],
  [videoTexts('webm', 'webm'), 'WebM to WebM', 'Choose a WebM video. It is saved as WebM, and it stays'],
  [
    pictureTexts('heic', 'jpg'),
    'HEIC to JPG',
    'Turn HEIC pictures into JPG. See-through parts become white. Pick',
  ],
  [soundTexts('mp4', 'mp3'), 'MP4 to MP3', 'Choose an MP4 video. Its sound is saved as MP3. It stays'],
  [soundTexts('ogg', 'flac'), 'OGG to FLAC', 'Choose an OGG file. It is saved as FLAC. It stays'],
])('%o', ({ title, lead }, wanted, begins) => {
  expect(title).toBe(wanted);
  expect(lead).toContain(begins);
});
