/** Where files from links and cloud pickers go. */
import { type Row, table } from '../table';

export interface LinkTargetRow extends Row {
  /** Takes several files at a time from a picker. */
  readonly multiple?: boolean;
  /** Shows its view when that isn't the current one, and takes the files. */
  open(files: File[]): unknown;
}

/** "open" is the one for all others. */
export const linkTargets = table<LinkTargetRow>('linkTargets');

export const targetFor = (id: string) => linkTargets.find(id) ?? linkTargets.find('open');

export async function routeFiles(files: File[], target: string): Promise<void> {
  await targetFor(target)?.open(files);
}
