import { logger as processLogger } from "@zorvy/signals";
import type { NamespaceContext } from "./names/namespaces.ts";
import type { OOJSON } from "./OOJSON.ts";
import { type ContentReader, Xml2Json } from "./reading/Xml2Json.ts";
import { type ContentWriter, Json2Xml } from "./writing/Json2Xml.ts";

/**
 * Reads and writes the XML parts of one package, one after another. Create one for each open package: every part that
 * is read adds to its namespace context, which is necessary to write the parts back.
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
   * Returns the root element of a part. Rejects with an `XmlSyntaxError` if the text isn't well-formed, and with a
   * `MixedContentError` if the part must be kept as bytes.
   */
  async parseXML(text: string): Promise<OOJSON> {
    return this.xmlParser.decode(text, this.ctx);
  }

  /**
   * Reads a part synchronously. Throws the same errors as `parseXML`. The tree doesn't contain the elements that
   * `reader` accepts.
   */
  parseXMLWith(text: string, reader?: ContentReader): OOJSON {
    return this.xmlParser.decode(text, this.ctx, reader);
  }

  /** Returns the XML text of a part. For large parts, use `parseOOJSONDeferred`, which pauses. */
  parseOOJSON(root: OOJSON): string {
    return this.jsonParser.encode(root, this.ctx);
  }

  /** Writes a part as UTF-8 bytes, in pieces that take a few milliseconds each. The tree must not change in between. */
  parseOOJSONDeferred(root: OOJSON, content?: ContentWriter): Generator<Uint8Array, void> {
    return this.jsonParser.encodeDeferred(root, this.ctx, content);
  }
}
