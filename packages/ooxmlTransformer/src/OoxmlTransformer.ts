import { logger as processLogger } from "@zorvy/signals";
import type { NamespaceContext } from "./names/namespaces.ts";
import type { OOJSON } from "./OOJSON.ts";
import { type ContentReader, Xml2Json } from "./reading/Xml2Json.ts";
import { type ContentWriter, Json2Xml } from "./writing/Json2Xml.ts";

/**
 * Reads and writes the XML parts of one package, one after another. Keep one for each open package: its namespace
 * context grows with every part read, and the parts can only be written back with it.
 */
export class OoxmlTransformer {
  ctx: NamespaceContext = {};
  private readonly xmlParser = new Xml2Json();
  private readonly jsonParser: Json2Xml;

  constructor(logger: Pick<typeof processLogger, "error"> = processLogger) {
    this.jsonParser = new Json2Xml((prefix) =>
      logger.error(`Cannot handle namespace for prefix: ${prefix}`, "ooxml-transform"),
    );
  }

  /**
   * The root element of a part. Rejects with an `XmlSyntaxError` when the text isn't well-formed, and with a
   * `MixedContentError` when the part can only be kept as bytes.
   */
  async parseXML(text: string): Promise<OOJSON> {
    return this.xmlParser.decode(text, this.ctx);
  }

  /**
   * Reads a part at once, and throws the errors with which `parseXML` rejects. The bulk of the part that a reader takes
   * is missing from the tree.
   */
  parseXMLWith(text: string, reader?: ContentReader): OOJSON {
    return this.xmlParser.decode(text, this.ctx, reader);
  }

  /** The XML text of a part. Save large ones with `parseOOJSONDeferred`, which lets other work through. */
  parseOOJSON(root: OOJSON): string {
    return this.jsonParser.encode(root, this.ctx);
  }

  /** Writes a part as UTF-8 bytes, in pieces that take a few milliseconds each. The tree must not change in between. */
  parseOOJSONDeferred(root: OOJSON, content?: ContentWriter): Generator<Uint8Array, void> {
    return this.jsonParser.encodeDeferred(root, this.ctx, content);
  }
}
