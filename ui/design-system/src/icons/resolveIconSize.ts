/** 12, 16, 20 and 24 px. */
export type IconSize = "xs" | "sm" | "md" | "lg";

/** The size at which a family of icons draws when it is asked for `size`. */
export function resolveIconSize(size: IconSize | undefined, defaultSize: IconSize): IconSize {
  return size ?? defaultSize;
}
