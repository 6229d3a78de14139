import { AiRefusal, isCancel, showToast } from '../../../shell';

/** Refusals have their own words. */
export function tellAiFailure(error: unknown, otherwise: string): void {
  if (isCancel(error)) return;
  showToast(error instanceof AiRefusal ? error.message : otherwise, 'warn');
}
