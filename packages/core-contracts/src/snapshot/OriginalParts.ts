import { decodeXmlText, isStrictXml, type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { type EncodedPackage, encodePackage } from "./encodePackage.ts";

/**
 * Larger parts are the texts and sheets themselves, which every save writes anew. Reading them again would be in vain.
 */
const MAX_SIZE = 2 * 1024 ** 2;

/**
 * The XML parts of a file as they stood in it, so that those that nobody has changed go back byte for byte. An element
 * tree lacks what matters to some of their readers: processing instructions, the prefixes that values name, signed
 * bytes.
 */
export class OriginalParts {
  readonly #transformer = new OoxmlTransformer();
  /** `rewritten` is what a save makes of the part while it is unchanged; it is worked out for the first one. */
  readonly #parts = new Map<string, { original: Uint8Array; rewritten?: Uint8Array }>();

  /** `context` is that of the transformer that reads the package. */
  constructor(context: NamespaceContext) {
    this.#transformer.ctx = context;
  }

  keep(path: string, original: Uint8Array): void {
    if (original.length <= MAX_SIZE) this.#parts.set(path, { original });
  }

  /** The package with the original bytes in place of those that say nothing else. */
  async restoreUnchanged(parts: EncodedPackage): Promise<EncodedPackage> {
    const restored: EncodedPackage = Object.create(null);
    for (const [path, part] of Object.entries(parts)) {
      restored[path] = (part instanceof Uint8Array && (await this.#originalOf(path, part))) || part;
    }
    return restored;
  }

  async #originalOf(path: string, written: Uint8Array): Promise<Uint8Array | undefined> {
    const part = this.#parts.get(path);
    if (!part) return undefined;
    if (!part.rewritten) {
      const text = decodeXmlText(part.original);
      // Packages are saved in the transitional form, and no program reads one that mixes the two.
      if (isStrictXml(text)) return undefined;
      const tree = await this.#transformer.parseXML(text);
      part.rewritten = encodePackage({ tree }, this.#transformer).tree as Uint8Array;
    }
    const { rewritten, original } = part;
    const isSame = rewritten.length === written.length && rewritten.every((byte, at) => byte === written[at]);
    return isSame ? original : undefined;
  }
}
