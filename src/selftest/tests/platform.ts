/** What the browser itself can do. */
import { buildAacConfig, loadMp3Encoder, muxM4A, unwrapAdts } from '../../audio/dsp';
import { hexText, Store } from '../../shell';
import { yesOrNo } from '../features';
import { decodeSound, testMedia, videoFileInfo } from '../files';
import { newCanvas, TONE_RATE } from '../material';
import { errorText, type TestAnswer } from '../timed-test';

/**
 * The H.264 entries come first, then VP9 and AV1. Only an `avc1` entry can make testVideoEncoders
 * pass; the last two are just told in its message.
 */
const VIDEO_CODECS = ['avc1.640028', 'avc1.4d0028', 'avc1.42001f', 'vp09.00.10.08', 'av01.0.08M.08'];
const AAC = 'mp4a.40.2';
const SOUND = { sampleRate: 48_000, numberOfChannels: 2, bitrate: 128_000 };
/** Samples in one packet of AAC. */
const AAC_FRAME = 1024;
/**
 * A tenth of a second at the rate of SOUND, and a little under five packets: 4800 / 1024 is about
 * 4.7.
 */
const TEST_FRAMES = 4800;

/** Browsers refuse what they don't know at all by an error. */
async function whichWork(
  codecs: readonly string[],
  isSupported: (codec: string) => Promise<{ supported?: boolean }>,
): Promise<Record<string, boolean>> {
  // Each codec is asked with its own catch. Without it one refusal by error would reject the
  // Promise.all below, and the answers for the other codecs would be lost.
  const answers = codecs.map(async (codec) => {
    const answer = await isSupported(codec).catch(() => null);
    return [codec, answer?.supported === true] as const;
  });
  return Object.fromEntries(await Promise.all(answers));
}

/**
 * Asks for 1080p at 30 frames a second but encodes nothing. One supported H.264 entry is enough to
 * pass.
 */
export async function testVideoEncoders(): Promise<TestAnswer> {
  if (!('VideoEncoder' in globalThis)) return { ok: false, msg: 'no VideoEncoder' };
  const film = { width: 1920, height: 1080, bitrate: 8_000_000, framerate: 30 };
  const works = await whichWork(VIDEO_CODECS, (codec) => VideoEncoder.isConfigSupported({ codec, ...film }));
  return { ok: VIDEO_CODECS.some((codec) => codec.startsWith('avc1') && works[codec]), msg: yesOrNo(works) };
}

/**
 * `chunks` keeps the order in which the encoder gave them out. `config` stays empty when the
 * encoder described nothing.
 */
interface AacProbe {
  chunks: Uint8Array[];
  config: Uint8Array;
}

/**
 * Encodes a short silence and collects what comes out. Errors reach it in two ways, thrown by a
 * call or told to the callback, and both end in the catch below.
 */
async function probeAac(): Promise<AacProbe> {
  const chunks: Uint8Array[] = [];
  let config = new Uint8Array();
  let failure: unknown = null;
  const encoder = new AudioEncoder({
    output(chunk, about) {
      const bytes = new Uint8Array(chunk.byteLength);
      chunk.copyTo(bytes);
      chunks.push(bytes);
      // The description is optional and need not come with each chunk, so the first one that isn't
      // empty is kept.
      const told = about?.decoderConfig?.description;
      if (told && config.length === 0) {
        // The description may be a view into a larger buffer. Offset and length cut out just its
        // own bytes, and `slice` makes a copy that no longer depends on the encoder's memory.
        config = ArrayBuffer.isView(told)
          ? new Uint8Array(told.buffer as ArrayBuffer, told.byteOffset, told.byteLength).slice()
          : new Uint8Array(told as ArrayBuffer).slice();
      }
    },
    // A failure inside the encoder is told here and not thrown, so it is kept for the catch below.
    error(error) {
      failure = error;
    },
  });
  try {
    encoder.configure({ codec: AAC, ...SOUND, aac: { format: 'aac' } } as AudioEncoderConfig);
    const silence = new AudioData({
      format: 'f32-planar',
      sampleRate: SOUND.sampleRate,
      numberOfFrames: TEST_FRAMES,
      numberOfChannels: SOUND.numberOfChannels,
      timestamp: 0,
      data: new Float32Array(TEST_FRAMES * SOUND.numberOfChannels),
    });
    encoder.encode(silence);
    // The encoder holds its own reference to the samples once `encode` has returned, so ours can
    // be released at once.
    silence.close();
    // The chunks arrive by callback. Only after the flush have they all come; returning earlier
    // would give an incomplete list.
    await encoder.flush();
  } catch (error) {
    // The encoder's own word says more than that of a call which came too late.
    throw failure ?? error;
  } finally {
    // An encoder that has failed is closed already, and closing it again would throw and hide the
    // real error.
    if (encoder.state !== 'closed') encoder.close();
  }
  return { chunks, config };
}

