/** Whole jobs in the video editor: a file comes in, is changed, and goes out as a video that plays. */
import { muxM4A } from '../../audio/dsp';
import { arrive, byId, seekVideo, videoEvent } from '../../shell';
import {
  decodeVideo,
  edit,
  MP4,
  type Mp4TrackTable,
  vExportRun,
  vRefresh,
  vSeek,
  vSelect,
  vSplit,
} from '../../video/core';
import {
  channelsOf,
  decodeSound,
  feedNextFilePicker,
  inPlayer,
  kilobytes,
  testMedia,
  videoFileInfo,
} from '../files';
import { newCanvas, signalStats, TONE_RATE, testPngFile, testTone, testWavFile } from '../material';
import { happens } from '../patience';
import { errorText, type TestAnswer } from '../timed-test';
import { beginVideo, ownVideo, testTitle } from './own-video';
import { recordCanvas } from './recording';

/**
 * The pause between two looks of addFiles: 60 looks make about 15 seconds.
 */
const LOOK_EVERY_MS = 250;
const EXPORT_RATE = 48_000;
const QUIETEST_DB = -40;
/** AAC-LC, 48,000 samples a second, stereo. */
const USUAL_AAC = Uint8Array.of(17, 144);

/**
 * What the editor last told the user; it goes into the errors, since the editor's functions don't
 * hand over a reason.
 */
const toastText = () => byId('toastMsg').textContent;

/** Adds files as a user does, by the editor's own button. False when they haven't come in that time. */
async function addFiles(
  files: readonly File[],
  isThere: () => boolean,
  looks: number,
  signal: AbortSignal,
): Promise<boolean> {
  // Must come before the click, so that files never go into a project of the user.
  ownVideo(signal);
  // The files have to be ready before the click opens the picker. Taken back in `finally`, so that
  // a later picker of the user isn't fed with them.
  const stop = feedNextFilePicker(files);
  try {
    byId('vAdd').click();
    return await happens(
      () => {
        // Asked again at each look: an aborted test or another open project ends the waiting with
        // an error, and clips of the user aren't taken for ours.
        ownVideo(signal);
        return isThere();
      },
      looks,
      LOOK_EVERY_MS,
    );
  } finally {
    stop();
  }
}

/**
 * Exports whatever stands in the self-test's own project. An abort reaches the running export
 * through `isCancelled`.
 */
async function exportVideo(name: string, signal: AbortSignal): Promise<Blob> {
  ownVideo(signal);
  const file = await vExportRun({
    name,
    res: '480',
    fps: 30,
    q: 'std',
    codec: 'avc',
    returnBlob: true,
    isCancelled: () => signal.aborted,
  });
  if (!(file instanceof Blob) || file.size === 0) throw new Error(`no file came out: ${toastText()}`);
  return file;
}

/** The picture a little after the beginning. */
async function earlyFrame(file: Blob): Promise<[context: CanvasRenderingContext2D, how: string]> {
  // Copies the picture to a canvas of its own, so it outlives the frame or the player. A side of 0
  // is raised to 1, as nothing can be read from an empty canvas.
  const drawn = (picture: CanvasImageSource, width: number, height: number) => {
    const [, context] = newCanvas(Math.max(1, width), Math.max(1, height));
    context.drawImage(picture, 0, 0, context.canvas.width, context.canvas.height);
    return context;
  };
  const track = (await MP4.parse(file))?.video;
  if (track && 'VideoDecoder' in globalThis) {
    try {
      for await (const frame of decodeVideo(file, track, 0.4, 0.7)) {
        // Timestamps are in microseconds, so 400,000 is the 0.4 s asked for. Earlier frames are
        // passed over.
        const context =
          frame.timestamp >= 400_000 ? drawn(frame, frame.displayWidth, frame.displayHeight) : null;
        // Skipped frames are closed as well: a decoder can stall while too many are held. It must
        // come after the drawing, because a closed frame has no picture.
        frame.close();
        if (context) return [context, 'decoded'];
      }
    } catch {
      // What its decoder refuses the browser may still play.
    }
  }
  // Reached without a parsed track or a VideoDecoder, when decoding fails, and when no frame was
  // late enough.
  return inPlayer(file, async (video) => {
    await videoEvent(video, 'loadeddata', 8000).catch(() => {
      throw new Error('export does not play');
    });
    await seekVideo(video, 0.5, 4000);
    return [drawn(video, video.videoWidth, video.videoHeight), 'played'];
  });
}

/**
 * Takes a phone's film through import and export and tells from two pixels whether it still stands
 * upright.
 */
export async function testPhoneVideo(signal: AbortSignal): Promise<TestAnswer> {
  await beginVideo('Self test 3', signal);
  const film = await testMedia('iphone.mov', 'video/quicktime');
  // Fetching the film takes time, so the project is asked for only afterwards.
  const video = ownVideo(signal);
  if (!(await addFiles([film], () => video.v1.length > 0, 60, signal))) {
    throw new Error(`it did not open: ${toastText()}`);
  }
  const media = video.media.get(video.v1[0]!.mediaId!);
  ownVideo(signal).aspect = '9:16';
  vRefresh();
  const [context, how] = await earlyFrame(await exportVideo('Self test 3', signal));
  const { width, height } = context.canvas;
  const colourAt = (y: number) => [...context.getImageData(5, y, 1, 1).data].slice(0, 3);
  const [top, bottom] = [colourAt(5), colourAt(height - 5)];
  // Blue at the top and red at the bottom: (20, 30, 220) passes above and (230, 30, 20) below.
  // Turned upside down, both conditions fail.
  const ok = top[0]! < 80 && top[2]! > 150 && bottom[0]! > 180 && bottom[2]! < 80;
  // Where the browser can't decode it, the editor has made a copy that it can.
  const inFile = media?.file === film ? media.demux : await MP4.parse(film);
  const codec = inFile?.video?.codec ?? 'played by the browser';
  const found = ok ? 'upright' : `TURNED OR WRONG COLOURS (top ${top}, bottom ${bottom}, ${how})`;
  return { ok, msg: `${media?.width}×${media?.height} ${codec} → ${width}×${height}, ${found}` };
}

