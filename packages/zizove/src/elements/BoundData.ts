import { type ContentFile, type PackageFile, type PackageValue, relationshipTypes } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { TypedElement } from "@zorvy/xsd-types";
import { findPart } from "./parts.ts";

/** The ids that content controls use for the parts with the document properties. */
const propertyParts = new Map<string, string>([
  [relationshipTypes.coreProperties, "{6C3C8BC8-F283-45AE-878A-BAB7291924A1}"],
  [relationshipTypes.extendedProperties, "{6668398D-A668-4E3E-A5EB-62B41D839D91}"],
]);

/** A step of an XPath: an attribute, or a child element, whose index may be given in brackets. */
const xpathStep = /^(@?)(?:[^\s/@:[\]()]+:)?([^\s/@:[\]()]+)(?:\[(\d+)\])?$/;

/**
 * The content of parts before a save wrote values into them. Restored before the next save, which may write other
 * values or none.
 */
const originals = new WeakMap<PackageFile, PackageValue>();

/** The custom XML parts and document properties that content controls are bound to. */
export class BoundData {
  readonly #parts = new Map<string, PackageFile>();

  prepare(mainFile: ContentFile): void {
    const { relationships } = mainFile.structure;
    for (const { Id, Type } of relationships.children) {
      const [id, part] = [propertyParts.get(Type!), relationships.targets.get(Id!)];
      if (id && part) this.#parts.set(id, part);
    }
    for (const part of mainFile.relationships?.targets.values() ?? []) {
      const id = findPart(part, "customXml:CT_DatastoreItem")?.content.itemID;
      if (id) this.#parts.set(id.toUpperCase(), part);
    }
    for (const part of this.#parts.values()) {
      const original = originals.get(part);
      if (original) part.setSource(original);
    }
  }

  /**
   * Writes the value of a control into the data that it is bound to. Returns whether this succeeded. It fails if the
   * data is missing or is formatted text, or if the XPath expression isn't supported.
   */
  write({ storeItemID, xpath }: TypedElement, value: string): boolean {
    const part = this.#parts.get(String(storeItemID).toUpperCase());
    const root = part?.isOOXMLFile() ? part.deserialize() : undefined;
    const [start, ...steps] = String(xpath)
      .replace(/\/text\(\)$/, "")
      .split("/");
    if (!part || !root || start !== "") return false;
    const changed = withValue({ t_: "", c_: [root] }, steps, value);
    if (!changed) return false;
    if (!originals.has(part)) originals.set(part, root);
    part.setSource(changed.c_![0]!);
    return true;
  }
}

function withValue(element: OOJSON, [step, ...steps]: readonly string[], value: string): OOJSON | undefined {
  if (step === undefined) {
    const isMarkup = element.c_?.length || element.v_?.startsWith("<");
    return isMarkup ? undefined : { ...element, v_: value };
  }
  const [, isAttribute, name, index = 1] = xpathStep.exec(step) ?? [];
  const isNamed = (qualified: string) => qualified.slice(qualified.indexOf(":") + 1) === name;
  if (isAttribute) {
    const attribute = Object.keys(element).find(isNamed);
    return attribute && !steps.length ? { ...element, [attribute]: value } : undefined;
  }
  const child = element.c_?.filter(({ t_ }) => isNamed(t_))[Number(index) - 1];
  const changed = child && withValue(child, steps, value);
  return changed && { ...element, c_: element.c_!.map((other) => (other === child ? changed : other)) };
}
