import type { DrawingContext } from "@zorvy/graphics";

/** Returns a drawing context with the given members. All other methods do nothing. */
export function createFakeDrawingContext(known: Partial<DrawingContext>): DrawingContext {
  const members = Object.assign(known, { pixelSize: 1 });
  return new Proxy(members, { get: (target, name) => Reflect.get(target, name) ?? (() => {}) }) as DrawingContext;
}
