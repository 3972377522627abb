import { guardAttributeName, guardElementName, isLocalName } from "./names.ts";
import type { PackageNamespaces } from "./PackageNamespaces.ts";
import { XmlSyntaxError } from "./XmlParser.ts";

/**
 * The namespace declarations that hold for an element and what lies inside it. Names are resolved once per scope: nearly
 * every part declares its namespaces on the root and then uses a few dozen names millions of times.
 */
export class NamespaceScope {
  private readonly declared = new Map<string, string>();
  private readonly elements = new Map<string, string>();
  private readonly attributes = new Map<string, string>();
  /** Scopes within this one by their declarations, which generated files repeat on sibling after sibling. */
  private readonly inner = new Map<string, NamespaceScope>();

  constructor(
    private readonly namespaces: PackageNamespaces,
    private readonly outer?: NamespaceScope,
  ) {}

  /** The scope of an element with these attributes: this one when they declare nothing. */
  enter(names: readonly string[], values: readonly string[], count: number): NamespaceScope {
    let declarations = "";
    for (let i = 0; i < count; i++) {
      if (isDeclaration(names[i]!)) declarations += `${names[i]}\0${values[i]}\0`;
    }
    if (declarations === "") return this;
    let scope = this.inner.get(declarations);
    if (scope === undefined) {
      scope = new NamespaceScope(this.namespaces, this);
      for (let i = 0; i < count; i++) if (isDeclaration(names[i]!)) scope.declare(names[i]!.slice(6), values[i]!);
      this.inner.set(declarations, scope);
    }
    return scope;
  }

  /** The name of an element under its fixed prefix, from the name as written. */
  element(written: string): string {
    let found = this.elements.get(written);
    if (found === undefined) this.elements.set(written, (found = this.resolve(written, true)));
    return found;
  }

  /** As `element`, for an attribute, which is in no namespace when it has no prefix. */
  attribute(written: string): string {
    let found = this.attributes.get(written);
    if (found === undefined) this.attributes.set(written, (found = this.resolve(written, false)));
    return found;
  }

  /** The fixed prefix of the namespace that a written prefix is bound to here. */
  prefix(written: string): string | undefined {
    const namespace = this.namespaceOf(written);
    return namespace && this.namespaces.prefixFor(written, namespace);
  }

  private declare(prefix: string, namespace: string): void {
    this.declared.set(prefix, namespace);
    if (namespace !== "") this.namespaces.prefixFor(prefix, namespace);
  }

  private namespaceOf(prefix: string): string | undefined {
    if (prefix === "xml") return "http://www.w3.org/XML/1998/namespace";
    for (let scope: NamespaceScope | undefined = this; scope; scope = scope.outer) {
      const namespace = scope.declared.get(prefix);
      if (namespace !== undefined) return namespace;
    }
    return undefined;
  }

  private resolve(written: string, isElement: boolean): string {
    const colon = written.indexOf(":");
    const local = written.slice(colon + 1);
    if (!isLocalName(local)) throw new XmlSyntaxError("Malformed name {written}", { additional: { written } });
    if (colon < 0 && !isElement) return guardAttributeName(local);
    const prefix = colon < 0 ? "" : written.slice(0, colon);
    const fixed = this.prefix(prefix);
    if (fixed) {
      this.namespaces.used.add(fixed);
      return `${fixed}:${local}`;
    }
    if (colon < 0) return guardElementName(local);
    throw new XmlSyntaxError("No namespace for prefix {prefix}", { additional: { prefix } });
  }
}

export function isDeclaration(attribute: string): boolean {
  return attribute.startsWith("xmlns") && (attribute.length === 5 || attribute.charCodeAt(5) === 58);
}
