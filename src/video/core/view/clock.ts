/** Times as the user wants to read them: in seconds, or in frames. */
import { formatTime } from '../../../shell';
import { formatTimecode } from '../operations';
import { VX } from '../vx';

/** For the playhead, the project's length and the ruler. */
export function clockText(seconds: number, decimals = 2): string {
  return VX.tcMode === 'tc' && formatTimecode.provided
    ? formatTimecode(seconds)
    : formatTime(seconds, decimals);
}
