/** The sizes are 12, 16, 20 and 24 px. */
export type IconSize = "xs" | "sm" | "md" | "lg";

/** Returns the size of an icon, or the default one if it is `undefined`. */
export function resolveIconSize(size: IconSize | undefined, defaultSize: IconSize): IconSize {
  return size ?? defaultSize;
}
