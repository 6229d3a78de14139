/** Every sound leaves the program through one dialog. */
import { operation } from '../../../shell';
import type { Channels, SampleRange } from '../types';
import type { ExportFormat } from './export-formats';

export interface AudioExportSource {
  ch: Channels | null;
  sr: number;
  /** What the file name starts from. */
  name: string;
  /** The part that is selected, which the dialog then offers first. */
  sel?: SampleRange | null;
  /** Ascending positions at which the sound can be cut into several files, and names for what begins there. */
  markers?: readonly number[];
  mnames?: Readonly<Record<number, string>>;
  /** What must be written under a work that uses the sound. */
  credits?: readonly string[] | undefined;
  /** Runs after a file has really been saved; `whole` tells that nothing of the sound was left out. */
  onSaved?(whole: boolean): void;
  /** Shows again what the dialog took the place of: where the sound was made, to be changed and saved once more. */
  back?(): void;
}

/** Opens the dialog, with a format chosen if one is given. The audio editor gives its clip when there is no source. */
export const openAudioExportDialog =
  operation<(format?: ExportFormat | null, source?: AudioExportSource | null) => Promise<void>>(
    'openAudioExportDialog',
  );

/**
 * Called when the browser has no room for a file: whoever keeps what can be spared gives it up. Answers whether there was
 * anything.
 */
export const makeRoom = operation('makeRoom', async (): Promise<boolean> => false);
