/** What later rooms bring to the multitrack. It is loaded together with it. */
import { type Row, table } from '../../shell';

export interface MixPart extends Row {
  load(): Promise<{ install(): void }>;
}

export const mixParts = table<MixPart>('mixParts');
