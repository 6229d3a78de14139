import type { Page } from '@playwright/test';
import { expect, test } from './kit';
import { pageModule } from './kit/page-module';

const keys = (page: Page) => pageModule<typeof import('./parts/keys')>(page, 'e2e/parts/keys.ts');

test('every instrument is in tune, as loud from one note to the next, and dies away', async ({ page }) => {
  const song = await keys(page);
  const wrong = await song.evaluate(async ({ INSTR, ksLoadSamples, heardDetuning, heardLevels }) => {
    const rate = 48_000;
    const faults: string[] = [];
    const play = async (key: string, pitch: number) => {
      const context = new OfflineAudioContext(1, 6 * rate, rate);
      INSTR[key as keyof typeof INSTR].play(context, context.destination, pitch, 0, 1, 0.8);
      return (await context.startRendering()).getChannelData(0);
    };
    const loudest = (samples: Float32Array) => samples.reduce((peak, x) => Math.max(peak, Math.abs(x)), 0);
    const checkPitch = (key: string, pitch: number, samples: Float32Array, at = rate) => {
      const cents = heardDetuning(samples, at, pitch);
      if (!(Math.abs(cents) <= 5)) faults.push(`${key} ${pitch} is off by ${cents.toFixed(1)} cents`);
    };
    for (const [key, { drums }] of Object.entries(INSTR)) {
      if (drums) continue;
      const layers = await ksLoadSamples(key);
      const pitches = [48, 55, 60, 67, 72, 79, 84];
      const played = await Promise.all(pitches.map((pitch) => play(key, pitch)));
      for (const [i, samples] of played.entries()) {
        const end = samples.findLastIndex((x) => x !== 0) + 1;
        const left = loudest(samples.subarray(end - rate / 100, end)) / loudest(samples);
        if (end === samples.length || left > 0.02)
          faults.push(`${key} ${pitches[i]} breaks off at ${left.toFixed(3)}`);
      }
      if (!layers) for (const [i, samples] of played.entries()) checkPitch(key, pitches[i]!, samples);
      for (const layer of layers ?? []) {
        let before: number[] = [];
        for (const { note, buffer } of layer) {
          const [left, right = left] = Array.from({ length: buffer.numberOfChannels }, (_, c) =>
            buffer.getChannelData(c),
          );
          const samples = left!.map((x, i) => (x + right![i]!) / 2);
          checkPitch(key, note, samples, buffer.sampleRate);
          // On headphones as on a phone. What is over after half a second has no second half.
          const levels = [samples, left!, right!].flatMap((heard) => heardLevels(heard, buffer.sampleRate));
          const isHeard = levels.every((level) => level > -65);
          const steps = levels.map((level, i) => (isHeard || i % 2 === 0 ? level - (before[i] ?? level) : 0));
          const step = Math.max(...steps.map(Math.abs));
          if (!(step <= 2)) faults.push(`${key} ${note} is ${step.toFixed(1)} dB from its neighbour`);
          if (Math.abs(levels[2]! - levels[4]!) > 1) faults.push(`${key} ${note} stands on one side`);
          before = levels;
        }
      }
    }
    return faults;
  });
  expect(wrong).toEqual([]);
});

test('the song goes round without a seam, on its beat, and a solo is alone', async ({ page }) => {
  const song = await keys(page);
  const heard = await song.evaluate(async ({ KS, ksAddPart, ksRenderOffline }) => {
    const rate = 48_000;
    const beat = 0.3 * rate;
    KS.bpm = 200;
    KS.bars = 1;
    const clicks = ksAddPart('drums');
    clicks.notes = [0, 4, 8, 12].map((s) => ({ p: 50, s, l: 1, v: 1 }));
    const held = ksAddPart('pad');
    // It is held past the end, and echoes.
    held.notes = [{ p: 48, s: 12, l: 4, v: 0.8 }];
    Object.assign(held, { rev: 0.5, dly: 0.5, pan: -0.5 });

    clicks.solo = true;
    const [alone] = await ksRenderOffline();
    const onsets = [0, 1, 2, 3].map((i) => {
      const level = Math.max(...alone!.subarray(i * beat, i * beat + 2000).map(Math.abs));
      const from = i * beat - 480;
      for (let at = from; ; at++) {
        if (Math.abs(alone![(at + alone!.length) % alone!.length]!) > level / 50) return (at - i * beat) / rate;
      }
    });
    // The other part sounds lowest: none of it is left.
    held.vol = 0;
    delete clicks.solo;
    const [silenced] = await ksRenderOffline();
    const others = Math.max(...alone!.map((x, i) => Math.abs(x - silenced![i]!)));

    held.vol = 1;
    clicks.mute = true;
    const loop = await ksRenderOffline();
    const twice = await ksRenderOffline(2);
    const joints = loop.map((channel) => {
      const steps = channel.map((x, i) => Math.abs(x - channel.at(i - 1)!));
      return steps[0]! / Math.max(...steps.subarray(1));
    });
    const peak = Math.max(...alone!.map(Math.abs));
    const begins = Math.max(...loop[0]!.subarray(0, 4800).map(Math.abs));
    return { length: loop[0]!.length, twice: twice[0]!.length, onsets, others, joints, peak, begins };
  });
  expect(heard).toMatchObject({ length: 57_600, twice: 115_200 });
  expect(heard.peak).toBeCloseTo(0.89, 3);
  expect(heard.begins).toBeGreaterThan(0.1);
  for (const late of heard.onsets) expect(Math.abs(late)).toBeLessThan(0.001);
  for (const jump of heard.joints) expect(jump).toBeLessThanOrEqual(1);
  expect(heard.others).toBeLessThan(0.001);
});