/** What stands in M4A files of this encoder, and in which forms the browser reads them. */
async function aboutAac(): Promise<string> {
  const { chunks, config } = await probeAac();
  const [first] = chunks;
  const plainConfig = buildAacConfig(config, SOUND.sampleRate, SOUND.numberOfChannels);
  let text = ` · AAC frames ${chunks.length}, first bytes ${first ? hexText(first.subarray(0, 2)) : '-'}`;
  text += `, config ${config.length} bytes`;
  // A config of up to five bytes is told by its length alone. Of a longer one the first 40 bytes
  // are shown, beside what buildAacConfig made of it.
  if (config.length > 5) text += ` (${hexText(config.subarray(0, 40))}) → ${hexText(plainConfig)}`;
  if (first && unwrapAdts(first).asc) text += ', ADTS (unwrapped)';

  const frames = chunks.map((chunk) => unwrapAdts(chunk).data);
  // Counts whole packets, not the samples put in: five packets give a length of 5 × 1024 = 5120,
  // though only 4800 were encoded.
  const whole = { prime: 0, len: frames.length * AAC_FRAME };
  const { sampleRate, numberOfChannels, bitrate } = SOUND;
  // The forms differ only in these last arguments. Packets, config and rates are the same, so a
  // form that can't be read points to the layout of the file.
  const file = (...how: [trim: typeof whole | null, options?: { noEdit?: boolean; moovLast?: boolean }]) =>
    muxM4A(frames, plainConfig, sampleRate, numberOfChannels, bitrate, 'M4A ', ...how);
  const ways = {
    m4a: file(whole),
    'no-edit': file(whole, { noEdit: true }),
    'index-last': file(null, { moovLast: true }),
  };
  const read = await Promise.all(
    Object.entries(ways).map(async ([way, made]) => {
      // A form that can't be decoded becomes "NO" and does not reject, so the others are still
      // told.
      const isRead = await decodeSound(made, sampleRate).then(Boolean, () => false);
      return `${way}:${isRead ? 'ok' : 'NO'}`;
    }),
  );
  return `${text} · read back ${read.join(' ')}`;
}

/**
 * Without an AudioEncoder the result hangs on whether the MP3 encoder loads. Otherwise one
 * supported codec, AAC or Opus, is enough.
 */
export async function testAudioEncoders(): Promise<TestAnswer> {
  if (!('AudioEncoder' in globalThis)) {
    const ok = await loadMp3Encoder().then(
      () => true,
      () => false,
    );
    const loaded = yesOrNo({ 'MP3 encoder': ok }).replace(':', ': ');
    return { ok, msg: `no AudioEncoder: video sound is made as MP3 instead (${loaded})` };
  }
  // The probe only informs: its failure becomes part of the message and leaves `ok` as it is.
  const probe = await aboutAac().catch((error) => ` · AAC probe failed: ${errorText(error)}`);
  const works = await whichWork([AAC, 'opus'], (codec) => AudioEncoder.isConfigSupported({ codec, ...SOUND }));
  return { ok: Object.values(works).includes(true), msg: yesOrNo(works) + probe };
}

/**
 * Blurs a single white pixel at (10, 10) and looks at (6, 10), four pixels to the left. The alpha
 * there stays 0 unless the filter has really spread the dot.
 */
export async function testCanvasBlur(): Promise<TestAnswer> {
  const [dot, from] = newCanvas(21, 21);
  from.fillStyle = '#fff';
  from.fillRect(10, 10, 1, 1);
  const [, to] = newCanvas(21, 21);
  to.filter = 'blur(3px)';
  to.drawImage(dot, 0, 0);
  // Changes the message only; the blur has to show in either case.
  const isDrawnHere = '__cfShim' in globalThis;
  return {
    ok: to.getImageData(6, 10, 1, 1).data[3]! > 0,
    msg: isDrawnHere ? 'drawn by Velmoran (this browser has no canvas filters)' : 'native',
  };
}

export async function testStorage(): Promise<TestAnswer> {
  // Browsers without the storage manager or without its estimate give undefined here. The test
  // goes on, as the estimate is not part of the verdict.
  const estimate = await navigator.storage?.estimate?.();
  const t = Date.now();
  await Store.put('selftest', { t });
  const read = (await Store.get('selftest')) as { t?: number } | undefined;
  await Store.del('selftest');
  // Usage and quota may each be missing from an estimate, and then count as 0 MB. A megabyte is a
  // million bytes here.
  const megabytes = (bytes = 0) => `${Math.round(bytes / 1e6)} MB`;
  const msg = estimate ? `${megabytes(estimate.usage)} used of ${megabytes(estimate.quota)}` : 'no estimate';
  // Another time would be one that an earlier run has left.
  return { ok: read?.t === t, msg };
}

/**
 * Reads the files one after another, sounds by their duration and films by their size. A file that
 * can't be read is told as "NO", and the rest are still tried.
 */
export async function testFileTypes(): Promise<TestAnswer> {
  const tone = async (file: File) => `${(await decodeSound(file, TONE_RATE)).duration.toFixed(1)}s`;
  const film = async (file: File) => {
    const { width, height } = await videoFileInfo(file);
    return `${width}×${height}`;
  };
  const files = [
    ...['tone.m4a', 'tone.flac', 'tone.ogg', 'tone.opus'].map((name) => [name, tone] as const),
    ...['iphone.mov', 'rot90.mp4'].map((name) => [name, film] as const),
  ];
  const parts: string[] = [];
  let ok = true;
  for (const [name, read] of files) {
    // A site without the file says nothing about the browser.
    const file = await testMedia(name).catch(errorText);
    const found = typeof file === 'string' ? null : await read(file).catch(() => null);
    ok &&= found !== null;
    parts.push(typeof file === 'string' ? file : `${name} ${found ?? 'NO'}`);
  }
  return { ok, msg: parts.join(' · ') };
}
