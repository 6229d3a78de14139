import { operation } from '../../../shell';

/** Brings the panel in line with the transcript. */
export const renderTranscriptPanel = operation<() => void>('renderTranscriptPanel');
