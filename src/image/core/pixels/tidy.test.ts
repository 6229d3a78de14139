/*
 * Gives one image layer four sources in turn and reads which bitmaps the store still has after
 * each tidying. Fake timers stand in for the delay of tidySoon, so runAllTimers carries it out at
 * once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newDesignDocument } from '../document';
import { scheduleDesignSave } from '../operations';
import { IM, IMB } from '../state';
import { layerTypes } from '../tables/layer-types';
import type { DesignLayer } from '../types';
import { addFile } from './bitmaps';
import { holdDesign } from './design-bitmaps';
import { tidySoon } from './tidy';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('what others have replaced stays as long as somebody shows it', () => {
  scheduleDesignSave.provide(() => {});
  if (!layerTypes.find('image')) {
    layerTypes.add({
      ...{ id: 'image', name: '', sign: '', fields: {}, paint() {} },
      bitmaps: (layer) => ('src' in layer ? [layer.src] : []),
    });
  }
  IM.doc = newDesignDocument(100, 100);
  const show = (src: string) => {
    addFile(new Blob(), src);
    IM.doc!.layers = [{ id: 'photo', type: 'image', src } as DesignLayer];
    tidySoon();
    vi.runAllTimers();
    return [...IMB.keys()].join();
  };
  expect(show('one')).toBe('one');
  expect(show('two')).toBe('two');
  // A copy is held because show() changes IM.doc itself: the copy goes on naming 'two' while the
  // design moves on to 'three'.
  const letGo = holdDesign(structuredClone(IM.doc));
  expect(show('three')).toBe('two,three');
  letGo();
  expect(show('four')).toBe('four');
});
