/*
 * Checks the MP4 reader from two sides. First, mediabunny writes whole files from packets with
 * recognisable bytes, and the tables that MP4.parse returns are used to find those bytes again,
 * also after a file is cut short or its headers are altered. Then small helpers put movies
 * together box by box, nested as in a real file, for cases such as edit lists, mirrored pictures
 * and damaged counts. The last test hands configuration bytes straight to videoCodec.
 */
import {
  BufferTarget,
  EncodedAudioPacketSource,
  EncodedPacket,
  EncodedVideoPacketSource,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';
import { expect, test } from 'vitest';
import { videoCodec } from './codec-text';
import { MP4 } from './index';

// ---------------------------------------------------------------- Files that another program wrote

const RATE = 30;
const SAMPLES = 84;
/**
 * SAMPLES is three whole groups. A group is one key and nine triples, 1 + 27, so the reordering in
 * shownAt never reaches into the next group.
 */
const GROUP = 28;
/** H.264, baseline. */
const AVC = Uint8Array.of(1, 0x42, 0xc0, 0x1e, 0xff, 0xe1, 0, 4, 0x67, 0x42, 0xc0, 0x1e, 1, 0, 1, 0x68);
const AAC_LC = Uint8Array.of(0x12, 0x10);

/** Each packet's bytes say which one it is. */
const content = (mark: number, i: number) => new Uint8Array(10 + (i % 7)).fill(mark + i);

/** When a picture shows, by its place in the file: after each group's key, every third comes before two earlier ones. */
function shownAt(i: number): number {
  // In the first group, samples 1, 2 and 3 show at 3, 1 and 2, so decoding order and showing order
  // differ and a mix-up of dts and cts would be noticed.
  const place = i % GROUP;
  return i + (place === 0 ? 0 : place % 3 === 1 ? 2 : -1);
}

/**
 * Packets are added in decoding order while their timestamps say when they show. The buffer can be
 * read only after finalize.
 */
async function write(fastStart: false | 'in-memory' | 'fragmented'): Promise<Blob> {
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat({ fastStart, minimumFragmentDuration: 1 }), target });
  const video = new EncodedVideoPacketSource('avc');
  const sound = new EncodedAudioPacketSource('aac');
  output.addVideoTrack(video, { frameRate: RATE });
  output.addAudioTrack(sound);
  await output.start();
  const avc = { codec: 'avc1.42c01e', codedWidth: 320, codedHeight: 180, description: AVC };
  const aac = { codec: 'mp4a.40.2', sampleRate: 44_100, numberOfChannels: 2, description: AAC_LC };
  for (let i = 0; i < SAMPLES; i++) {
    const type = i % GROUP === 0 ? 'key' : 'delta';
    const picture = new EncodedPacket(content(1, i), type, shownAt(i) / RATE, 1 / RATE);
    await video.add(picture, { decoderConfig: avc });
    const packet = new EncodedPacket(content(101, i), 'key', i / RATE, 1 / RATE);
    await sound.add(packet, { decoderConfig: aac });
  }
  await output.finalize();
  return new Blob([target.buffer!]);
}

test.each([false, 'in-memory', 'fragmented'] as const)(
  'each sample of a file is found where it lies and when it shows (fast start: %s)',
  async (fastStart) => {
    // Video marks run from 1 to 84 and sound marks from 101 to 184, so bytes taken from the wrong
    // track or sample can't match by chance.
    const file = await write(fastStart);
    const bytes = new Uint8Array(await file.arrayBuffer());
    const { video, audio } = (await MP4.parse(file))!;
    for (const [track, mark] of [
      [video!, 1],
      [audio!, 101],
    ] as const) {
      const samples = Array.from(track.off, (at, i) => bytes.slice(at, at + track.size[i]));
      expect(samples).toEqual(Array.from({ length: SAMPLES }, (_, i) => content(mark, i)));
    }
    const frames = Array.from(video!.cts, (time) => Math.round((time / video!.timescale) * RATE));
    expect(frames).toEqual(Array.from({ length: SAMPLES }, (_, i) => shownAt(i)));
    expect([...video!.key].flatMap((key, i) => (key ? i : []))).toEqual([0, GROUP, 2 * GROUP]);
    expect(video).toMatchObject({ codec: 'avc1.42c01e', width: 320, height: 180, rotation: 0, mediaStart: 0 });
    expect(audio).toMatchObject({ codec: 'mp4a.40.2', channels: 2, sampleRate: 44_100, description: AAC_LC });
  },
);

