/*
 * Turns a `SectionNode` back into a section properties element, the reverse of `readSection`.
 * Supported values are exported one by one, with defaults and empty elements left out, and merged
 * with the unsupported ones that were kept from the file. For a tracked change, the new values
 * form the element and the old ones are nested in it.
 */
import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import { unsimplify } from "../../elements/simplify.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { exportBorder, exportRecord } from "../properties/exportRecord.ts";
import { revisionsToWrite, writePropertyChange } from "../revisions/revisionElements.ts";
import type { SectionBorders } from "./SectionBorders.ts";
import type { SectionColumns } from "./SectionColumns.ts";
import type { SectionMargins } from "./SectionMargins.ts";
import type { SectionNode } from "./SectionNode.ts";

/** Writes the properties of a section. Returns `undefined` if the file had none, and there are still none to write. */
export function writeSection(section: SectionNode, context: ExportContext): TypedElement | undefined {
  const { change } = revisionsToWrite(section);
  // The section holds the values from before a change, so the current ones come from the
  // revision's result.
  const element = writeProperties(section, change?.result ?? section, "w:CT_SectPr");
  element._id = savedIdOf(section);
  const references = writeReferences(section);
  // An empty array would count as content in `unlessEmpty`, and an implied section would be
  // written for no reason.
  if (references.length) element.children = references;
  if (change) {
    // Prefers the old element as it was read. A change made in the model has none, so it is built
    // from the section's own values.
    const previous = change.unsupported.__previous ?? writeProperties(section, section, "w:CT_SectPrBase");
    element.sectPrChange = writePropertyChange(change, "sectPr", previous, context);
  }
  return section.unsupported.__isImplied ? unlessEmpty(element) : element;
}

/** `tracked` has the properties for which a revision stores two values. */
function writeProperties(section: SectionNode, tracked: Snapshot, type: TypeName): TypedElement {
  const { titlePg, vAlign, pgNumType, lineNumbers, pgBorders } = tracked;
  // Unsupported properties come from the section even if there is a change, because revisions
  // don't track them.
  const record: Snapshot = { ...section.unsupported, pgNumType, lnNumType: lineNumbers };
  // Default values are omitted.
  if (tracked.type !== "nextPage") record.type = tracked.type;
  if (titlePg) record.titlePg = true;
  if (vAlign !== "top") record.vAlign = vAlign;
  const element: TypedElement = unsimplify(record, type, "sectPr");
  // These are complete elements already, so they are added after the conversion by `unsimplify`.
  element.pgSz = unlessEmpty(exportRecord(tracked.pgSz, "w:CT_PageSz", "pgSz"));
  element.pgMar = writeMargins(tracked.pgMar);
  element.cols = unlessEmpty(writeColumns(tracked.cols));
  if (pgBorders) element.pgBorders = writePageBorders(pgBorders);
  return element;
}

/**
 * If any margin is set that was missing in the file, all are written, because the element is only valid with all of
 * them.
 */
function writeMargins(margins: SectionMargins): TypedElement | undefined {
  const element = exportRecord(margins, "w:CT_PageMar", "pgMar");
  const implied: Snapshot = margins.unsupported.__implied ?? {};
  // If the file lacked `left` and `gutter` and `left` is now set to 50, `gutter` is filled in with
  // its implied value. `left` stays 50, because `element` is spread last.
  return unlessEmpty(Object.keys(implied).some((side) => side in element) ? { ...implied, ...element } : element);
}

function writeColumns(columns: SectionColumns): TypedElement {
  const element = exportRecord(columns, "w:CT_Columns", "cols");
  if (columns.col.length) element.children = columns.col.map((column) => unsimplify(column, "w:CT_Column", "col"));
  return element;
}

/** Returns the element, or `undefined` if it has no attributes or children. */
function unlessEmpty(element: TypedElement): TypedElement | undefined {
  // Names such as `__type` are ignored, but a defined `_id` counts as content.
  for (const name in element) if (!name.startsWith("__") && element[name] !== undefined) return element;
  return undefined;
}

const sides = ["top", "left", "bottom", "right"] as const;

function writePageBorders(borders: SectionBorders): TypedElement {
  const element = exportRecord(borders, "w:CT_PageBorders", "pgBorders");
  // Sides without a border get no element.
  for (const side of sides) if (borders[side]) element[side] = exportBorder(borders[side], side);
  return element;
}

function writeReferences({ header, footer }: SectionNode): TypedElement[] {
  const references: TypedElement[] = [];
  for (const type of ["default", "even", "first"] as const) {
    for (const [tag, { [`${type}Id` as const]: id }] of [
      ["headerReference", header],
      ["footerReference", footer],
    ] as const) {
      // Without an id nothing is written, so the section goes on inheriting the header or footer
      // of the previous one.
      if (id) references.push({ __type: "w:CT_HdrFtrRef", __tag: tag, type, id });
    }
  }
  return references;
}
