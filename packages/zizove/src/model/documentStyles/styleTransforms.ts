/*
 * Converts styles and document defaults between XML elements and model objects. A style is split
 * into simple members, groups of formatting properties and everything else; the groups go through
 * `transforms`, and the rest is kept in `unsupported` so that writing can return it. `kinds`
 * decides which class is created and which groups are read for it. Table styles additionally carry
 * formatting for parts of the table, which is taken from the children when reading and put back in
 * front of the other children when writing.
 */
import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { exportParagraphProperties, importParagraphProperties } from "../properties/paragraphProperties.ts";
import { exportRunProperties, importRunProperties } from "../properties/runProperties.ts";
import {
  exportTableCellProperties,
  exportTableProperties,
  exportTableRowProperties,
  importTableCellProperties,
  importTableProperties,
  importTableRowProperties,
} from "../properties/tableProperties.ts";
import type { StyleGroup } from "../styles/InheritStyles.ts";
import { DocumentStyles } from "../styles/ParagraphStyles.ts";
import type { StyleRecord } from "../styles/StyleRecord.ts";
import { reportMissingTablePart, TableClassStyles } from "../styles/TableClassStyles.ts";
import type { StyleClass, StyleKind } from "./StyleClass.ts";
import { NumberingStyleClass, ParagraphStyleClass, TableStyleClass, TextStyleClass } from "./styleClasses.ts";

interface GroupTransforms {
  read(element: TypedElement): Snapshot;
  write(properties: any): TypedElement;
}

/**
 * The type names passed to the exporters are the variants that belong in styles. `CT_PPrGeneral`,
 * for example, has no place for section properties, unlike the type for the paragraphs of a
 * document.
 */
const transforms: { readonly [Group in StyleGroup]: GroupTransforms } = {
  rPr: { read: importRunProperties, write: (properties) => exportRunProperties(properties, "w:CT_RPr") },
  pPr: {
    read: importParagraphProperties,
    write: (properties) => exportParagraphProperties(properties, "w:CT_PPrGeneral"),
  },
  tblPr: {
    read: importTableProperties,
    write: (properties) => exportTableProperties(properties, "w:CT_TblPrBase"),
  },
  trPr: {
    read: importTableRowProperties,
    write: (properties) => exportTableRowProperties(properties, "w:CT_TrPr"),
  },
  tcPr: { read: importTableCellProperties, write: (properties) => exportTableCellProperties(properties, "w:CT_TcPr") },
};

const defaultGroups = ["rPr", "pPr"] as const;
/**
 * The order of the keys in `transforms` is also the order in which `writeGroups` adds the groups
 * to an element.
 */
const allGroups = Object.keys(transforms) as StyleGroup[];

/** The class for each kind of style, and the groups of properties that it can have. */
const kinds = {
  character: { Class: TextStyleClass, groups: ["rPr"] },
  paragraph: { Class: ParagraphStyleClass, groups: ["rPr", "pPr"] },
  numbering: { Class: NumberingStyleClass, groups: ["rPr", "pPr"] },
  table: { Class: TableStyleClass, groups: allGroups },
} as const satisfies Record<StyleKind, { Class: unknown; groups: readonly StyleGroup[] }>;

/**
 * Used in both directions: a member listed here becomes a property of the style when reading and
 * is taken from that property when writing. A member that isn't listed stays in `unsupported`, so
 * a new field of `StyleClass` that belongs in the file needs an entry here.
 */
const simpleMembers: ReadonlySet<string> = new Set([
  "type",
  "styleId",
  "default",
  "customStyle",
  "name",
  "aliases",
  "basedOn",
  "next",
  "link",
  "autoRedefine",
  "hidden",
  "uiPriority",
  "semiHidden",
  "unhideWhenUsed",
  "qFormat",
  "locked",
]);

/**
 * Creates a style from a `style` element; a paragraph style if the element has no type. Returns `undefined` for a style
 * without id and name, because nothing can refer to it.
 */
export function readStyle(element: Typed<"w:CT_Style">): StyleClass | undefined {
  const type = element.type ?? "paragraph";
  // `hasOwn` keeps a type such as "toString" from matching a member that every object inherits.
  const kind = Object.hasOwn(kinds, type) ? kinds[type as StyleKind] : undefined;
  if (!kind) {
    logger.warn("expected CT_Style to have `type`", "transformator", { additional: { type } });
    return undefined;
  }
  const record: Snapshot = {};
  const unsupported: Snapshot = {};
  // A group that the kind can't have is treated as unknown: `pPr` in a character style goes to
  // `unsupported` as it is, while `rPr` is skipped here because `readGroups` handles it below. The
  // children also go to `unsupported` at first.
  for (const [name, value] of Object.entries(element)) {
    if (simpleMembers.has(name)) record[name] = value;
    else if (!name.startsWith("__") && !kind.groups.some((group) => group === name)) unsupported[name] = value;
  }
  const style = simplify(record, "w:CT_Style");
  // Must come after `simplify`, since the name is an element with a `val` in the file and a plain
  // string only from here on. An empty id is replaced, too.
  style.styleId ||= style.name;
  if (!style.styleId) {
    logger.warn("expected CT_Style to have `styleId` or `name.val`", "transformator");
    return undefined;
  }
  style.ownStyles = readGroups(element as TypedElement, kind.groups);
  if (kind.Class === TableStyleClass) {
    // Parts that were understood are removed from the children kept in `unsupported`; otherwise
    // `writeStyle` would write them twice.
    const { parts, others } = readParts(element.children as TypedElement[] | undefined);
    style.ownStyles.condStylesCollection = parts;
    if (others.length) unsupported.children = others;
    else delete unsupported.children;
  }
  return kind.Class.new({ ...style, unsupported });
}

