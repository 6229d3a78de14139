/** Reads what MP4, MOV, M4V and 3GP files say of their samples, so that decoders can be given exactly those. */
import { yieldToEventLoop } from '../../../../shell';
import type { DemuxedFile, Mp4TrackTable } from '../../types';
import { FileWindowReader } from '../packets/file-window';
import { BoxBytes } from './boxes';
import { readFragments } from './fragments';
import { topLevelBoxes } from './top-level';
import { readTrack } from './tracks';

/** The tables of the first video and the first sound track; none when the file has neither. */
async function parse(file: Blob): Promise<DemuxedFile | null> {
  const reader = new FileWindowReader(file);
  const movie = await readMovie(reader);
  if (!movie) return null;
  const mvhd = movie.find(movie.all, 'mvhd');
  const timescale = (mvhd && movie.u32(mvhd.start + (movie.u8(mvhd.start) === 1 ? 20 : 12))) || 1000;
  const found: DemuxedFile = {};
  for (const trak of movie.boxes(movie.all)) {
    if (trak.type !== 'trak') continue;
    // A long film has hundreds of thousands of samples.
    await yieldToEventLoop();
    const track = readTrack(movie, trak, timescale, file.size);
    if (track?.handler === 'vide') found.video ??= track;
    else if (track) found.audio ??= track;
  }
  const tracks: Mp4TrackTable[] = [found.video, found.audio].filter((track) => track !== undefined);
  if (tracks.length === 0) return null;

  // A recorder may put its first seconds into the ordinary tables and only what follows into fragments.
  const mvex = movie.find(movie.all, 'mvex');
  if (mvex || tracks.some(({ n }) => n === 0)) await readFragments(reader, movie, mvex, tracks);
  return found;
}

/** The inside of the "moov" box. */
async function readMovie(reader: FileWindowReader): Promise<BoxBytes | null> {
  for await (const { type, start, end } of topLevelBoxes(reader)) {
    if (type === 'moov') return new BoxBytes(await reader.get(start, end - start));
  }
  return null;
}

export const MP4 = { parse };
