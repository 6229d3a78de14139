/** Imported files, and pictures and sounds on their way to the preview and out. */
import type { MediaOrigin, PlanarAudio } from '../../../audio/dsp';
import type { ItemId, MediaId, SoundItem, TimelineClip } from './items';

export interface FilmstripPicture {
  t: number;
  /** Address of a JPEG picture, 64 px high. */
  url: string;
}

/** What a camera file said of itself before it was converted. */
export interface ProMediaInfo {
  /** With its extension. */
  name: string;
  vcodec?: string;
  /** Timecode of its first frame. */
  tc?: string;
  /** 0 when unknown. */
  fps: number;
  w: number;
  h: number;
}

/** One imported file. */
export interface MediaRecord {
  /** The timeline inside a compound clip. */
  nest?: string;
  id: MediaId;
  file: File;
  /** Where the page can play it from; released and empty when the record is removed. */
  url: string;
  /** Without the extension. */
  name: string;
  kind: 'image' | 'audio' | 'video';
  /** As it is shown: a turned phone video counts upright. 0 for sound. */
  width: number;
  height: number;
  /** Seconds; 36000 for a photo. */
  duration: number;
  /**
   * For photos that were shown lately, to draw while editing: smaller than `width` and `height` when they are large.
   * `openFrameSource` gives all of it.
   */
  bitmap?: ImageBitmap;
  /** The sound of short sound files. Ask `decodeAudioRange` instead: it serves every file, hour-long ones in parts. */
  audio?: PlanarAudio;
  hasAudio: boolean;
  /** A sound file in which somebody speaks. Known from its import on, not stored. */
  speaks?: boolean;
  /** The file has sound of a kind that this browser can't play; `hasAudio` is off. */
  unheard?: boolean;
  /** The largest sample of every hundredth of a second. */
  peaks?: Float32Array;
  peaksBusy?: boolean;
  /** JPEG address, 80 px high. */
  thumb?: string;
  strip?: readonly FilmstripPicture[];
  /** What the file's own tables say; none for files that only the media element can play. */
  demux?: DemuxedFile | null;
  /** The whole sound, kept once it had to be decoded in one go; `null` when that failed. */
  audioAll?: PlanarAudio | null;
  /** A small copy that plays smoothly while editing; exports never use it. */
  proxyFile?: Blob;
  proxyUrl?: string;
  /** It is the edit copy of a camera file, of which this is known. */
  pro?: ProMediaInfo;
  /** The camera file itself, for masters; only until the page closes or after it was linked again. */
  proFile?: File;
  /** The file in the user's own library that it is a copy of. */
  libId?: string;
  /** Another editor sent it. */
  from?: MediaOrigin;
  /** The key of what it was last opened as in another editor. */
  openedAs?: string;
  /** Kept with the project but not offered in the bin. */
  hiddenInBin?: boolean;
  /** A sound whose file ends too early. Known from its import on, not stored. */
  isCut?: boolean;
  /** The file couldn't be read this time. It is kept and saved again, and its items stay. */
  missing?: boolean;
  /** Fields that other versions have stored with it: they are stored again as they are. */
  others?: object;
}

/** One track of an MP4 or MOV file. Times are in units of `timescale`. */
export interface Mp4TrackTable {
  handler: 'vide' | 'soun';
  /** Type of the first sample entry, for example "avc1". */
  fmt: string;
  timescale: number;
  /** Seconds. */
  duration: number;
  /** How players must turn the picture, 0 to 359 degrees. */
  rotation: number;
  /** Once turned, the picture must be mirrored left to right: some selfie cameras ask for it. */
  mirrored?: boolean;
  /** Where the first real edit begins; subtracted from every presentation time. */
  mediaStart: number;
  /** How much later than the file the track begins, where it does; `sampleTime` counts it in. */
  delay?: number;
  id: number;
  /** Coded size, before any turn. */
  width: number;
  height: number;
  /** Width of a pixel by its height, unless it is square. */
  pixelAspect?: number;
  cfg?: { type: 'avcC' | 'hvcC' | 'vpcC' | 'av1C'; data: Uint8Array };
  /** For the platform's decoder; none when it is unknown. */
  codec?: string;
  description?: Uint8Array;
  channels: number;
  sampleRate: number;
  n: number;
  /** Per sample; all empty for tracks without `codec`, which may count one sample per audio frame. */
  off: Float64Array;
  size: Uint32Array;
  dts: Float64Array;
  cts: Float64Array;
  key: Uint8Array;
  fragmented?: boolean;
  /** The file ends before the track does, like one that was only half copied. */
  breaksOff?: boolean;
}

