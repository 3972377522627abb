import type { ServiceId } from "../serviceLists.ts";
import { solidDrawings } from "./solidDrawings.ts";
import { svgPathOf } from "./svgPathOf.ts";

/** The colours of the current service in the menu. */
interface SelectedColors {
  readonly selectedBg: string;
  readonly selectedColor: string;
}

/** The SVG markup for a service. */
interface GlobalBarIcon extends Partial<SelectedColors> {
  readonly icon: string;
  readonly dropdownIcon: string;
}

const COLORED: Readonly<Record<string, readonly ServiceId[]>> = {
  "#3B82F6": ["Scrivo", "drive", "tracker", "wiki", "administration", "staffPortal"],
  "#8B5CF6": ["assistant", "businessAssistant", "forms", "whiteboard", "notes"],
  "#FF7F4D": ["calendar", "calls", "contacts", "mailContacts", "mailings"],
  "#0BB1D5": ["automation", "extensions"],
  "#3380FF": ["mail"],
  "#FF4545": ["mailingLists"],
  "#6DEAA1": ["messenger"],
};

/** The icons of the services in both sizes, with the colours of most services. */
export const globalBarIcons: ReadonlyMap<string, GlobalBarIcon> = new Map(
  Object.entries(solidDrawings).map(([id, drawing]) => {
    const path = svgPathOf(drawing);
    return [id, { icon: glyph(path, 24), dropdownIcon: glyph(path, 16), ...colorsOf(id as ServiceId) }];
  }),
);

function glyph(path: string, size: number): string {
  const shape = `<path fill="currentColor" transform="scale(${size / 256})" d="${path}"/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" fill="none" viewBox="0 0 ${size} ${size}">${shape}</svg>\n`;
}

function colorsOf(id: ServiceId): SelectedColors | undefined {
  const [selectedBg] = Object.entries(COLORED).find(([, ids]) => ids.includes(id)) ?? [];
  // The only light background, which needs dark text.
  return selectedBg ? { selectedBg, selectedColor: selectedBg === "#6DEAA1" ? "#000000" : "#FFFFFF" } : undefined;
}
