/** How much may be in a design of somebody else's making: drawing more would stop the page for minutes. */

/** Nobody makes so many by hand. */
const MOST_LAYERS = 10_000;
/** Shadows and other effects take many times as long as what they belong to. */
const MOST_EFFECTS = 2000;

type Raw = Readonly<Record<string, unknown>>;

const layersOf = (page: unknown): readonly Raw[] => {
  const { layers } = Object(page) as Raw;
  return Array.isArray(layers) ? layers.map((layer) => Object(layer) as Raw) : [];
};

/** Looks at a design before it has been read. */
export function isTooMuch(design: unknown): boolean {
  const { pages } = Object(design) as Raw;
  return [layersOf(design), Array.isArray(pages) ? pages.flatMap(layersOf) : []].some(
    (layers) =>
      layers.length > MOST_LAYERS ||
      layers.filter(({ shadow, fx, warp }) => shadow || fx || warp).length > MOST_EFFECTS,
  );
}
