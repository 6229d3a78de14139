/*
 * Draws a contact card in one of three arrangements from a name, a role and up to three ways to
 * get in touch. Each arrangement builds its groups from a common factor, lets `placeGroups` fit
 * them into the space within the margins, and puts shapes of colour beneath the words. Empty
 * details are dropped before they are joined, so they leave no blank lines.
 */
import type { DesignPalette, FontPair, PageDraft } from '../../core';
import { accentFill, clearGround, inkOn, legible } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { iconLayer, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

/** What isn't known is empty. */
export type ContactCard = readonly [name: string, role: string, mail: string, phone: string, site: string];

/**
 * Without a given icon, the length of the name picks one, so the same name gets the same icon
 * again: 8 characters give 8 % 6 = 2, the leaf.
 */
const ICONS = ['star', 'bolt', 'leaf', 'camera', 'home', 'heart'] as const;

/** 0: a bar of colour at the side; 1: all in the middle, under an icon; 2: the initials on a panel. */
export function genBusinessCard(
  variant: number,
  W: number,
  H: number,
  palette: DesignPalette,
  fonts: FontPair,
  [name, role, ...ways]: ContactCard,
  icon: string = ICONS[name.length % ICONS.length]!,
): PageDraft {
  // This isn't one of the layouts wrapped by `onClearGround`, so it has to adjust the palette
  // itself.
  const { bg, fg, ac, mu } = clearGround(palette);
  const { figure, caps, plain } = lettering(fonts);
  const accent = legible(bg, ac, fg);
  /** One below the other, each once. */
  const contact = (most: number) => [...new Set(ways.slice(0, most).filter(Boolean))].join('\n');
  const margin = 0.12 * Math.min(W, H);
  const room = { y: margin, h: H - 2 * margin };
  if (variant === 0) {
    const box = { w: 0.8 * W, x: margin, align: 'left' } as const;
    // The upper group ends at margin + 0.5 * (H - 2 * margin), which is 0.5 * H, just where the
    // contact details' room begins. Name and details thus have equal halves and can't run into
    // each other.
    const who = placeGroups(
      { ...room, h: 0.5 * room.h },
      (factor) => [
        below(0, figure(name, { ...box, size: 0.11 * factor * H, color: fg }, 1)),
        below(0.03 * H, caps(role, { ...box, size: 0.045 * factor * H, ls: 0.01 * H, color: accent }, 1)),
      ],
      'top',
    );
    const where = placeGroups(
      { y: 0.5 * H, h: 0.5 * H - margin },
      (factor) => [below(0, plain(contact(3), { ...box, size: 0.045 * factor * H, color: mu, lh: 1.55 }, 3))],
      'bottom',
    );
    return { bg, layers: [shapeLayer('rect', [0, 0, 0.025 * W, H], ac), ...who.layers, ...where.layers] };
  }
  // Contact details don't appear in this variant at all.
  if (variant === 1) {
    const box = { w: 0.8 * W, x: 0.1 * W };
    const { layers } = placeGroups(room, (factor) => {
      const size = factor * H;
      return [
        below(0, iconLayer(icon, (W - 0.18 * size) / 2, 0, 0.18 * size, accent)),
        below(0.05 * size, figure(name, { ...box, size: 0.1 * size, color: fg }, 1)),
        below(
          0.05 * size,
          caps(role, { ...box, weight: 600, size: 0.042 * size, ls: 0.012 * size, color: mu }, 1),
        ),
      ];
    });
    return { bg, layers };
  }
  // Any other variant ends up here. Spreading a word splits it by code points, so a first letter
  // made of two code units stays whole. "blue door" gives "bd", and an empty name or a blank at
  // either end adds an empty string.
  const initials = name.split(/\s+/).map((word) => [...word][0] ?? '');
  const monogram = placeGroups(room, (factor) => [
    below(
      0,
      figure(initials.join(''), { w: 0.3 * W, x: 0.04 * W, size: 0.3 * factor * H, color: inkOn(ac) }, 1),
    ),
  ]);
  // The words begin at 0.44 * W, clear of the panel that ends at 0.38 * W. Only mail and phone are
  // listed beside it; the site is left out.
  const box = { w: 0.52 * W, x: 0.44 * W, align: 'left' } as const;
  const words = placeGroups(room, (factor) => {
    const size = factor * H;
    return [
      below(0, figure(name, { ...box, size: 0.085 * size, color: fg }, 1)),
      below(
        0.05 * size,
        caps(role, { ...box, weight: 600, size: 0.04 * size, ls: 0.008 * size, color: accent }, 1),
      ),
      below(0.05 * size, plain(contact(2), { ...box, size: 0.04 * size, color: mu, lh: 1.6 }, 2)),
    ];
  });
  const panel = shapeLayer('rect', [0, 0, 0.38 * W, H], accentFill(palette, 160));
  return { bg, layers: [panel, ...monogram.layers, ...words.layers] };
}
