import { presetColorHex } from "@zorvy/utils";
import { get, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { groupBySingle, groupTable, ungroupBySingle } from "../../elements/elementGroups.ts";
import { unsimplify } from "../../elements/simplify.ts";
import { exportBorder, exportColor, exportRecord, exportShading } from "./exportRecord.ts";
import type { RunStylingProps } from "./RunStylingProps.ts";
import type { ShadingStyle } from "./ShadingStyle.ts";

const runPropertyGroups = groupTable({
  styleId: "w:CT_String rStyle",
  rFonts: "w:CT_Fonts rFonts",
  b: "w:CT_OnOff b",
  i: "w:CT_OnOff i",
  caps: "w:CT_OnOff caps",
  smallCaps: "w:CT_OnOff smallCaps",
  strike: "w:CT_OnOff strike",
  dstrike: "w:CT_OnOff dstrike",
  noProof: "w:CT_OnOff noProof",
  vanish: "w:CT_OnOff vanish",
  color: "w:CT_Color color",
  spacing: "w:CT_SignedTwipsMeasure spacing",
  w: "w:CT_TextScale w",
  position: "w:CT_SignedHpsMeasure position",
  sz: "w:CT_HpsMeasure sz",
  highlight: "w:CT_Highlight highlight",
  u: "w:CT_Underline u",
  effect: "w:CT_TextEffect effect",
  bdr: "w:CT_Border bdr",
  shd: "w:CT_Shd shd",
  vertAlign: "w:CT_VerticalAlignRun vertAlign",
  rtl: "w:CT_OnOff rtl",
  lang: "w:CT_Language lang",
});

let order: ReadonlyMap<string, number> | undefined;
/** Returns the order of the elements in files. */
const orderOfElements = () =>
  (order ??= new Map([...get("w:CT_RPr").children.keys()].map((tag, index) => [tag, index])));

/** Two on/off elements in files that are a single property of the model, and its values if one of them is on. */
interface Switches {
  names: readonly [string, string];
  values: readonly [string, string];
}

const caps: Switches = { names: ["caps", "smallCaps"], values: ["normal", "small"] };
const strike: Switches = { names: ["strike", "dstrike"], values: ["sng", "dbl"] };

/** Converts an `rPr` element of any of its types to data for `RunStylingProps`. */
export function importRunProperties({ children }: TypedElement): Snapshot {
  const { highlight, children: rest, ...record } = groupBySingle(children ?? [], runPropertyGroups);
  const unsupported: Snapshot = {};
  // The original positions of extension elements aren't kept, because they depend on the type, and the formatting can
  // be copied from a run to a paragraph mark.
  if (rest) unsupported.children = rest.map(({ __sourceChildOrder, ...child }: TypedElement) => child);
  importSwitches(record, unsupported, caps);
  importSwitches(record, unsupported, strike);
  if (record.color) {
    const { val: color, ...others } = record.color;
    record.color = { color, ...others };
  }
  if (highlight) importHighlight(record, unsupported, highlight);
  if (record.lang) importLanguage(record, unsupported);
  if (Object.keys(unsupported).length) record.unsupported = unsupported;
  return record;
}

/** Creates an `rPr` element of the given type from a record or its data. */
export function exportRunProperties(properties: RunStylingProps | Snapshot, type: TypeName, tag = "rPr"): TypedElement {
  const { color, lang, shd, u, rFonts, bdr, unsupported = {} } = properties as RunStylingProps;
  const record: Snapshot = { children: unsupported.children };
  for (const name of plainMembers) record[name] = (properties as Snapshot)[name];
  exportSwitches(record, unsupported, properties.caps, caps);
  exportSwitches(record, unsupported, properties.strike, strike);
  record.lang = typeof lang === "string" ? { val: lang } : (lang ?? unsupported.__lang);
  const children = ungroupBySingle(record, runPropertyGroups);
  if (rFonts) children.push(exportRecord(rFonts, "w:CT_Fonts", "rFonts"));
  if (color) children.push(exportColor(color));
  if (u) children.push(exportRecord(u, "w:CT_Underline", "u"));
  if (bdr) children.push(exportBorder(bdr, "bdr"));
  if (shd) children.push(...exportBackground(shd));
  if (children.length > 1) children.sort((a, b) => placeOf(a) - placeOf(b));
  const __sourceChildOrder = get(type).children.get("b")?.order;
  const placed = children.map((child) =>
    placeOf(child) < orderOfElements().size ? child : { ...child, __sourceChildOrder },
  );
  return { __type: type, __tag: tag, children: placed };
}

const plainMembers = [
  "styleId",
  "b",
  "i",
  "noProof",
  "vanish",
  "spacing",
  "w",
  "position",
  "sz",
  "effect",
  "vertAlign",
  "rtl",
] as const;

/**
 * Returns the position of an element. Extension elements come last, even if they have the same name as an ordinary one.
 */
function placeOf({ __tag: tag, __prefix: prefix = "w" }: TypedElement): number {
  const order = orderOfElements();
  return (prefix === "w" ? order.get(tag!) : undefined) ?? order.size;
}

/**
 * The original state of two on/off elements, stored if it can't be derived from `value`. It is used as long as the
 * property still has this value.
 */
interface SwitchesAsRead {
  value: string;
  first: boolean | undefined;
  second: boolean | undefined;
}

/**
 * Reads two on/off elements, such as `caps` and `smallCaps`, as one property. If text only turns one of them off, the
 * property is "none", so that caps from its style aren't displayed. Styles that set only the other one are rare.
 */
function importSwitches(record: Snapshot, unsupported: Snapshot, { names, values }: Switches): void {
  const first = record[names[0]];
  const second = record[names[1]];
  if (first === undefined && second === undefined) return;
  const value = first ? values[0] : second ? values[1] : "none";
  delete record[names[1]];
  record[names[0]] = value;
  const isTold = first ? second === undefined : second ? first === undefined : first === second;
  if (!isTold) unsupported[`__${names[0]}`] = { value, first, second } satisfies SwitchesAsRead;
}

function exportSwitches(
  record: Snapshot,
  unsupported: Readonly<Snapshot>,
  value: string | undefined,
  { names, values }: Switches,
): void {
  const asRead: SwitchesAsRead | undefined = unsupported[`__${names[0]}`];
  if (value === undefined) return;
  if (asRead?.value === value) {
    record[names[0]] = asRead.first;
    record[names[1]] = asRead.second;
  } else if (value === "none") record[names[0]] = record[names[1]] = false;
  else record[names[value === values[0] ? 0 : 1]] = true;
}

/** If only the languages of other scripts are set, the language of the text is inherited from the styles. */
function importLanguage(record: Snapshot, unsupported: Snapshot): void {
  const { val, ...others } = record.lang;
  if (val === undefined) {
    unsupported.__lang = others;
    delete record.lang;
  } else if (!Object.keys(others).length) record.lang = val;
}

/**
 * A highlight becomes the background of the run. Both are saved unchanged as long as the background still has the same
 * colour.
 */
function importHighlight(record: Snapshot, unsupported: Snapshot, highlight: string): void {
  const fill = highlightColor(highlight);
  if (fill) record.shd = { val: "clear", fill, unsupported: { __highlight: highlight, __behind: record.shd } };
  else (unsupported.children ??= []).push(highlightElement(highlight));
}

function exportBackground(shd: ShadingStyle): TypedElement[] {
  const { __highlight: highlight, __behind: behind } = shd.unsupported ?? {};
  if (!highlight || shd.fill !== highlightColor(highlight)) return [exportShading(shd)];
  return [highlightElement(highlight), ...(behind ? [unsimplify(behind, "w:CT_Shd", "shd")] : [])];
}

function highlightElement(val: string): TypedElement {
  return { __type: "w:CT_Highlight", __tag: "highlight", val };
}

function highlightColor(name: string): string | undefined {
  return Object.hasOwn(presetColorHex, name) ? presetColorHex[name]!.slice(0, 7) : undefined;
}
