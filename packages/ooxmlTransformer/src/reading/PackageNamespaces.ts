import { type NamespaceContext, prefixByNamespace } from "../names/namespaces.ts";
import { XmlSyntaxError } from "./XmlParser.ts";

/** Real packages have a few dozen namespaces; only an attack has this many. */
const MAX_NAMESPACES = 10_000;

/** Gives each namespace of a part its prefix, the same one for all parts of a package, and notes what the part uses. */
export class PackageNamespaces {
  /** The prefixes that names of the part use. */
  readonly used = new Set<string>();
  /** Whether the part wrote any namespace under another prefix than its fixed one. */
  replaced = false;
  private readonly keys = new Map<string, string>();
  /** The namespaces that each written prefix stands for, from the root to where the reader is. */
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

  /** The fixed prefix of the namespace that a written prefix stands for here. */
  prefix(written: string): string | undefined {
    const namespace = this.bound.get(written)?.at(-1);
    return namespace && this.prefixFor(written, namespace);
  }

  /** One without a fixed prefix gets a key in the package's context, which keeps the prefix that the part used. */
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
