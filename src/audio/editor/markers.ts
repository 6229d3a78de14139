/** Markers: numbered points of the clip, with names if people give them. They are no undo steps. */
import { formatTime, promptText, showToast } from '../../shell';
import { render, scheduleSave } from './operations';
import { isPlaying, playPosition } from './playback';
import { A } from './state';
import { clampSample, sampleToX } from './zoom';

/** Markers lie at least this far apart, in seconds. */
const CLOSEST = 0.01;
const LONGEST_NAME = 60;

function changed(): void {
  render();
  scheduleSave();
}

/** At a sample, or where one listens, or at the cursor. */
export function addMarker(position?: number): void {
  if (!A.ch) return;
  const marker = clampSample(position ?? (isPlaying() ? playPosition() : A.cursor));
  if (A.markers.some((other) => Math.abs(other - marker) < CLOSEST * A.sr)) {
    showToast('There is already a marker here.');
    return;
  }
  A.markers = [...A.markers, marker].sort((one, other) => one - other);
  changed();
  showToast(`Marker ${A.markers.indexOf(marker) + 1} at ${formatTime(marker / A.sr)}`);
}

export function removeMarker(position: number): void {
  A.markers = A.markers.filter((marker) => marker !== position);
  const { [position]: _, ...rest } = A.mnames;
  A.mnames = rest;
  changed();
}

export function removeAllMarkers(): void {
  A.markers = [];
  A.mnames = {};
  changed();
}

/** The marker nearest to a pixel of the waveform, if one is near enough. */
export function markerNear(x: number, tolerance = 7): number | null {
  let nearest: number | null = null;
  let distance = tolerance;
  for (const marker of A.markers) {
    const away = Math.abs(sampleToX(marker) - x);
    if (away > distance) continue;
    nearest = marker;
    distance = away;
  }
  return nearest;
}

/** The markers around a sample; the clip's ends where there is none. */
export function markerSpan(position: number): [from: number, to: number] {
  return [
    A.markers.findLast((marker) => marker <= position) ?? 0,
    A.markers.find((marker) => marker > position) ?? A.len,
  ];
}

export async function renameMarker(position: number): Promise<void> {
  const name = await promptText('Name this marker', A.mnames[position] ?? '', {
    label: 'Name',
    id: 'mkName',
    placeholder: `Marker ${A.markers.indexOf(position) + 1}`,
    hint: 'Names are used for the file names when you export with “split at markers”.',
    longest: LONGEST_NAME,
    mayBeEmpty: true,
  });
  if (name === null || !A.markers.includes(position)) return;
  const { [position]: _, ...rest } = A.mnames;
  A.mnames = name ? { ...rest, [position]: name } : rest;
  changed();
}
