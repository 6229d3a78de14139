/** The services that the site server offers, one file each. */
import { accountService, aiBudget } from './accounts';
import { aiImages } from './ai-image';
import { aiText } from './ai-text';
import { chat } from './chat';
import { community } from './community';
import { contact } from './contact';
import { errorReports } from './error-reports';
import { fonts } from './fonts';
import { google } from './google';
import { icons } from './icons';
import { live } from './live';
import { reviewPage, reviews } from './reviews';
import { selfTests } from './self-tests';
import type { Service } from './service';
import { siteAddress } from './settings';
import { speech } from './speech';
import { music, stock } from './stock';
import { stockFile } from './stock-file';
import { sync } from './sync';
import { tiktok } from './tiktok';
import { visits } from './visits';

const services: readonly Service[] = [
  errorReports,
  selfTests,
  visits,
  contact,
  accountService,
  aiBudget,
  speech,
  aiText,
  ...aiImages,
  stock,
  music,
  stockFile,
  fonts,
  icons,
  live,
  chat,
  community,
  reviews,
  reviewPage,
  sync,
];
/** They give anybody the account of any name: fine for trying things out, and for nobody else. */
const imitations: readonly Service[] = [google, tiktok];

export const siteServices = () => (siteAddress() ? services : [...services, ...imitations]);
