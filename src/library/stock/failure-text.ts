/** What people are told when a search or a download fails. */
import { failureCode, SITE_HOST } from '../../shell';
import { BUSY, busyText } from './turns';

/** Whether the site or the catalogue has said why. Otherwise callers may know more than `stockFailureText` does. */
export const isExplained = (error: unknown): boolean => ['site', BUSY].includes(failureCode(error));

/** @param what What was searched for, as it begins a sentence. */
export function stockFailureText(error: unknown, what: 'Stock' | 'Sound' = 'Stock'): string {
  switch (failureCode(error)) {
    case 'site':
      return `Stock search works on ${SITE_HOST}`;
    case 'setup':
      return `${what} search is almost ready. Try again later.`;
    case BUSY:
      return busyText(what === 'Sound' ? 'sound' : 'photo');
    case 'download':
      return "Couldn't download that file. Try another one.";
    default:
      return "Couldn't search right now. Check your connection.";
  }
}