test('the stems together are the song', async ({ page }) => {
  const song = await keys(page);
  const stems = await song.evaluate(async ({ KS, ksAddPart, renderStems }) => {
    KS.bars = 1;
    for (const [name, vol, mute] of [
      ['Loud', 1, false],
      ['Soft', 0.5, true],
      ['Empty', 1, false],
    ] as const) {
      const part = ksAddPart('sub', name);
      Object.assign(part, { vol, mute });
      if (name !== 'Empty') part.notes = [{ p: 57, s: 0, l: 8, v: 1 }];
    }
    const made = await renderStems();
    const peak = (samples: Float32Array) => Math.max(...samples.map(Math.abs));
    const sum = made[0]!.ch[0]!.map((x, i) => x + made[1]!.ch[0]![i]!);
    return { names: made.map(({ name }) => name), peaks: made.map(({ ch }) => peak(ch[0]!)), sum: peak(sum) };
  });
  expect(stems.names).toEqual(['Loud', 'Soft']);
  expect(stems.sum).toBeCloseTo(0.89, 3);
  expect(stems.peaks[0]! / stems.peaks[1]!).toBeCloseTo(2, 2);
});

test('what is played live never passes full scale, however hard the first moment is', async ({ page }) => {
  const song = await keys(page);
  const peaks = await song.evaluate(({ liveOutput }) => {
    const peakOf = async (level: number) => {
      const context = new OfflineAudioContext(1, 24_000, 48_000);
      const tone = new OscillatorNode(context, { type: 'square', frequency: 90 });
      tone.connect(new GainNode(context, { gain: level })).connect(liveOutput(1, context, context.destination));
      tone.start(0.1);
      const heard = (await context.startRendering()).getChannelData(0);
      return heard.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    };
    return Promise.all([0.05, 0.1, 3].map(peakOf));
  });
  expect(peaks[1]! / peaks[0]!).toBeCloseTo(2, 2);
  expect(peaks[2]).toBeLessThanOrEqual(1);
});

test('notes are recorded from the computer’s keys and a MIDI keyboard', async ({ page }) => {
  await page.addInitScript(() => {
    const keyboard = {} as MIDIInput;
    Object.assign(window, { keyboard });
    navigator.requestMIDIAccess = async () => ({ inputs: new Map([['1', keyboard]]) }) as unknown as MIDIAccess;
  });
  const song = await keys(page);
  await page.evaluate(() => {
    document.body.innerHTML =
      '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
    location.hash = '#keys';
  });
  const toast = page.locator('#toastMsg');
  const notes = () => song.evaluate(({ KS }) => KS.parts[0]!.notes.map(({ p }) => p).sort());
  await song.evaluate(({ KS, ksAddPart, installKeyboard }) => {
    KS.bars = 64;
    ksAddPart('sub');
    installKeyboard();
  });

  // Nothing is kept of what is only played.
  await page.keyboard.press('a');
  await song.evaluate(({ ksToggleRecord }) => ksToggleRecord());
  await expect(toast).toContainText('Recording.');
  // The octave changes while the key is down.
  await page.keyboard.down('a');
  await page.keyboard.press('x');
  await expect(toast).toHaveText('Keyboard octave 5');
  await page.keyboard.up('a');
  expect(await notes()).toEqual([60]);

  await song.evaluate(({ ksConnectMidi }) => ksConnectMidi());
  await expect(toast).toHaveText('MIDI keyboard connected (1)');
  await page.evaluate(() => {
    const { keyboard } = window as unknown as { keyboard: MIDIInput };
    const send = (...data: number[]) =>
      keyboard.onmidimessage?.call(keyboard, { data: Uint8Array.from(data) } as unknown as MIDIMessageEvent);
    for (const pitch of [62, 97]) {
      send(0x93, pitch, 100);
      send(0x93, pitch, 0);
    }
    send(0xf8);
    send(0x90);
  });
  expect(await notes()).toEqual([60, 62]);

  // A key that is still down when it stops ends its note there; one Undo takes back the whole take.
  await page.keyboard.down('s');
  await page.keyboard.press(' ');
  expect(await notes()).toEqual([60, 62, 74]);
  await page.keyboard.up('s');
  expect(await song.evaluate(({ KS }) => [KS.rec, KS.playing])).toEqual([false, false]);
  await song.evaluate(({ ksUndo }) => ksUndo());
  expect(await notes()).toEqual([]);
});
