import type { DrawingContext } from "@zorvy/graphics";

/** Something to paint on that has these members. All others do nothing. */
export function paintingOf(known: Partial<DrawingContext>): DrawingContext {
  const members = Object.assign(known, { pixelSize: 1 });
  return new Proxy(members, { get: (target, name) => Reflect.get(target, name) ?? (() => {}) }) as DrawingContext;
}
