/**
 * Draws a page at a moment. Layers are drawn once and then moved; those that have come to rest are put onto one picture
 * with all that lies below them.
 */
import { fitsCanvas } from '../../../shell';
import {
  type Area,
  areaOnTarget,
  boundsOf,
  centreOf,
  type DesignLayer,
  type Drawable,
  type Drawing,
  imDrawLayer,
  imRender,
  type LayerId,
  newCanvas,
  type Point,
  pageReady,
  shadowOffset,
  stateOf,
  typeOf,
  usedBitmaps,
} from '../../core';
import { movingTypes } from './film';
import { type AnimState, animStateAt, hasLoop, movesWith, settlesAt, startsOf } from './timing';

type Frames = Drawing['frames'];

/** A part of the target, in whole pixels. */
export type Part = Required<DOMRectInit>;

/** What both cover, as far as it lies on the target. */
function joined(parts: readonly (Area | null)[], { width, height }: HTMLCanvasElement | OffscreenCanvas): Part {
  const areas = parts.filter((area) => area !== null);
  const left = Math.max(0, Math.min(width, ...areas.map((area) => area.left)));
  const top = Math.max(0, Math.min(height, ...areas.map((area) => area.top)));
  const right = Math.min(width, Math.max(left, ...areas.map((area) => area.right)));
  const bottom = Math.min(height, Math.max(top, ...areas.map((area) => area.bottom)));
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** The picture of a layer, and the box on the target that it fills. */
interface Sprite {
  readonly cv: HTMLCanvasElement;
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  /** Degrees by which the layer was turned for it. */
  readonly turn: number;
  readonly look: string;
}

/** Larger ones, in pixels of the target, are drawn anew each time. */
const MOST_TARGETS = 4;
/** Smaller blurs can't be seen. */
const LEAST_BLUR = 0.3;

const isMovingType = ({ type }: DesignLayer) => movingTypes.find(type) !== undefined;

/** Pixels by which a shadow may lie beside its place. */
const SHADOW_ERROR = 1;

/** What is soft needs fewer pixels, and takes far less time on them. */
function blurred(sprite: Sprite, radius: number): Sprite {
  const { cv, x, y, w, h } = sprite;
  const factor = Math.max(1, radius / 2);
  const room = Math.ceil(3 * radius);
  const [width, height] = [w + 2 * room, h + 2 * room];
  const soft = newCanvas(width / factor, height / factor);
  const context = soft.getContext('2d')!;
  context.scale(soft.width / width, soft.height / height);
  context.filter = `blur(${radius / factor}px)`;
  context.drawImage(cv, room, room);
  return { ...sprite, cv: soft, x: x - room, y: y - room, w: width, h: height };
}

export class MovingPage {
  /** Seconds from the page's beginning after which its picture stays the same. */
  readonly settles: number;
  private readonly side: number;
  private readonly sprites = new Map<LayerId, Sprite | null>();
  /** Background and lowest layers, as far as they have come to rest. */
  private ground: { readonly context: CanvasRenderingContext2D; layers: number; at: number } | null = null;
  private toTarget = new DOMMatrix();
  /** The newest picture: its moment, and where something moved in it. */
  private newest: { readonly time: number; readonly moving: readonly (Area | null)[] } | null = null;

  private readonly starts: ReadonlyMap<DesignLayer, number>;
  /** What a layer grows and turns about: its own middle, or that of its group. */
  private readonly middles = new Map<DesignLayer, Point>();
  private readonly full: boolean;
  private readonly paper: string | null;

  /** With `full`, photos are worked out in all their pixels, as for files. `paper` shows wherever the page is see-through. */
  constructor(
    private readonly page: Drawable,
    { full = false, paper = null }: { full?: boolean; paper?: string | null } = {},
  ) {
    this.full = full;
    this.paper = paper;
    this.side = Math.min(page.w, page.h);
    this.starts = startsOf(page.layers);
    for (const layer of page.layers) {
      if (layer.anim) this.middles.set(layer, centreOf(boundsOf(movesWith(page.layers, layer))));
    }
    this.settles = Math.max(0, ...page.layers.map((layer) => this.restsAt(layer)));
  }

  private startOf(layer: DesignLayer): number {
    return this.starts.get(layer) ?? 0;
  }

  private restsAt(layer: DesignLayer): number {
    if (layer.hidden) return 0;
    return isMovingType(layer) ? Infinity : settlesAt(layer, this.startOf(layer));
  }

  /** Completes when all that it is drawn with is there. Without it, what is missing stays away. */
  async prepare(): Promise<void> {
    await pageReady(this.page);
    if (!this.full) return;
    for (const layer of this.page.layers) if (!layer.hidden) await typeOf(layer)?.prepare?.(layer);
  }

  /** Takes over the pictures of layers that look the same on the page before, as copies do. */
  follow({ sprites, toTarget }: MovingPage): void {
    const known = new Map([...sprites.values()].map((sprite) => [sprite?.look, sprite]));
    for (const layer of this.page.layers) {
      const sprite = known.get(lookOf(layer));
      if (sprite) this.sprites.set(layer.id, sprite);
    }
    this.toTarget = toTarget;
  }

  /**
   * The context leads from page pixels to device pixels, the same way each time. When `isKept` says that the canvas still
   * shows what was drawn last, only what has moved since is drawn; the answer tells where that is.
   */
  draw(context: CanvasRenderingContext2D, time: number, frames?: Frames, isKept = false): Part {
    const toTarget = context.getTransform();
    const { canvas } = context;
    const { newest } = this;
    const before = this.ground?.layers;
    const ground = this.groundFor(canvas, toTarget, time);
    const above = this.page.layers.slice(ground.layers);
    const isSame = isKept && newest !== null && newest.time <= time && before === ground.layers;
    const since = isSame ? newest.time : Number.NEGATIVE_INFINITY;
    const moving = above.map((layer) => (this.restsAt(layer) > since ? this.areaAt(layer, time) : null));
    this.newest = { time, moving };
    const part = isSame
      ? joined([...newest.moving, ...moving], canvas)
      : { x: 0, y: 0, width: canvas.width, height: canvas.height };
    const { x, y, width, height } = part;
    if (width === 0 || height === 0) return part;
    context.save();
    context.resetTransform();
    context.beginPath();
    context.rect(x, y, width, height);
    context.clip();
    context.drawImage(ground.context.canvas, 0, 0);
    context.setTransform(toTarget);
    for (const layer of above) this.drawLayer(context, layer, time, frames, part);
    context.restore();
    return part;
  }

  /** Where a layer may show at a moment; none while it is out of sight. */
  private areaAt(layer: DesignLayer, time: number): Area | null {
    const { width, height } = this.ground!.context.canvas;
    if (layer.hidden) return null;
    const type = typeOf(layer);
    // Such a layer changes where something below it does.
    if (type?.above && type.local?.(layer)) return null;
    if (type?.above) return { left: 0, top: 0, right: width, bottom: height };
    if (!layer.anim) return areaOnTarget(layer, this.toTarget);
    const state = animStateAt(layer, time, this.startOf(layer), this.side);
    if (isUnseen(state)) return null;
    const turned = { ...layer, rot: (layer.rot ?? 0) + state.r };
    const area = areaOnTarget(turned, this.toTarget.multiply(this.moved(layer, state)));
    const soft = Math.ceil(3 * state.blur * state.s * this.scale());
    return {
      left: area.left - soft,
      top: area.top - soft,
      right: area.right + soft,
      bottom: area.bottom + soft,
    };
  }

  private groundFor(
    { width, height }: Pick<HTMLCanvasElement, 'width' | 'height'>,
    toTarget: DOMMatrix,
    time: number,
  ) {
    const { layers } = this.page;
    const known = this.ground;
    const size = known?.context.canvas;
    const isScaled = `${toTarget}` !== `${this.toTarget}`;
    if (isScaled) this.sprites.clear();
    const isSame = !isScaled && size?.width === width && size.height === height;
    this.toTarget = toTarget;
    if (!known || !isSame || time < known.at) {
      // What nobody can see through is copied several times as fast.
      const alpha = this.paper === null;
      const context = isSame && known ? known.context : newCanvas(width, height).getContext('2d', { alpha })!;
      context.resetTransform();
      context.clearRect(0, 0, width, height);
      if (this.paper) {
        context.fillStyle = this.paper;
        context.fillRect(0, 0, width, height);
      }
      context.setTransform(toTarget);
      imRender(context, { ...this.page, layers: [] });
      this.ground = { context, layers: 0, at: time };
    }
    const ground = this.ground!;
    while (ground.layers < layers.length && this.restsAt(layers[ground.layers]!) <= time) {
      this.drawLayer(ground.context, layers[ground.layers]!, time);
      ground.layers++;
      ground.at = time;
    }
    return ground;
  }

  private drawLayer(
    context: CanvasRenderingContext2D,
    layer: DesignLayer,
    time: number,
    frames?: Frames,
    within?: Part,
  ): void {
    if (layer.hidden) return;
    const { page, full } = this;
    const scale = this.scale();
    const drawing: Drawing = { scale, full, time, frames, within };
    if (!layer.anim || typeOf(layer)?.above) {
      // Also those that never move are drawn once, while others move below them.
      const isOnce = context === this.ground?.context || isMovingType(layer) || typeOf(layer)?.above;
      const sprite = isOnce ? null : this.spriteOf(layer);
      if (sprite) this.drawSprite(context, layer, sprite, new DOMMatrix());
      else imDrawLayer(context, layer, drawing, page);
      return;
    }
    const state = animStateAt(layer, time, this.startOf(layer), this.side);
    if (isUnseen(state)) return;
    const { a, r, s } = state;
    const shown = { ...layer, opacity: (layer.opacity ?? 1) * a, rot: (layer.rot ?? 0) + r };
    const isTyped = state.chars !== null && state.chars < 1;
    const sprite = isTyped || isMovingType(layer) ? null : this.spriteOf(layer, r);
    context.save();
    const moved = this.moved(layer, state);
    context.setTransform(this.toTarget.multiply(moved));
    if (state.wipe < 1) this.clipTo(context, layer, state);
    const blur = state.blur * scale;
    if (sprite) {
      const seen = blur > LEAST_BLUR ? blurred(sprite, blur) : sprite;
      this.drawSprite(context, shown, seen, moved.multiply(turned(layer, r - sprite.turn)));
    } else {
      if (blur > LEAST_BLUR) context.filter = `blur(${blur}px)`;
      const typed = isTyped ? state.chars! : undefined;
      imDrawLayer(context, shown, { ...drawing, scale: scale * s, typed }, page);
    }
    context.restore();
  }

  private scale(): number {
    return Math.hypot(this.toTarget.a, this.toTarget.b);
  }

  /** Where the layer's surroundings go with it: all but its turn about its own middle. */
  private moved(layer: DesignLayer, { dx, dy, s, r }: AnimState): DOMMatrix {
    const [cx, cy] = this.middles.get(layer)!;
    const [x, y] = centreOf(layer);
    const turned = new DOMMatrix().rotateSelf(r).transformPoint({ x: x - cx, y: y - cy });
    return new DOMMatrix()
      .translateSelf(dx, dy)
      .scaleSelf(s, s, 1, cx, cy, 0)
      .translateSelf(cx + turned.x - x, cy + turned.y - y);
  }

  /** From the left, with what stands out of its box: the corners of turned ones, shadows. A group is one thing. */
  private clipTo(context: CanvasRenderingContext2D, layer: DesignLayer, state: AnimState): void {
    const areas = movesWith(this.page.layers, layer).map((member) => {
      const turned = { ...member, rot: (member.rot ?? 0) + state.r };
      return areaOnTarget(turned, this.toTarget.multiply(this.moved(member, state)));
    });
    const left = Math.min(...areas.map((area) => area.left));
    const right = Math.max(...areas.map((area) => area.right));
    const to = context.getTransform();
    context.resetTransform();
    context.beginPath();
    context.rect(left, 0, Math.round((right - left) * state.wipe), context.canvas.height);
    context.clip();
    context.setTransform(to);
  }

  /** The layer as it stands in the design, in pixels of the target; none for one that is far larger than that. */
  private spriteOf(layer: DesignLayer, r = 0): Sprite | null {
    const known = this.sprites.get(layer.id);
    if (known === null) return null;
    // Shadows fall to the same side however the layer is turned.
    const offset = shadowOffset(layer) * this.scale();
    const isNear = (degrees: number) =>
      2 * offset * Math.abs(Math.sin((degrees * Math.PI) / 360)) <= SHADOW_ERROR;
    const turn = isNear(r) ? 0 : r;
    if (known && (known.turn === turn || (turn !== 0 && isNear(turn - known.turn)))) return known;
    const shown = { ...layer, rot: (layer.rot ?? 0) + turn, opacity: 1, blend: 'source-over' } as const;
    const { left, top, right, bottom } = areaOnTarget(shown, this.toTarget);
    const [width, height] = [right - left, bottom - top];
    const { canvas } = this.ground!.context;
    let sprite: Sprite | null = null;
    if (width * height <= MOST_TARGETS * canvas.width * canvas.height && fitsCanvas(width, height)) {
      const cv = newCanvas(width, height);
      const context = cv.getContext('2d')!;
      context.setTransform(new DOMMatrix([1, 0, 0, 1, -left, -top]).multiply(this.toTarget));
      imDrawLayer(
        context,
        shown,
        // With a time, it isn't moved to whole pixels as in the view.
        { scale: this.scale(), full: this.full, time: 0 },
        this.page,
      );
      sprite = { cv, x: left, y: top, w: width, h: height, turn, look: lookOf(layer) };
    }
    this.sprites.set(layer.id, sprite);
    return sprite;
  }

  private drawSprite(
    context: CanvasRenderingContext2D,
    layer: DesignLayer,
    { cv, x, y, w, h }: Sprite,
    moved: DOMMatrix,
  ): void {
    const { toTarget } = this;
    const { blend, opacity = 1 } = layer;
    context.save();
    context.globalAlpha = opacity;
    context.globalCompositeOperation = blend || 'source-over';
    const { a, b, c, d, e, f } = toTarget.multiply(moved).multiply(toTarget.inverse());
    // By whole pixels it stays sharp, and is drawn in a quarter of the time. Only what floats slowly would be seen to jump.
    const isShifted = Math.abs(a - 1) + Math.abs(b) + Math.abs(c) + Math.abs(d - 1) < 1e-9 && !hasLoop(layer);
    if (isShifted) context.setTransform(1, 0, 0, 1, Math.round(e), Math.round(f));
    else context.setTransform(a, b, c, d, e, f);
    context.drawImage(cv, x, y, w, h);
    context.restore();
  }
}

/** All that its picture is drawn from. A font or photo may have come late. */
function lookOf(layer: DesignLayer): string {
  const { id: _id, name: _name, group: _group, anim: _anim, opacity: _opacity, ...look } = layer;
  return JSON.stringify(look) + stateOf(usedBitmaps(layer));
}

const isUnseen = ({ a, wipe, chars }: AnimState) => a <= 0.001 || wipe <= 0 || (chars !== null && chars <= 0);

function turned({ x, y, w, h }: DesignLayer, degrees: number): DOMMatrix {
  const [cx, cy] = [x + w / 2, y + h / 2];
  return new DOMMatrix().translateSelf(cx, cy).rotateSelf(degrees).translateSelf(-cx, -cy);
}

/**
 * Draws the page as it is that many seconds after its beginning; the context leads from page pixels to device pixels. For
 * many moments, a `MovingPage` is faster.
 */
export function imRenderAt(
  context: CanvasRenderingContext2D,
  page: Drawable,
  time: number,
  { full = false, frames }: Partial<Drawing> = {},
): void {
  new MovingPage(page, { full }).draw(context, time, frames);
}
