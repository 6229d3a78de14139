/*
 * Hooks the editing tools into the editor by adding rows to its shared tables: easings, an
 * inspector block, a media field and action, a work page, a key and menu items. The rows carry the
 * functions that are called later, when a row is shown or used. Match frame can be reached by key
 * and by menu, and both run the same function, which may open the page registered here.
 */
import * as v from 'valibot';
import { publish } from '../../../shell';
import {
  EASINGS,
  inspectorBlocks,
  itemMenu,
  type MainClip,
  mediaActions,
  mediaFields,
  videoKeys,
  workPages,
} from '../../core';
import { makeCompoundClip, nestOf, openCompoundClip } from './compound';
import { MORE_EASINGS } from './easings';
import { ensureFont, installFonts } from './fonts';
import { hasKeyGraph, keyGraphPanel } from './key-graph';
import {
  listenToSourceMonitor,
  matchFrame,
  openSourceMonitor,
  SOURCE_PAGE,
  sourceMonitor,
} from './source/monitor';
import { installTour } from './tour';

export function installEditing(): void {
  EASINGS.add(...MORE_EASINGS);
  inspectorBlocks.add({
    id: 'key-graph',
    sec: 'transform',
    order: 100,
    shown: hasKeyGraph,
    body: keyGraphPanel,
  });
  installFonts();
  installTour();
  mediaFields.add({ id: 'nest', schema: v.string(), onlyStored: true });
  mediaActions.add({
    id: 'source',
    order: 350,
    icon: 'film',
    label: 'Source',
    title: 'Open in the source monitor to mark in and out',
    run: (media) => openSourceMonitor(media),
  });
  // The id has to be SOURCE_PAGE: the monitor opens and closes its page by it and looks up its
  // element with it.
  workPages.add({ id: SOURCE_PAGE, label: 'Source monitor', covers: ['beside'], markup: sourceMonitor });
  listenToSourceMonitor();
  videoKeys.add({
    id: 'match-frame',
    // Before F, which counts with Shift, too.
    order: -1,
    keys: ['shift+f'],
    shownIn: ['tl', 'props'],
    press: matchFrame,
    help: ['Play', 'Shift+F', 'Open the source of the clip at the playhead'],
  });
  itemMenu.add(
    {
      id: 'match-frame',
      order: 900,
      group: 'shot',
      icon: 'frame',
      label: 'Match frame (source monitor)',
      shortcut: 'Shift+F',
      // A single item has to be a video here, while the key runs matchFrame without this test.
      enabled: ({ n, media }) => n <= 1 && media?.kind === 'video',
      run: matchFrame,
    },
    {
      id: 'compound',
      order: 910,
      group: 'shot',
      icon: 'join',
      label: ({ n }) => (n > 1 ? `Make compound clip from ${n} items` : 'Make compound clip'),
      enabled: ({ n }) => n > 1,
      run: () => void makeCompoundClip(),
    },
    {
      id: 'open-compound',
      order: 920,
      group: 'shot',
      icon: 'scenes',
      label: 'Open compound clip',
      // The test for v1 comes before nestOf, so that the cast to MainClip holds.
      enabled: ({ n, kind, item }) => n <= 1 && kind === 'v1' && nestOf(item as MainClip) !== undefined,
      run: ({ item }) => openCompoundClip(item as MainClip),
    },
  );
  publish('__velmoran', { ensureFont, matchFrame, makeCompoundClip, openCompoundClip });
}
