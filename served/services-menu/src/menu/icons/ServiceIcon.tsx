import type { ReactElement } from "react";
import { createIconFamily } from "./createIconFamily.tsx";
import { outlineDrawings } from "./outlineDrawings.ts";
import { solidDrawings } from "./solidDrawings.ts";
import { svgPathOf } from "./svgPathOf.ts";

/** The services whose icons also exist in large sizes. */
const LARGE = ["Scrivo", "mail", "drive", "calendar"];

const icons: ReadonlyMap<string, ReactElement> = new Map(
  Object.entries(solidDrawings).map(([id, drawing]) => {
    const paths = { solid: svgPathOf(drawing), outline: svgPathOf(outlineDrawings[id as keyof typeof solidDrawings]) };
    const Family = createIconFamily(id, paths, LARGE.includes(id) ? ["lg", "md", "sm", "xs"] : ["md", "sm"]);
    return [id, <Family key={id} size="sm" className="tessel-icon" />];
  }),
);

/** The small icon of a service, or nothing if it has none. */
export function ServiceIcon({ serviceKey }: { serviceKey: string }) {
  return icons.get(serviceKey) ?? null;
}
