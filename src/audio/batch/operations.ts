/** What the room's files call across each other. */
import { operation } from '../../shell';

/** Brings the view in line with the batch. */
export const updateBatchView = operation<() => void>('updateBatchView');
