/*
 * Connects the vision tools to the editor. installVision hands the core its person mask and face
 * cover, registers the two fields a clip keeps for them, adds the inspector section and publishes
 * functions for use by name.
 */
import * as v from 'valibot';
import { publish } from '../../../shell';
import { drawFaceBlur, inspectorSections, itemFields, plainNumber, segMaskFor, series } from '../../core';
import { installCutouts, personMask, vRemoveBg } from './cutout';
import { coverFaces } from './face-cover';
import { facesAt } from './face-track';
import { sampleFaceCentres, vFindFaces } from './later';
import { MP, mpLoad } from './models';
import { aiToolsSection } from './panel';

const part = v.pipe(plainNumber, v.minValue(0), v.maxValue(1));
const factor = v.pipe(plainNumber, v.minValue(0), v.maxValue(100));

export function installVision(): void {
  segMaskFor.provide(personMask);
  drawFaceBlur.provide(coverFaces);
  installCutouts();
  // An unknown style falls back to blur, while a wrong t0, fps or frames fails the whole faces
  // field. The optional threshold, soft and amount may be missing, but are held to their ranges
  // when present.
  itemFields.add(
    { id: 'seg', schema: v.object({ on: v.boolean(), threshold: v.optional(part), soft: v.optional(factor) }) },
    {
      id: 'faces',
      schema: v.object({
        on: v.boolean(),
        t0: plainNumber,
        fps: v.pipe(plainNumber, v.minValue(0.001)),
        frames: series,
        style: v.fallback(v.picklist(['blur', 'pixel']), 'blur'),
        amount: v.optional(factor),
      }),
    },
  );
  inspectorSections.add({
    id: 'ai',
    order: 700,
    panels: ['video', 'photo'],
    title: 'AI tools',
    body: aiToolsSection,
  });
  publish('__velmoran', { mpLoad, vRemoveBg, vFindFaces, facesAt });
  publish('__velmoranAI', { MP, mpLoad, segMaskFor, sampleFaceCentres });
}
