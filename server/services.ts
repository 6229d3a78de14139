/** The services that the site server offers, one file each. */
import { aiImages } from './ai-image';
import { aiText } from './ai-text';
import { errorReports } from './error-reports';
import { fonts } from './fonts';
import { google } from './google';
import { icons } from './icons';
import { live } from './live';
import { reviewPage, reviews } from './reviews';
import type { Service } from './service';
import { speech } from './speech';
import { music, stock } from './stock';
import { stockFile } from './stock-file';
import { sync } from './sync';
import { tiktok } from './tiktok';

export const services: readonly Service[] = [
  errorReports,
  speech,
  aiText,
  ...aiImages,
  stock,
  music,
  stockFile,
  fonts,
  icons,
  live,
  google,
  reviews,
  reviewPage,
  sync,
  tiktok,
];
