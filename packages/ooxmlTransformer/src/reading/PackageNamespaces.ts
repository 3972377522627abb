import { type NamespaceContext, prefixByNamespace } from "../names/namespaces.ts";
import { XmlSyntaxError } from "./XmlParser.ts";

/** Real packages have a few dozen namespaces; only malicious files have this many. */
const MAX_NAMESPACES = 10_000;

/** Assigns a prefix to each namespace, the same for all parts of a package, and records which ones a part uses. */
export class PackageNamespaces {
  /** The prefixes that the names in the part use. */
  readonly used = new Set<string>();
  /** Whether the part uses another prefix than the fixed one for any namespace. */
  replaced = false;
  private readonly keys = new Map<string, string>();
  /** The namespaces of each prefix in the file, from the outermost to the current declaration. */
  private readonly bound = new Map<string, string[]>([["xml", ["http://www.w3.org/XML/1998/namespace"]]]);

  constructor(private readonly context: NamespaceContext) {
    for (const [key, { namespace }] of Object.entries(context)) this.keys.set(namespace, key);
  }

  bind(prefix: string, namespace: string): void {
    const outer = this.bound.get(prefix);
    if (outer) outer.push(namespace);
    else this.bound.set(prefix, [namespace]);
    if (namespace !== "") this.prefixFor(prefix, namespace);
  }

  unbind(prefix: string): void {
    this.bound.get(prefix)?.pop();
  }

  /** Returns the fixed prefix of the namespace that a prefix in the file has here. */
  prefix(written: string): string | undefined {
    const namespace = this.bound.get(written)?.at(-1);
    return namespace && this.prefixFor(written, namespace);
  }

  /** A namespace without a fixed prefix is added to the package's context, together with its prefix in the file. */
  private prefixFor(written: string, namespace: string): string {
    let prefix = prefixByNamespace.get(namespace) ?? this.keys.get(namespace);
    if (prefix === undefined) {
      if (this.keys.size >= MAX_NAMESPACES) throw new XmlSyntaxError("Too many namespaces");
      prefix = `unk${this.keys.size + 1}`;
      this.keys.set(namespace, prefix);
      this.context[prefix] = { prefix: written, namespace };
    }
    if (written !== "" && written !== prefix) this.replaced = true;
    return prefix;
  }
}
