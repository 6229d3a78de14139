/** Icons and emoji from the icon service. Their drawings are only ever shown and decoded as pictures. */
import * as v from 'valibot';
import { Failure, ICON_SERVICE } from '../shell';

/** The set, a colon and the name: "noto:fire". */
export type IconId = string;

const ID = /^[a-z\d-]+:[a-z\d-]+$/;
const Found = v.object({ icons: v.optional(v.array(v.string()), []) });

export async function searchIcons(
  query: string,
  sets: string,
  limit = 160,
  signal?: AbortSignal,
): Promise<IconId[]> {
  const asked = new URLSearchParams({ query, limit: String(limit), prefixes: sets });
  const answer = await fetch(`${ICON_SERVICE}/search?${asked}`, { signal });
  if (!answer.ok) throw new Failure('network');
  const found = v.safeParse(Found, await answer.json().catch(() => null));
  if (!found.success) throw new Failure('network');
  return found.output.icons.filter((id) => ID.test(id));
}

/** Emoji bring their own colours. */
export function isEmojiIcon(id: IconId): boolean {
  return /emoji|noto/.test(id.split(':')[0] ?? '');
}

/** "party-popper" as people write it. */
export function iconName(id: IconId): string {
  return (id.split(':')[1] ?? '').replaceAll('-', ' ');
}

/** The address of its drawing; line icons get the colour, and else that of the text around them. */
export function iconAddress(id: IconId, colour = ''): string {
  const [set, name] = id.split(':');
  const drawing = `${ICON_SERVICE}/${set}/${name}.svg`;
  return isEmojiIcon(id) || !colour ? drawing : `${drawing}?color=${encodeURIComponent(colour)}`;
}

/** The drawing as text. */
export async function fetchIcon(id: IconId, colour = ''): Promise<string> {
  const answer = await fetch(iconAddress(id, colour));
  if (!answer.ok) throw new Failure('network');
  const text = await answer.text();
  if (!text.trimStart().startsWith('<')) throw new Failure('network');
  return text;
}

/** The drawing as a square picture. It is decoded as a picture, where nothing in it can run. */
export async function iconPicture(id: IconId, name: string, side: number, colour = '#ffffff'): Promise<File> {
  const drawing = new DOMParser().parseFromString(await fetchIcon(id, colour), 'image/svg+xml').documentElement;
  for (const length of ['width', 'height']) drawing.setAttribute(length, String(side));
  const address = URL.createObjectURL(
    new Blob([new XMLSerializer().serializeToString(drawing)], { type: 'image/svg+xml' }),
  );
  try {
    const picture = new Image(side, side);
    picture.src = address;
    await picture.decode();
    const canvas = new OffscreenCanvas(side, side);
    canvas.getContext('2d')!.drawImage(picture, 0, 0, side, side);
    const blob = await canvas.convertToBlob({ type: 'image/png' });
    return new File([blob], `${name}.png`, { type: 'image/png' });
  } finally {
    URL.revokeObjectURL(address);
  }
}
