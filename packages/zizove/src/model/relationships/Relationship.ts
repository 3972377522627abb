import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** A link from a part of the file to another part or an external resource. Nodes refer to it by id. */
@registerNodeType
export class Relationship extends BasedNode {
  static override _typeName: string | undefined = "Relationship";

  @field accessor id = "";
  /** The URI that identifies the kind of relationship. */
  @field accessor type = "";
  /** A path relative to the part, or a URL if `targetMode` is "External". */
  @field @hasType("string") accessor target: string | undefined;
  @field @hasType("string") accessor targetMode: string | undefined;
  /** The content of the target: a header, a footer, a picture or unsupported content. */
  @nodeField() accessor content: ModelNode | undefined;

  static newId(): string {
    return `rId-${crypto.randomUUID()}`;
  }
  static newImageTarget(extension: string, id: string = crypto.randomUUID()): string {
    return `media/image-${id}.${extension}`;
  }
  static newHeaderTarget(id: string = crypto.randomUUID()): string {
    return `header-${id}.xml`;
  }
  static newFooterTarget(id: string = crypto.randomUUID()): string {
    return `footer-${id}.xml`;
  }

  override define(snapshot: Snapshot): this {
    super.define(snapshot);
    this.id ||= Relationship.newId();
    return this;
  }

  /** Sets the content, which then belongs to the relationship. */
  set(content: ModelNode | undefined): this {
    this.content = content;
    return this;
  }

  /** Returns a copy with a new id, for content that is copied to another part. */
  cloneWithNewId(): this {
    return this.clone().update({ id: Relationship.newId() });
  }
}
