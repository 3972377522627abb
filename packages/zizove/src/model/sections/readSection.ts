/*
 * Turns the section properties of a file into a `SectionNode`. `readProperties` splits an element
 * into supported properties with defaults and an `unsupported` rest, and it is used for both the
 * current values and those from before a tracked change. With such a change, the section itself
 * holds the old values and the revision holds the new ones, which is what `writeSection` expects.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { simplify } from "../../elements/simplify.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import { addImpliedValues } from "../properties/exportRecord.ts";
import { separateRevision } from "../revisions/revisionElements.ts";
import { SectionNode } from "./SectionNode.ts";
import type { PageKind } from "./SectionReference.ts";

/** The defaults for sections in files, in pixels. They differ from those of new sections. */
const implied = {
  pgSz: { w: 816, h: 1056, orient: "portrait" },
  pgMar: { top: 96, bottom: 96, left: 96, right: 96, header: 48, footer: 48, gutter: 0 },
  cols: { space: 48, sep: false, equalWidth: true },
  pgBorders: { offsetFrom: "text", display: "allPages", zOrder: "front" },
};

/** Creates an empty section from its properties. */
export function readSection(element: Typed<"w:CT_SectPr"> | undefined, context: ImportContext): SectionNode {
  const { children = [], _id, ...others } = element ?? ({} as Typed<"w:CT_SectPr">);
  const { revision: change, properties } = separateRevision(others, "sectPrChange");
  const current = readProperties(properties);
  const { num, col, equalWidth } = current.cols;
  // Without `col` children, `num` decides, and so it does for equal widths. Otherwise the smaller
  // number counts: `num` 3 with two `col` children and `equalWidth` false gives 2.
  const columnCount = !col.length || (equalWidth && num) ? num : Math.min(num ?? col.length, col.length);
  if (columnCount > 1) context.refuseIfStrict("multiply columns is not supported");
  // Lets `writeSection` leave the element out again if there is still nothing to write.
  if (!element) current.unsupported.__isImplied = true;
  const section = SectionNode.createFromPayload({ _id, ...current });
  for (const reference of children as Typed<"w:CT_HdrFtrRef">[]) {
    const kind = reference.__tag === "headerReference" ? "header" : "footer";
    // A reference of type `first` sets `firstId`, for example. If a type is repeated, the last one
    // wins.
    section[kind][`${reference.type as PageKind}Id`] = reference.id;
  }
  if (change) {
    const previous = trackedProperties(readProperties(change.sectPr ?? {}));
    // If a change added the type `continuous`, the section goes back to `nextPage` here, and
    // `continuous` is passed to the revision below.
    section.update(previous);
    const options = { equalValuesDiff: {} };
    context.revisionsBuilder.markWithChangeRevision(section, change, previous, trackedProperties(current), options);
    // The old element is kept as it was read, so that saving can write it back unchanged.
    section.change!.unsupported = { ...section.change!.unsupported, __previous: change.sectPr };
  }
  return section;
}

/** Returns the unsupported properties from before a revision, or `undefined` if there is no such change. */
export function unsupportedBeforeRevision({ change }: SectionNode): Snapshot | undefined {
  const previous = change?.unsupported.__previous;
  return previous && readProperties(previous).unsupported;
}

/** Returns the properties for which a revision stores both values. */
function trackedProperties({ unsupported, ...properties }: Snapshot): Snapshot {
  // `unsupported` is left out, so updating the section to its previous values doesn't touch the
  // current unsupported ones.
  return properties;
}

function readProperties(element: TypedElement): Snapshot {
  const { cols, pgSz, pgMar, pgBorders, type, titlePg, vAlign, pgNumType, lnNumType, ...unsupported } = simplify(
    element,
    "w:CT_SectPr",
  );
  // `col` becomes an array even without a `cols` element, so callers can use its length.
  const { children: col = [], ...columns } = cols ?? {};
  return {
    pgSz: addImpliedValues(pgSz, implied.pgSz),
    pgMar: addImpliedValues(pgMar, implied.pgMar),
    cols: addImpliedValues({ ...columns, col }, implied.cols),
    pgBorders: pgBorders && addImpliedValues(pgBorders, implied.pgBorders),
    type: type ?? "nextPage",
    titlePg: titlePg ?? false,
    vAlign: vAlign ?? "top",
    pgNumType,
    lineNumbers: lnNumType,
    unsupported,
  };
}
