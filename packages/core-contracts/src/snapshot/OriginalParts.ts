import { decodeXmlText, isStrictXml, type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { type EncodedPackage, encodePackage } from "./encodePackage.ts";

/** Larger parts are the document's text and sheets, which are rewritten with every save, so keeping them is useless. */
const MAX_SIZE = 2 * 1024 ** 2;

/**
 * The original XML parts of a file, so that unchanged parts are written back byte for byte. Element trees lack details
 * that some programs need: processing instructions, the prefixes in values, and signed bytes.
 */
export class OriginalParts {
  readonly #transformer = new OoxmlTransformer();
  /** `rewritten` is the result of saving the unchanged part. It is computed on first use. */
  readonly #parts = new Map<string, { original: Uint8Array; rewritten?: Uint8Array }>();

  /** `context` is that of the transformer that reads the package. */
  constructor(context: NamespaceContext) {
    this.#transformer.ctx = context;
  }

  keep(path: string, original: Uint8Array): void {
    if (original.length <= MAX_SIZE) this.#parts.set(path, { original });
  }

  /** Replaces parts with unchanged content by their original bytes. */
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
      // Packages are saved in the transitional format, and no program reads a mixture of both.
      if (isStrictXml(text)) return undefined;
      const tree = await this.#transformer.parseXML(text);
      part.rewritten = encodePackage({ tree }, this.#transformer).tree as Uint8Array;
    }
    const { rewritten, original } = part;
    const isSame = rewritten.length === written.length && rewritten.every((byte, at) => byte === written[at]);
    return isSame ? original : undefined;
  }
}
