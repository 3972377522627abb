import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The settings that a document carries with it. */
@registerNodeType
export class DocumentSettings extends BasedNode {
  static override _typeName: string | undefined = "DocumentSettings";

  /** The distance between tab stops that no paragraph sets, in pixels. */
  @field accessor defaultTabStop: number | undefined = 48;
  @field accessor displayBackgroundShape: boolean | undefined = true;
  /** Whether even pages have headers and footers of their own. */
  @field accessor evenAndOddHeaders: boolean | undefined = false;
  /** Whether changes are tracked. */
  @field @holds("boolean") accessor trackRevisions: boolean | undefined;

  #template: string | undefined;

  /** What the document was made from. Only a running program knows it: no file says so. */
  get template(): string | undefined {
    return this.#template;
  }

  setTemplate(template: string | undefined): this {
    this.#template = template;
    return this;
  }
}
