/** The services that the site server offers, one file each. */
import { errorReports } from './error-reports';
import type { Service } from './service';
import { speech } from './speech';

export const services: readonly Service[] = [errorReports, speech];
