import { VError } from "@zorvy/utils";
import { isLocalName } from "../names/names.ts";
import { defaultNamespaces, isPrefixList, type NamespaceContext, namespaceByPrefix } from "../names/namespaces.ts";
import type { OOJSON } from "../OOJSON.ts";

export interface WrittenElement {
  /** The start of the start tag, and the complete end tag. */
  start: string;
  end: string;
  /** The default namespace that the element needs ("" for none), or `undefined` if its name has a prefix. */
  defaultNamespace: string | undefined;
}

/**
 * The written names of a tree's elements and attributes. Namespaces without a fixed prefix get their original one. The
 * root element declares all prefixes, so `note` must be called for all elements before the first name is read.
 */
export class WrittenNames {
  private readonly notedElements = new Set<string>();
  private readonly notedAttributes = new Set<string>();
  private readonly elements = new Map<string, WrittenElement>();
  /** The text before an attribute's value, by key. Empty for notes, which aren't written. */
  private readonly attributes = new Map<string, string>();
  /** Maps prefixes in the tree to prefixes in the file. */
  private readonly prefixes = new Map<string, string>();

  constructor(
    private readonly context: NamespaceContext,
    private readonly reportUnknown: (prefix: string) => void,
  ) {}

  note(element: OOJSON): void {
    if (element.__encoded) {
      for (const prefix of element.__encoded.prefixes) this.need(prefix);
      return;
    }
    const name = element.t_;
    if (!this.notedElements.has(name)) {
      this.notedElements.add(name);
      const prefix = prefixOf(name);
      if (!this.isDefault(prefix)) this.need(prefix);
    }
    for (const key in element) {
      if (key === "t_" || key === "v_" || key === "c_") continue;
      if (!this.notedAttributes.has(key)) {
        this.notedAttributes.add(key);
        this.need(prefixOf(key));
      }
      if (isPrefixList(name, key)) for (const item of String(element[key]).split(" ")) this.need(item.split(":")[0]!);
    }
  }

  /** Determines the prefixes, and returns the declarations for the root element. */
  declarations(): [prefix: string, namespace: string][] {
    const taken = new Set<string>();
    const declare = (key: string, wanted: string): [string, string] => {
      let prefix = wanted;
      for (let number = 2; taken.has(prefix); number++) prefix = wanted + number;
      taken.add(prefix);
      this.prefixes.set(key, prefix);
      return [prefix, this.namespaceOf(key)];
    };
    const keys = [...this.prefixes.keys()];
    // Fixed prefixes take precedence: the original file may have used one of them for another namespace.
    return [
      ...keys.filter((key) => !this.context[key]).map((key) => declare(key, key)),
      ...keys.filter((key) => this.context[key]).map((key) => declare(key, this.context[key]!.prefix || key)),
    ];
  }

  element(key: string): WrittenElement {
    let found = this.elements.get(key);
    if (found === undefined) {
      const prefix = prefixOf(key);
      const local = localPartOf(key);
      const isDefault = this.isDefault(prefix);
      const name = isDefault ? local : `${this.prefixes.get(prefix)}:${local}`;
      const defaultNamespace = !isDefault ? undefined : prefix === "" ? "" : this.namespaceOf(prefix);
      found = { start: `<${name}`, end: `</${name}>`, defaultNamespace };
      this.elements.set(key, found);
    }
    return found;
  }

  attribute(key: string): string {
    let found = this.attributes.get(key);
    if (found === undefined) {
      const prefix = prefixOf(key);
      const written = prefix === "" ? "" : `${prefix === "xml" ? prefix : this.prefixes.get(prefix)}:`;
      found = key.startsWith("__") ? "" : ` ${written}${localPartOf(key)}="`;
      this.attributes.set(key, found);
    }
    return found;
  }

  /** Returns the written value of an attribute that lists prefixes or qualified names. */
  prefixList(value: string): string {
    const items = value.split(" ").map((item) => {
      const [prefix, ...rest] = item.split(":");
      return [this.prefixes.get(prefix!) ?? prefix, ...rest].join(":");
    });
    return items.join(" ");
  }

  private need(prefix: string): void {
    if (prefix === "" || prefix === "xml" || this.prefixes.has(prefix)) return;
    this.prefixes.set(prefix, prefix);
    if (!namespaceByPrefix.has(prefix) && !this.context[prefix]) this.reportUnknown(prefix);
  }

  private isDefault(prefix: string): boolean {
    return prefix === "" || defaultNamespaces.has(prefix) || this.context[prefix]?.prefix === "";
  }

  /** An unknown prefix gets a new namespace, because a file with an undeclared prefix would be unreadable. */
  private namespaceOf(prefix: string): string {
    return this.context[prefix]?.namespace ?? namespaceByPrefix.get(prefix) ?? `urn:unknown-namespace:${prefix}`;
  }
}

function prefixOf(key: string): string {
  return key.slice(0, Math.max(0, key.indexOf(":")));
}

function localPartOf(key: string): string {
  const name = key.slice(key.indexOf(":") + 1);
  if (!isLocalName(name)) throw new VError("{name} can't name anything in XML", { additional: { name } });
  return name;
}
