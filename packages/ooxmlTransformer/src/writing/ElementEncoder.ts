import { isLocalName } from "../names/names.ts";
import { defaultNamespaces, isPrefixList, namespaceByPrefix } from "../names/namespaces.ts";
import type { OOJSON } from "../OOJSON.ts";
import { WrittenNames } from "./WrittenNames.ts";
import { XmlOutput } from "./XmlOutput.ts";
import { XmlWriter } from "./XmlWriter.ts";

/** Encodes elements ahead of the part that they stand in, so that their bytes can be written more than once. */
export class ElementEncoder {
  readonly #output = new XmlOutput();
  readonly #writer: XmlWriter;
  /** By the name of an element or attribute: its prefix, or `undefined` if elements with it can't be encoded. */
  readonly #prefixes = new Map<string, string | undefined>();

  /** Elements in which `isRefused` holds for the name of an attribute aren't encoded. */
  constructor(readonly isRefused: (attribute: string) => boolean) {
    const names = new WrittenNames({}, () => {});
    for (const prefix of namespaceByPrefix.keys()) names.note({ t_: `${prefix}:element` });
    this.#writer = new XmlWriter(this.#output, names);
    // Only a root declares prefixes.
    this.#writer.open("w:root");
    this.#writer.text(" ");
    this.#output.takeBytes();
  }

  /**
   * Returns an element that only holds the bytes, or `undefined` if these would depend on the part: that chooses the
   * prefixes of unknown namespaces. Very large elements aren't encoded either.
   */
  encode(element: OOJSON): OOJSON | undefined {
    const prefixes = new Set<string>();
    if (!this.#collectPrefixes(element, prefixes)) return undefined;
    this.#writer.tree(element);
    const bytes = this.#output.takeBytes();
    return bytes && { t_: element.t_, __encoded: { bytes, prefixes: [...prefixes] } };
  }

  /** Returns whether all names are written alike in every part. */
  #collectPrefixes(element: OOJSON, prefixes: Set<string>): boolean {
    if (element.__encoded) {
      for (const prefix of element.__encoded.prefixes) prefixes.add(prefix);
      return true;
    }
    for (const key in element) {
      if (key === "v_" || key === "c_" || key.startsWith("__")) continue;
      const prefix = key === "t_" ? this.#prefixOf(element.t_, true) : this.#prefixOf(key, false);
      if (prefix === undefined || isPrefixList(element.t_, key)) return false;
      if (prefix) prefixes.add(prefix);
    }
    return element.c_?.every((child) => this.#collectPrefixes(child, prefixes)) ?? true;
  }

  #prefixOf(name: string, isElement: boolean): string | undefined {
    const key = isElement ? `<${name}` : name;
    if (this.#prefixes.has(key)) return this.#prefixes.get(key);
    const colon = name.indexOf(":");
    const prefix = name.slice(0, Math.max(0, colon));
    const isFixed = namespaceByPrefix.has(prefix) && !defaultNamespaces.has(prefix);
    const isAllowed = isElement ? isFixed : (isFixed || prefix === "") && !this.isRefused(name);
    const found = isAllowed && isLocalName(name.slice(colon + 1)) ? prefix : undefined;
    this.#prefixes.set(key, found);
    return found;
  }
}
