/** Refusals of the site's AI that would come again at once. */
import { AiRefusal, failureCode } from '../shell';

const isStatus = (error: unknown, ...statuses: number[]) =>
  error instanceof AiRefusal && statuses.includes(error.status);

/** The site has no such model. */
export const isMissing = (error: unknown) => isStatus(error, 503);

/** For today, or for this hour. */
export const isUsedUp = (error: unknown) => ['budget', 'limit'].includes(failureCode(error));

/** Any of them; or nobody is signed in, or has credits left. */
export const isRefused = (error: unknown) => isUsedUp(error) || isMissing(error) || isStatus(error, 401, 402);
