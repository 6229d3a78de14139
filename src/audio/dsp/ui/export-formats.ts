/** The formats in which sound can be saved. */

export type ExportFormat =
  | 'mp3-192'
  | 'mp3-128'
  | 'mp3-320'
  | 'm4a-256'
  | 'flac-16'
  | 'flac-24'
  | 'wav-16'
  | 'wav-24'
  | 'wav-32'
  | 'm4r'
  | 'mp3-ring';

export interface ExportFormatGroup {
  label: string;
  formats: readonly (readonly [id: ExportFormat, label: string])[];
}

export const EXPORT_FORMATS: readonly ExportFormatGroup[] = [
  {
    label: 'Compressed',
    formats: [
      ['mp3-192', 'MP3 · 192 kbps'],
      ['mp3-128', 'MP3 · 128 kbps (smaller)'],
      ['mp3-320', 'MP3 · 320 kbps (best)'],
      ['m4a-256', 'M4A (AAC) · 256 kbps'],
    ],
  },
  {
    label: 'Lossless',
    formats: [
      ['flac-16', 'FLAC · 16-bit'],
      ['flac-24', 'FLAC · 24-bit'],
      ['wav-16', 'WAV · 16-bit'],
      ['wav-24', 'WAV · 24-bit'],
      ['wav-32', 'WAV · 32-bit float'],
    ],
  },
  {
    label: 'Ringtone',
    formats: [
      ['m4r', 'iPhone ringtone (M4R)'],
      ['mp3-ring', 'Android ringtone (MP3)'],
    ],
  },
];

/** Phones refuse longer ringtones. */
export const M4R_MAX_SECONDS = 40;

export function isRingtone(format: ExportFormat): boolean {
  return format === 'm4r' || format === 'mp3-ring';
}

/** Whether the format is made by the platform's AAC encoder, which not every browser has. */
export function needsAac(format: ExportFormat): boolean {
  return format.startsWith('m4');
}

/** The file name's ending, without the dot. */
export function formatExtension(format: ExportFormat): string {
  return format.split('-')[0]!;
}
