import { guardAttributeName, guardElementName, isLocalName } from "../names/names.ts";
import type { PackageNamespaces } from "./PackageNamespaces.ts";
import { XmlSyntaxError } from "./XmlParser.ts";

const MAX_REMEMBERED = 1000;

/**
 * Resolves names under the same namespace declarations, and caches the results: nearly all parts declare their
 * namespaces on the root element, and then use a few dozen names millions of times.
 */
export class NamespaceScope {
  private readonly elements = new Map<string, string>();
  private readonly attributes = new Map<string, string>();
  /** Nested scopes by their declarations, which generated files repeat on many siblings. */
  private readonly inner = new Map<string, NamespaceScope>();

  constructor(
    private readonly namespaces: PackageNamespaces,
    private readonly declarations: readonly [prefix: string, namespace: string][] = [],
  ) {}

  /**
   * Returns the scope inside an element with these attributes, which is the same one if they contain no declarations.
   */
  enter(names: readonly string[], values: readonly string[], count: number): NamespaceScope {
    let declarations = "";
    for (let i = 0; i < count; i++) {
      if (isDeclaration(names[i]!)) declarations += `${names[i]}\0${values[i]}\0`;
    }
    if (declarations === "") return this;
    let scope = this.inner.get(declarations);
    if (scope === undefined) {
      const declared: [string, string][] = [];
      for (let i = 0; i < count; i++) if (isDeclaration(names[i]!)) declared.push([names[i]!.slice(6), values[i]!]);
      scope = new NamespaceScope(this.namespaces, declared);
      if (this.inner.size < MAX_REMEMBERED) this.inner.set(declarations, scope);
    }
    for (const [prefix, namespace] of scope.declarations) this.namespaces.bind(prefix, namespace);
    return scope;
  }

  /** Reverts `enter`. */
  leave(): void {
    for (const [prefix] of this.declarations) this.namespaces.unbind(prefix);
  }

  /** Returns the name of an element with its fixed prefix. */
  element(written: string): string {
    let found = this.elements.get(written);
    if (found === undefined) this.elements.set(written, (found = this.resolve(written, true)));
    return found;
  }

  /** Returns the name of an attribute with its fixed prefix. Without a prefix, an attribute has no namespace. */
  attribute(written: string): string {
    let found = this.attributes.get(written);
    if (found === undefined) this.attributes.set(written, (found = this.resolve(written, false)));
    return found;
  }

  private resolve(written: string, isElement: boolean): string {
    const colon = written.indexOf(":");
    const local = written.slice(colon + 1);
    if (!isLocalName(local)) throw new XmlSyntaxError("Malformed name {written}", { additional: { written } });
    if (colon < 0 && !isElement) return guardAttributeName(local);
    const prefix = colon < 0 ? "" : written.slice(0, colon);
    const fixed = this.namespaces.prefix(prefix);
    if (fixed) {
      this.namespaces.used.add(fixed);
      return `${fixed}:${local}`;
    }
    if (colon < 0) return guardElementName(local);
    throw new XmlSyntaxError("No namespace for prefix {prefix}", { additional: { prefix } });
  }
}

export function isDeclaration(attribute: string): boolean {
  return (
    attribute.length >= 5 && attribute.startsWith("xmlns") && (attribute.length === 5 || attribute.charCodeAt(5) === 58)
  );
}
