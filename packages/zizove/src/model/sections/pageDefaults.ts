import { unitRatios } from "@zorvy/utils";

const MM = unitRatios.pixelsPerMillimeter;

/** The default page size in pixels: A4 portrait. */
export const defaultPageSize = { w: 210 * MM, h: 297 * MM } as const;

export const defaultSectionMargins = { top: 20 * MM, bottom: 20 * MM, left: 30 * MM, right: 15 * MM } as const;
