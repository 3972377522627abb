import { type NamespaceContext, prefixByNamespace } from "./namespaces.ts";

/** Gives each namespace of a part its prefix, the same one for all parts of a package, and notes what the part uses. */
export class PackageNamespaces {
  /** The prefixes that names of the part use. */
  readonly used = new Set<string>();
  /** Whether the part wrote any namespace under another prefix than its fixed one. */
  replaced = false;
  private readonly keys = new Map<string, string>();

  constructor(private readonly context: NamespaceContext) {
    for (const [key, { namespace }] of Object.entries(context)) this.keys.set(namespace, key);
  }

  /** The fixed prefix of a namespace. One without gets a key in the package's context, which keeps the written prefix. */
  prefixFor(written: string, namespace: string): string {
    let prefix = prefixByNamespace.get(namespace) ?? this.keys.get(namespace);
    if (prefix === undefined) {
      prefix = `unk${this.keys.size + 1}`;
      this.keys.set(namespace, prefix);
      this.context[prefix] = { prefix: written, namespace };
    }
    if (written !== "" && written !== prefix) this.replaced = true;
    return prefix;
  }
}
