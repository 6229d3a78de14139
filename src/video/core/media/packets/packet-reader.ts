/** Just those parts of the reader of other formats that are used, so that no more is loaded. */
import { ADTS, FLAC, MATROSKA, MP3, MP4, MPEG_TS, OGG, QTFF, WAVE, WEBM } from 'mediabunny';

export { BlobSource, EncodedPacketSink, Input, MatroskaInputFormat } from 'mediabunny';

/** Their packets lie one behind the other, without a table: the last one is found by going through all. */
export const WITHOUT_TABLES: readonly unknown[] = [MP3, ADTS, FLAC];

/** MP4 and its kin are among them for sound that is stored as it is, which has no tables of use. */
export const FORMATS = [WEBM, MATROSKA, MP4, QTFF, WAVE, MP3, FLAC, OGG, ADTS, MPEG_TS];
