/** The colour picker: it takes what is on the screen below the pointer. */
import { hexColour, showToast } from '../../../shell';
import { selectedLayers } from '../document';
import { setField } from '../fields';
import { editDesign } from '../history/undo';
import { imDraw, refreshPanels } from '../operations';
import { newCanvas } from '../pixels/canvas';
import { IM } from '../state';
import type { StagePoint } from '../tables/tools';
import { imSetTool } from '../view/header';
import { viewCanvas } from '../view/stage';

/** What a picked colour is given to. */
const TAKES = { text: 'color', shape: 'fill' } as const;

function colourAt({ sx, sy }: StagePoint): string {
  const ratio = devicePixelRatio || 1;
  // Read from a canvas of its own, or the browser would no longer draw the view on the graphics card.
  const context = newCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(viewCanvas(), -Math.round(sx * ratio), -Math.round(sy * ratio));
  const [r, g, b] = context.getImageData(0, 0, 1, 1).data;
  return hexColour(r!, g!, b!);
}

export function pickColour(at: StagePoint): null {
  const colour = colourAt(at);
  IM.brush.color = colour;
  const [layer] = selectedLayers();
  const field = layer && (layer.type === 'text' || layer.type === 'shape') ? TAKES[layer.type] : null;
  if (layer && field) editDesign(() => setField(layer, field, colour));
  // Some browsers refuse, and nothing hangs on it.
  void navigator.clipboard?.writeText(colour).catch(() => {});
  showToast(`Picked ${colour}${field ? ' and applied it' : ''}`);
  imSetTool('move');
  refreshPanels();
  imDraw();
  return null;
}