test('a recording that broke off keeps what came before', async () => {
  const file = await write('fragmented');
  const whole = (await MP4.parse(file))!.video!;
  // This finds the type, four bytes into the box, so the cut leaves 154 bytes of the last "moof".
  // When a read passes the cut, BoxBytes throws a RangeError, and readFragments stops but keeps
  // the samples already added. That is why the count is only given bounds.
  const lastFragment = Buffer.from(await file.arrayBuffer()).lastIndexOf('moof');
  const { video } = (await MP4.parse(file.slice(0, lastFragment + 150)))!;
  expect(video!.n).toBeGreaterThanOrEqual(GROUP);
  expect(video!.n).toBeLessThan(SAMPLES);
  expect(video!.off).toEqual(whole.off.slice(0, video!.n));
});

test('a recording whose program didn’t know its length is as long as its samples', async () => {
  const file = Buffer.from(await (await write('fragmented')).arrayBuffer());
  for (let at = file.indexOf('mdhd'); at >= 0; at = file.indexOf('mdhd', at + 1)) {
    // With version 0 the fields are four bytes wide and the duration lies 20 bytes after the type.
    // Version 1 has wider fields, and the write below would hit another one.
    expect(file[at + 4]).toBe(0);
    file.writeUInt32BE(0xffff_ffff, at + 20);
  }
  const { video, audio } = (await MP4.parse(new Blob([file])))!;
  expect(video!.duration).toBeCloseTo(SAMPLES / RATE, 1);
  expect(audio!.duration).toBeCloseTo(SAMPLES / RATE, 1);
});

// ---------------------------------------------------------------- Rare files, box by box

type Part = number | Uint8Array | readonly Part[];

/** Numbers take four bytes each. */
function bytes(...parts: Part[]): Uint8Array {
  const flat = parts.flatMap(function spread(part): number[] {
    // The shifts work on 32 bits, so -1 and 0xffff_ffff both become four bytes of 255. Fields
    // narrower than four bytes have to be passed as a Uint8Array.
    if (typeof part === 'number') return [part >>> 24, (part >>> 16) & 255, (part >>> 8) & 255, part & 255];
    return part instanceof Uint8Array ? [...part] : part.flatMap(spread);
  });
  return Uint8Array.from(flat);
}
const text = (value: string) => new TextEncoder().encode(value);
const zeros = (count: number) => new Uint8Array(count);
const box = (type: string, ...parts: Part[]) => {
  // The size counts the eight bytes of the header too, so an empty box has size 8.
  const inside = bytes(...parts);
  return bytes(inside.length + 8, text(type), inside);
};

interface TrackParts {
  kind?: 'vide' | 'soun';
  matrix?: readonly number[];
  /**
   * Durations count in the movie's timescale, 1000 here, but media times in the track's own, 600.
   * A media time of -1 stands for an empty stretch.
   */
  edits?: readonly (readonly [duration: number, mediaTime: number])[];
  /** The sample entry after its size and type. */
  entry?: Part;
  fmt?: string;
  /** Samples told by the size table, all of this size. */
  samples?: readonly [count: number, size: number];
}

/**
 * The first two rows of the track's matrix, three values each. The zeros written after them cover
 * the third row, the width and the height.
 */
const UPRIGHT = [1, 0, 0, 0, 1, 0] as const;