export interface DemuxedFile {
  video?: Mp4TrackTable;
  audio?: Mp4TrackTable;
}

/** A 3D colour table, red running fastest. */
export interface CubeLut {
  name: string;
  /** Edge length. */
  n: number;
  /** RGBA, 8 bits each. */
  data: Uint8Array;
  /** The same as half floats; none where the platform has none. */
  h: Uint16Array | null;
}

// ---------------------------------------------------------------- Pictures and sounds on their way out

/** What can be drawn as a clip's picture. */
export type Picture = VideoFrame | ImageBitmap | HTMLVideoElement | HTMLCanvasElement | OffscreenCanvas;

/** One picture of a clip, always upright. */
export interface FrameImage {
  img: Picture;
  /** Size in pixels. */
  iw: number;
  ih: number;
  /** Degrees by which it still has to be turned: 0 from every source of this room. */
  rot: number;
  /** When it begins to show, in source seconds, where that is known. */
  since?: number;
  /** Its own source time, from a player that may be a moment behind. */
  at?: number;
}

/** The pictures to draw, by clip. Clips without one are left out of the frame. */
export type Frames = Readonly<Record<ItemId, FrameImage | null | undefined>>;

/** Gives a clip's exact pictures, best asked in the order of time. */
export interface FrameSource {
  /** By source seconds. The picture is good until the next call or `close`. */
  at(t: number): Promise<FrameImage | null>;
  /**
   * The same, as the decoder gave it; none when it has to be turned first. Not every source has it. With `alone` nothing
   * else, such as an encoder, needs the machine meanwhile.
   */
  frameAt?(t: number, alone?: boolean): Promise<VideoFrame | null>;
  close(): void;
}

/** When an item sounds, and how loud. */
export interface AudioPlanEntry {
  it: TimelineClip | SoundItem;
  /** Timeline seconds. */
  start: number;
  dur: number;
  /** Gain at a time counted from the item's start. */
  g(t: number): number;
}

/** When somebody speaks: 1 or 0 for each frame of the project. */
export interface DuckActivity {
  /** Frames per second. */
  rate: number;
  act: Uint8Array;
}

/** The short side of the finished picture, or a size of its own: "=1280x534". */
export type OutputSize = '480' | '720' | '1080' | '1440' | '2160' | `=${number}x${number}`;

export interface ExportOptions {
  /** Without the extension. */
  name: string;
  res: OutputSize;
  fps: number;
  q?: 'std' | 'high' | 'max';
  /** Takes the place of `q`. */
  mbps?: number;
  /** The family to try first. */
  codec?: 'avc' | 'hevc' | 'av1';
  container?: 'mp4' | 'webm';
  /** Loudness to aim at; none leaves the sound as it is. */
  lufs?: number | null;
  /** From the in point to the out point only. */
  range?: boolean;
  /** May be written straight to a file that the user chooses. */
  stream?: boolean;
  /** Hands the file back instead of saving it. */
  returnBlob?: boolean;
  /** Reports into the caller's dialog, which stays open. */
  ui?: { set(fraction: number, status?: string): void };
  /** From the export's own progress to the caller's. */
  pre?(fraction: number): number;
  /** Stands before the percentage. */
  label?: string;
  isCancelled?(): boolean;
  /** Bits per second of sound. */
  abr?: number;
  /** A key of `EXPORT_PRESETS`, remembered with the last choices. */
  preset?: string;
}

/** Times in seconds. */
export interface CaptionCue {
  start: number;
  dur: number;
  text: string;
}
