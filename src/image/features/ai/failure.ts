import { AiRefusal, failureCode, isCancel, isCovered, showToast } from '../../../shell';

/** Refusals have their own words. */
export function tellAiFailure(error: unknown, otherwise: string): void {
  // That the AI's share is used up stands in a notice already.
  if (isCancel(error) || (failureCode(error) === 'budget' && isCovered())) return;
  showToast(error instanceof AiRefusal ? error.message : otherwise, 'warn');
}
