/** Times as the user wants to read them: in seconds, or in frames. */
import * as v from 'valibot';
import { formatTime, readSetting, showToast, writeSetting } from '../../../shell';
import { vRefresh } from '../operations';
import { showPlayhead } from '../operations/timeline';
import { edit } from '../project/undo';
import { openMenuUnder } from '../tables';
import { FRAME_RATES, formatTimecode, isSameRate } from '../time';
import { frameRate, VX } from '../vx';

const SETTING = 'velmoran.tc';

/** For the playhead, the project's length and the ruler. */
export function clockText(seconds: number, decimals = 2): string {
  return VX.tcMode === 'tc' ? formatTimecode(seconds) : formatTime(seconds, decimals);
}

export function readClockMode(): void {
  VX.tcMode = readSetting(SETTING, v.picklist(['sec', 'tc']), 'sec');
}

function redrawTimes(): void {
  vRefresh();
  showPlayhead();
}

function switchClock(): void {
  VX.tcMode = VX.tcMode === 'tc' ? 'sec' : 'tc';
  writeSetting(SETTING, VX.tcMode);
  redrawTimes();
}

function chooseRate(rate: number, label: string): void {
  edit(() => {
    const isCurrent = VX.fps === rate;
    VX.fps = rate;
    return !isCurrent;
  });
  redrawTimes();
  showToast(`Project frame rate ${label} fps. Exports and timecode use it.`);
}

/** How times are read, and the project's frame rate: a press on the time. */
export function timecodeMenu(event: Event): void {
  const isTimecode = VX.tcMode === 'tc';
  openMenuUnder(event.currentTarget as Element, [
    ['scope', isTimecode ? 'Show seconds' : 'Show timecode (HH:MM:SS:FF)', '', switchClock, true],
    null,
    ...FRAME_RATES.map(([rate, label]) => {
      const mark = isSameRate(rate, frameRate()) ? '✓ ' : '';
      return ['film', `${mark}Project frame rate ${label}`, '', () => chooseRate(rate, label), true] as const;
    }),
  ]);
}
