/** What the thumbnail is to look like. It lives as long as the page. */

export const THUMB_SIZES = {
  yt: [1280, 720, 'YouTube (1280 × 720)'],
  short: [1080, 1920, 'Shorts and Reels cover'],
  sq: [1080, 1080, 'Square'],
} as const;

export interface Thumb {
  /** The frame's time in seconds. */
  T: number | null;
  title: string;
  sub: string;
  font: string;
  color: string;
  /** Of the second line. */
  accent: string;
  style: 'outline' | 'box' | 'shadow';
  pos: 'left' | 'center' | 'right';
  /** More contrast and colour. */
  pop: boolean;
  /** Darker behind the text. */
  shade: boolean;
  size: keyof typeof THUMB_SIZES;
  /** "pop" cuts people out and enlarges them, "pop2" even more. */
  person: 'normal' | 'pop' | 'pop2';
  bg: 'photo' | 'blur' | 'dark' | 'color';
  bgColor: string;
  /** Where people are in the frame, as large as that. */
  mask: OffscreenCanvas | null;
}

export const THUMB: Thumb = {
  T: null,
  title: 'Your title here',
  sub: '',
  font: 'g:Anton',
  color: '#ffffff',
  accent: '#ffd23f',
  style: 'outline',
  pos: 'left',
  pop: true,
  shade: true,
  size: 'yt',
  person: 'normal',
  bg: 'photo',
  bgColor: '#ffd23f',
  mask: null,
};

/** Whether people are cut out, once they are found. */
export function isCutOut({ person, bg }: Thumb = THUMB): boolean {
  return person !== 'normal' || bg !== 'photo';
}