/** Two samples of a second each, in one chunk at byte 100. */
function track({
  kind = 'vide',
  matrix = UPRIGHT,
  edits,
  entry = zeros(78),
  fmt = 'none',
  samples = [2, 10],
}: TrackParts) {
  // Every track gets the id 7. readFragments keeps its tracks in a map by id, so two tracks from
  // here would collide in a fragmented movie.
  return box(
    'trak',
    box(
      'tkhd',
      0,
      0,
      0,
      7,
      zeros(24),
      matrix.map((value) => value * 0x1_0000),
      zeros(20),
    ),
    edits
      ? box(
          'edts',
          box(
            'elst',
            0,
            edits.length,
            edits.map(([duration, time]) => [duration, time, 0x1_0000]),
          ),
        )
      : [],
    box(
      'mdia',
      box('mdhd', 0, 0, 0, 600, 1200, 0),
      box('hdlr', 0, 0, text(kind), zeros(12)),
      box(
        'minf',
        box(
          'stbl',
          box('stsd', 0, 1, box(fmt, entry)),
          box('stsz', 0, samples[1], samples[0]),
          box('stco', 0, 1, 100),
          box('stsc', 0, 1, 1, samples[0], 1),
          box('stts', 0, 1, samples[0], 600),
        ),
      ),
    ),
  );
}

/**
 * The zeros at the end make the file long enough to hold the default samples, bytes 100 to 120,
 * since readSampleTables drops samples that end beyond the file.
 */
const movie = (...tracks: Uint8Array[]) =>
  MP4.parse(
    new Blob([
      box('ftyp'),
      zeros(0),
      box('moov', box('mvhd', 0, 0, 0, 1000, 0), ...tracks),
      zeros(500),
    ] as BlobPart[]),
  );

const avcEntry = [zeros(78), box('avcC', AVC)];

test('players turn and mirror a picture as the matrix of its track says', async () => {
  // The last two matrices have a negative determinant, which no turn alone can give: they are the
  // mirrored ones. For the others the field has to be undefined, as toBe doesn't accept false in
  // its place.
  const cases = [
    [[1, 0, 0, 0, 1, 0], 0, undefined],
    [[0, 1, 0, -1, 0, 0], 90, undefined],
    [[0, -1, 0, 1, 0, 0], 270, undefined],
    [[-1, 0, 0, 0, 1, 0], 0, true],
    [[0, 1, 0, 1, 0, 0], 90, true],
  ] as const;
  for (const [matrix, rotation, mirrored] of cases) {
    const found = await movie(track({ matrix }));
    expect(found?.video?.rotation, String(matrix)).toBe(rotation);
    expect(found?.video?.mirrored, String(matrix)).toBe(mirrored);
  }
});

test('an edit list says where a track begins, and how late', async () => {
  // The empty stretch of 500 is half a second, which makes a delay of 300 in the track's
  // timescale. Media time 40 falls inside the first picture, so video begins with the next one at
  // 600, while sound begins at 40 itself.
  const edits = [
    [500, -1],
    [2000, 40],
  ] as const;
  const cut = await movie(
    track({ edits, entry: avcEntry, fmt: 'avc1' }),
    track({ edits, kind: 'soun', entry: zeros(28) }),
  );
  // Pictures begin with the first whole one.
  expect(cut?.video).toMatchObject({
    mediaStart: 600,
    delay: 300,
    codec: 'avc1.42c01e',
    key: Uint8Array.of(1, 1),
  });
  expect(cut?.audio).toMatchObject({ mediaStart: 40, delay: 300 });
  expect((await movie(track({})))?.video?.mediaStart).toBe(0);
});

test('samples that a half-copied file has lost are left out', async () => {
  const whole = new Blob([
    box('moov', track({ entry: avcEntry, fmt: 'avc1', samples: [40, 20] })),
  ] as BlobPart[]);
  // The file has 414 bytes and no filler. Its size caps the count at 20 samples of 20 bytes, and
  // of those the 15 that end by byte 414 stay, as (414 - 100) / 20 is 15.7.
  const cut = (await MP4.parse(whole))?.video;
  expect(cut).toMatchObject({ n: Math.floor((whole.size - 100) / 20), breaksOff: true });
});

