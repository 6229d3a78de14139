/** What this room asks of rooms above it. A control that needs one shows only once it is provided. */
import { operation } from '../../shell';
import type { NamedAudio } from './types';

/** Adds sounds to the multitrack, a track each, and shows it. */
export const sendToMixer = operation<(tracks: readonly NamedAudio[]) => Promise<void>>('sendToMixer');

/** Asks for a link and opens the file behind it there: "open", "insert", "mix", "batch", "video" or "clips". */
export const openLinkDialog = operation<(target: string) => void>('openLinkDialog');
