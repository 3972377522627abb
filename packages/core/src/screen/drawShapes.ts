import type { Box, Size } from "@zorvy/graphics";
import type { OverlayShape } from "./OverlayLayer.ts";

const SVG = "http://www.w3.org/2000/svg";
/** The length and the height of one stroke in a wavy line, in pixels at zoom 1. */
const WAVE = 2;

/** Creates an element for `drawShapes`. It covers its parent element. */
export function createShapeSurface(): SVGSVGElement {
  const surface = document.createElementNS(SVG, "svg");
  surface.setAttribute("preserveAspectRatio", "none");
  surface.setAttribute("aria-hidden", "true");
  surface.style.cssText = "position: absolute; inset: 0; width: 100%; height: 100%; pointer-events: none";
  return surface;
}

/** A larger number of shapes are marks on words, which don't touch each other. */
const MAX_COMBINED_SHAPES = 100;

const drawn = new WeakMap<Element, readonly OverlayShape[]>();

/**
 * Draws shapes on a surface.
 *
 * Shapes of the same kind and colour are combined in one path, so that a translucent colour isn't darker where they
 * overlap. If there are many shapes, each line gets its own path. The browser repaints the complete path after a
 * change, and typing usually changes only one line.
 */
export function drawShapes(surface: SVGSVGElement, shapes: readonly OverlayShape[]): void {
  const paths = new Map<string, OverlayShape[]>();
  let current: OverlayShape[] = [];
  for (const shape of shapes) {
    const last = current.at(-1);
    // Most shapes follow another one on the same line. Building a key for each of them would take most of the time.
    if (last?.y !== shape.y || !looksAlike(last, shape)) {
      const isByLine = shapes.length > MAX_COMBINED_SHAPES || shape.kind === "wavy";
      const key = isByLine ? `${shape.y} ${shape.kind} ${shape.color}` : styleOf(shape);
      paths.set(key, (current = paths.get(key) ?? []));
    }
    current.push(shape);
  }
  while (surface.children.length > paths.size) surface.lastChild!.remove();
  for (const [index, own] of [...paths.values()].entries()) {
    const path = (surface.children[index] as SVGElement) ?? surface.appendChild(document.createElementNS(SVG, "path"));
    const before = drawn.get(path);
    if (before?.length === own.length && own.every((shape, at) => isSame(shape, before[at]!))) continue;
    drawn.set(path, own);
    path.style.cssText = styleOf(own[0]!);
    path.setAttribute("d", own.map(outlineOf).join(""));
  }
}

/**
 * Moves the surface to the position of the first shape, and returns the shapes relative to that position. The browser
 * doesn't repaint a surface that is only moved. All edges are aligned to the same device pixels as without the move.
 */
export function moveSurfaceToShapes(
  surface: SVGSVGElement,
  shapes: readonly OverlayShape[],
  page: Size,
  zoom: number,
): OverlayShape[] {
  // The size of the page element is rounded to device pixels, and its shapes are scaled with it.
  const scaleOf = (side: number) => Math.round(side * zoom * devicePixelRatio) / side;
  const [across, down] = [scaleOf(page.width), scaleOf(page.height)];
  const edgesOf = ({ x, y, width, height }: Box) => ({
    left: Math.round(x * across),
    right: Math.round((x + width) * across),
    top: Math.round(y * down),
    bottom: Math.round((y + height) * down),
  });
  const origin = edgesOf(shapes[0]!);
  const [x, y] = [origin.left / devicePixelRatio, origin.top / devicePixelRatio];
  Object.assign(surface.style, { overflow: "visible", willChange: "translate", translate: `${x}px ${y}px` });
  return shapes.map((shape) => {
    const { left, right, top, bottom } = edgesOf(shape);
    const corner = { x: (left - origin.left) / across, y: (top - origin.top) / down };
    return { ...shape, ...corner, width: (right - left) / across, height: (bottom - top) / down };
  });
}

function isSame(a: OverlayShape, b: OverlayShape): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height && looksAlike(a, b);
}

function looksAlike(a: OverlayShape, b: OverlayShape): boolean {
  return a.kind === b.kind && a.color === b.color && a.radii === b.radii;
}

function styleOf({ kind, color, radii }: OverlayShape): string {
  const edges = kind === "wavy" || radii ? "" : "shape-rendering: crispEdges;";
  if (kind === "fill") return `${edges} fill: ${color}`;
  const dashes = kind === "dotted" ? "stroke-dasharray: 2" : "";
  return `${edges} fill: none; stroke: ${color}; vector-effect: non-scaling-stroke; ${dashes}`;
}

function outlineOf({ kind, x, y, width, height, radii }: OverlayShape): string {
  if (kind === "dotted" || kind === "single") return `M${x} ${y + height}h${width}`;
  if (kind === "wavy") {
    const count = Math.max(1, Math.round(width / WAVE / 2));
    const step = (width / count / 2).toFixed(2);
    return `M${x} ${y + height}${`l${step} ${-WAVE}l${step} ${WAVE}`.repeat(count)}`;
  }
  if (!radii) return `M${x} ${y}h${width}v${height}h${-width}z`;
  const [top, foot] = radii.map((radius) => Math.min(radius, width / 2, height / 2)) as [number, number];
  const arc = (radius: number, right: number, down: number) =>
    `a${radius} ${radius} 0 0 1 ${right * radius} ${down * radius}`;
  const upper = `M${x} ${y + top}${arc(top, 1, -1)}H${x + width - top}${arc(top, 1, 1)}`;
  return `${upper}V${y + height - foot}${arc(foot, -1, 1)}H${x + foot}${arc(foot, -1, -1)}z`;
}