test('the first track of each kind counts, and a file without any has no tables', async () => {
  const [first, second] = [
    [1, 0, 0, 0, 1, 0],
    [0, 1, 0, -1, 0, 0],
  ];
  // The second matrix would give 90, so a rotation of 0 shows which track was taken.
  expect((await movie(track({ matrix: first }), track({ matrix: second })))?.video?.rotation).toBe(0);
  expect(await movie()).toBeNull();
  expect(await MP4.parse(new Blob([box('ftyp'), box('mdat', zeros(50))] as BlobPart[]))).toBeNull();
  // The first four letters are read as a huge size, which is clipped to the end of the file, and
  // no "moov" turns up.
  expect(await MP4.parse(new Blob(['nothing of the kind']))).toBeNull();
});

/**
 * The two bytes of 0x80 carry on the length, seven bits at a time. Object type 0x40 makes
 * soundCodec take the codec's number from the bytes under tag 5.
 */
const esds = box(
  'esds',
  0,
  Uint8Array.of(3, 0x80, 0x80, 25, 0, 1, 0, 4, 17, 0x40, 0x15, ...zeros(11), 5, 2, ...AAC_LC),
);

test('sound of old QuickTime files is recognised, and uncompressed sound is only counted', async () => {
  // Version 1 of the entry has 16 bytes more, and the description hides in a "wave" box.
  const entry = [
    zeros(8),
    Uint8Array.of(0, 1),
    zeros(6),
    Uint8Array.of(0, 2, 0, 16),
    0,
    48_000 * 0x1_0000,
    zeros(16),
  ];
  const aac = await movie(
    track({ kind: 'soun', fmt: 'mp4a', entry: [entry, box('wave', box('frma', 0), esds)] }),
  );
  expect(aac?.audio).toMatchObject({
    codec: 'mp4a.40.2',
    description: AAC_LC,
    channels: 2,
    sampleRate: 48_000,
    n: 2,
  });

  // Only the told number is kept, without comparing it to the file's size: four bytes for each of
  // these samples would be far more than this small file holds.
  const plain = await movie(track({ kind: 'soun', fmt: 'sowt', entry, samples: [86_400_000, 4] }));
  expect(plain?.audio).toMatchObject({ n: 86_400_000, off: new Float64Array(), key: new Uint8Array() });
});

test('a damaged count asks for no more memory than the file could fill', async () => {
  // The file is under a thousand bytes long, so at 10 bytes a sample fewer than a hundred entries
  // are set aside, whatever the count says.
  const found = await movie(track({ entry: avcEntry, fmt: 'avc1', samples: [0xffff_ffff, 10] }));
  expect(found?.video?.n).toBeLessThan(200);
});

test('decoders are told the codec in their own words', () => {
  // In the first HEVC case the flag byte 0x60 is read the other way round, giving 2 + 4 = 6, and
  // the zeros after constraint 0x90 are dropped. In the last case 0x2d splits into profile 1 and
  // level 13.
  const cases = [
    ['avc1', 'avcC', [1, 0x64, 0, 0x28], 'avc1.640028'],
    ['hvc1', 'hvcC', [1, 1, 0x60, 0, 0, 0, 0x90, 0, 0, 0, 0, 0, 93], 'hvc1.1.6.L93.90'],
    ['hev1', 'hvcC', [1, 0x62, 0x20, 0, 0, 0, 0xb0, 0x23, 0, 0, 0, 0, 150], 'hev1.A2.4.H150.B0.23'],
    ['vp09', 'vpcC', [1, 0, 0, 0, 2, 31, 0xa2], 'vp09.02.31.10'],
    ['av01', 'av1C', [0x81, 0x05, 0x00], 'av01.0.05M.08'],
    ['av01', 'av1C', [0x81, 0x2d, 0xc0], 'av01.1.13H.10'],
  ] as const;
  for (const [fmt, type, data, codec] of cases)
    expect(videoCodec(fmt, type, Uint8Array.from(data))).toBe(codec);
});
