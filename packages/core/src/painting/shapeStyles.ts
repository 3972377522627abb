import type { DrawingContext } from "@zorvy/graphics";
import { type ModelTreeNode, resolveShapeColor, type ShapeColor, type ShapeOutline } from "@zorvy/zizove";

export function shapeColorToCss(color: ShapeColor, node: ModelTreeNode): string {
  return resolveShapeColor(color, node.root.theme?.colorScheme);
}

/** Configures the context for the outline of a shape or a picture, and returns the width of the outline. */
export function applyOutlineStyle(context: DrawingContext, outline: ShapeOutline, node: ModelTreeNode): number {
  const themeWidth = outline.themeLine && node.root.theme?.getLineWidth(outline.themeLine);
  const width = (context.lineWidth = Math.max(themeWidth || outline.width, context.pixelSize, 1 / 3));
  context.strokeStyle = context.fillStyle = shapeColorToCss(outline.color, node);
  context.globalAlpha = outline.color.opacity ?? 1;
  if (outline.isDashed) context.setLineDash([4 * width, 3 * width]);
  return width;
}