export function writeStyle(style: StyleClass): Typed<"w:CT_Style"> {
  const record: Snapshot = { ...style.unsupported };
  // The type comes from the style object, so a style that was read without a type is written with
  // "paragraph".
  for (const name of simpleMembers) record[name] = style[name as keyof StyleClass];
  const { ownStyles } = style;
  // The groups are added after `unsimplify` because `writeGroups` already returns finished
  // elements.
  const element: TypedElement = Object.assign(unsimplify(record, "w:CT_Style", "style"), writeGroups(ownStyles));
  if (ownStyles instanceof TableClassStyles) {
    const parts = Array.from(ownStyles.condStyles.values(), (part) => ({
      ...part.unsupported,
      __type: "w:CT_TblStylePr" as const,
      __tag: "tblStylePr",
      type: part.type,
      ...writeGroups(part),
    }));
    element.children = [...parts, ...(element.children ?? [])];
  }
  return element as Typed<"w:CT_Style">;
}

export function readDocDefaults({ __type, __tag, ...element }: Typed<"w:CT_DocDefaults">): DocumentStyles {
  const data: Snapshot = {};
  // A shallow copy, so that replacing the holders below doesn't change the element that was passed
  // in.
  const unsupported: Snapshot = { ...element };
  for (const group of defaultGroups) {
    const holder = unsupported[`${group}Default`];
    // A holder without properties, such as an empty `pPrDefault`, stays in `unsupported` as a
    // whole and is written back from there.
    if (!holder?.[group]) continue;
    const { [group]: properties, ...others } = holder;
    data[group] = transforms[group].read(properties);
    // Only the properties leave the holder. Its other members remain under the same tag, where
    // `writeDocDefaults` merges them with the exported properties.
    unsupported[`${group}Default`] = others;
  }
  return DocumentStyles.new({ ...data, unsupported });
}

export function writeDocDefaults(defaults: DocumentStyles): Typed<"w:CT_DocDefaults"> {
  const element: TypedElement = { ...defaults.unsupported, __type: "w:CT_DocDefaults", __tag: "docDefaults" };
  for (const [group, properties] of Object.entries(writeGroups(defaults))) {
    const tag = `${group}Default`;
    // Relies on the document defaults having no groups other than `rPr` and `pPr`: whatever is not
    // `rPr` gets the type for paragraphs.
    const __type = group === "rPr" ? "w:CT_RPrDefault" : "w:CT_PPrDefault";
    element[tag] = { ...(element[tag] as object), __type, __tag: tag, [group]: properties };
  }
  return element as Typed<"w:CT_DocDefaults">;
}

/**
 * Reads the formatting for parts of a table from a table style. Returns it by part, and all other elements separately.
 */
function readParts(children: readonly TypedElement[] = []) {
  const parts: Snapshot = {};
  const others: TypedElement[] = [];
  for (const child of children) {
    if (child.__tag === "tblStylePr" && typeof child.type === "string") {
      // If a part occurs more than once, the last one replaces those before it.
      parts[child.type] = { type: child.type, ...readGroups(child, allGroups) };
      continue;
    }
    // A part without a type can't be assigned to any area of the table. It is reported but kept
    // among the other children, so it still gets written.
    if (child.__tag === "tblStylePr") reportMissingTablePart();
    others.push(child);
  }
  return { parts, others };
}

function readGroups(element: TypedElement, groups: readonly StyleGroup[]): Snapshot {
  const record: Snapshot = {};
  for (const group of groups) {
    const properties = element[group] as TypedElement | undefined;
    // A missing group gets no entry, not an empty one, and `writeGroups` skips such groups in the
    // same way, so no empty elements appear in the file.
    if (properties) record[group] = transforms[group].read(properties);
  }
  return record;
}

function writeGroups(record: StyleRecord): { [Group in StyleGroup]?: TypedElement } {
  const members: { [Group in StyleGroup]?: TypedElement } = {};
  for (const group of allGroups) if (record[group]) members[group] = transforms[group].write(record[group]);
  return members;
}