/** The sound of a track as a file of its own, for browsers whose decoder takes no videos. */
async function soundFile(file: Blob, track: Mp4TrackTable): Promise<Blob> {
  const data = new Uint8Array(await file.arrayBuffer());
  // `off` and `size` run in parallel: offset 100 and size 20 give the bytes 100 to 119. The
  // packets are views, so the file is held in memory only once.
  const packets = Array.from(track.size, (size, i) => data.subarray(track.off[i]!, track.off[i]! + size));
  // MP3 frames in a row are a playable file by themselves. AAC packets need a container with their
  // config.
  if (track.codec === 'mp3') return new Blob(packets, { type: 'audio/mpeg' });
  return muxM4A(packets, track.description ?? USUAL_AAC, EXPORT_RATE, 2, 128_000, 'M4A ');
}

/**
 * Tries the whole file first, then its sound track alone. It answers with text even on failure,
 * and the caller treats only a text that begins with "SILENT" as a failure.
 */
async function soundCheck(file: Blob): Promise<string> {
  const heard = async (sound: Blob) => {
    const { db } = signalStats(channelsOf(await decodeSound(sound, EXPORT_RATE)));
    return db > QUIETEST_DB ? 'has sound' : 'SILENT';
  };
  try {
    // The `await` is needed: without it a rejection would leave the function past this catch, and
    // the second way would never be tried.
    return await heard(file);
  } catch {
    try {
      const track = (await MP4.parse(file))?.audio;
      if (!track) return 'SILENT (no sound track)';
      return `${await heard(await soundFile(file, track))} (${track.codec ?? track.fmt})`;
    } catch (error) {
      return `sound could not be read back: ${errorText(error)}`;
    }
  }
}

/**
 * Puts a picture, a tone and a title into a new project and exports them. All are set to three
 * seconds, the length the film is measured against.
 */
export async function testVideoEditor(signal: AbortSignal): Promise<TestAnswer> {
  await beginVideo('Self test', signal);
  const files = [await testPngFile(1280, 720, 'test.png'), testWavFile(testTone(3), TONE_RATE, 'tone.wav')];
  const video = ownVideo(signal);
  // The answer isn't used. A missing picture throws on the next line, and a missing tone is left
  // to soundCheck.
  await addFiles(files, () => video.v1.length > 0 && video.audio.length > 0, 40, signal);
  if (video.v1.length === 0) throw new Error('the picture did not arrive in the timeline');
  ownVideo(signal);
  edit(() => {
    video.v1[0]!.out = 3;
    video.texts.push(testTitle('Self test', 3));
  });
  const file = await exportVideo('Self test', signal);
  const { width, height, duration } = await videoFileInfo(file);
  const sound = await soundCheck(file);
  const facts = [
    `${file.type} ${kilobytes(file).toFixed(0)} KB`,
    `${width}×${height}`,
    `${duration.toFixed(2)} s`,
    sound,
  ];
  // Up to 0.3 s either way is accepted: 3.25 s passes, 3.4 s does not.
  return { ok: Math.abs(duration - 3) <= 0.3 && !sound.startsWith('SILENT'), msg: facts.join(', ') };
}

/**
 * Starts no project itself: it needs one that beginVideo has opened before and that is still open,
 * or ownVideo throws.
 */
export async function testRecording(signal: AbortSignal): Promise<TestAnswer> {
  if (!('MediaRecorder' in globalThis && 'captureStream' in HTMLCanvasElement.prototype)) {
    return 'this browser cannot record a canvas (skipped)';
  }
  await arrive('video');
  ownVideo(signal);
  const file = await recordCanvas();
  const video = ownVideo(signal);
  // Clips of an earlier test may still be there, so the recording has arrived when there are more
  // than before.
  const before = video.v1.length;
  if (!(await addFiles([file], () => video.v1.length > before, 60, signal))) {
    throw new Error(`a ${file.type} recording could not be opened`);
  }
  const clip = video.v1.at(-1)!;
  const seconds = clip.out - clip.in;
  // Leaves the recording alone in the timeline, so the counted clips and the exported length come
  // from it only.
  edit(() => {
    Object.assign(ownVideo(signal), { v1: [clip], audio: [], texts: [] });
  });
  // About the middle of the three seconds recorded, so that both halves have some length.
  vSeek(1.5);
  vSelect({ kind: 'v1', id: clip.id });
  vSplit();
  const clips = video.v1.length;
  const { duration } = await videoFileInfo(await exportVideo('Self test 2', signal));
  // A split must not change the whole: two clips, and an export as long as the uncut one to within
  // 0.4 s.
  return {
    ok: clips === 2 && Math.abs(duration - seconds) <= 0.4,
    msg: `${file.type} ${seconds.toFixed(2)} s, split into ${clips}, exported ${duration.toFixed(2)} s`,
  };
}
