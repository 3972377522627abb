import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The settings that are stored in the document. */
@registerNodeType
export class DocumentSettings extends BasedNode {
  static override _typeName: string | undefined = "DocumentSettings";

  /** The distance between default tab stops, in pixels. */
  @field accessor defaultTabStop: number | undefined = 48;
  @field accessor displayBackgroundShape: boolean | undefined = true;
  /** Whether even pages have separate headers and footers. */
  @field accessor evenAndOddHeaders: boolean | undefined = false;
  /** Whether changes are tracked. */
  @field @hasType("boolean") accessor trackRevisions: boolean | undefined;

  #template: string | undefined;

  /** What the document was created from. Never written to files. */
  get template(): string | undefined {
    return this.#template;
  }

  setTemplate(template: string | undefined): this {
    this.#template = template;
    return this;
  }
}
