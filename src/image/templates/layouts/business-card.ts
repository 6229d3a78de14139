import { type DesignPalette, type FontPair, isDarkColor, type PageDraft } from '../../core';
import { fitText, iconLayer, shapeLayer, stackHeight, stackLayers } from './kit/layers';

export type ContactCard = readonly [name: string, role: string, mail: string, phone: string, site: string];

const ICONS = ['star', 'bolt', 'leaf', 'camera', 'home', 'heart'] as const;

/** 0: a bar of colour at the side; 1: all in the middle, under an icon; 2: the initials on a panel. */
export function genBusinessCard(
  variant: number,
  W: number,
  H: number,
  { bg, fg, ac, ac2, mu }: DesignPalette,
  [font, weight, body, bodyWeight]: FontPair,
  [name, role, ...ways]: ContactCard,
): PageDraft {
  const heading = { font, weight, color: fg };
  const small = { font: body, weight: bodyWeight, color: mu };
  const contact = (most: number) => ways.slice(0, most).filter(Boolean).join('\n');
  if (variant === 0) {
    const margin = 0.12 * Math.min(W, H);
    const box = { w: 0.8 * W, x: margin, align: 'left' } as const;
    const texts = [
      fitText(name, { ...heading, ...box, size: 0.11 * H }, 1),
      fitText(
        role,
        { ...box, font: body, weight: 700, size: 0.045 * H, color: ac, upper: true, ls: 0.01 * H },
        1,
      ),
    ];
    stackLayers(texts, margin, 0.03 * H);
    const lines = fitText(contact(3), { ...small, ...box, size: 0.045 * H, lh: 1.55 }, 3);
    lines.y = H - margin - lines.h;
    return { bg, layers: [shapeLayer('rect', [0, 0, 0.025 * W, H], ac), ...texts, lines] };
  }
  if (variant === 1) {
    const box = { w: 0.8 * W, x: 0.1 * W };
    const layers = [
      iconLayer(ICONS[name.length % ICONS.length]!, (W - 0.18 * H) / 2, 0, 0.18 * H, ac),
      fitText(name, { ...heading, ...box, size: 0.1 * H }, 1),
      fitText(
        role,
        { ...box, font: body, weight: 600, size: 0.042 * H, color: mu, upper: true, ls: 0.012 * H },
        1,
      ),
    ];
    const gap = 0.05 * H;
    stackLayers(layers, (H - stackHeight(layers, gap)) / 2, gap);
    return { bg, layers };
  }
  const initials = name
    .split(' ')
    .map((word) => [...word][0] ?? '')
    .join('');
  const ink = isDarkColor(ac) ? '#ffffff' : '#111111';
  const monogram = fitText(initials, { ...heading, color: ink, size: 0.3 * H, w: 0.3 * W, x: 0.04 * W }, 1);
  monogram.y = (H - monogram.h) / 2;
  const box = { w: 0.52 * W, x: 0.44 * W, align: 'left' } as const;
  const texts = [
    fitText(name, { ...heading, ...box, size: 0.085 * H }, 1),
    fitText(
      role,
      {
        ...{ ...box, font: body, weight: 600, size: 0.04 * H, upper: true, ls: 0.008 * H },
        color: ac === bg ? mu : ac,
      },
      1,
    ),
    fitText(contact(2), { ...small, ...box, size: 0.04 * H, lh: 1.6 }, 2),
  ];
  const gap = 0.05 * H;
  stackLayers(texts, (H - stackHeight(texts, gap)) / 2, gap);
  const panel = shapeLayer('rect', [0, 0, 0.38 * W, H], { a: ac, b: ac2, ang: 160 });
  return { bg, layers: [panel, monogram, ...texts] };
}
