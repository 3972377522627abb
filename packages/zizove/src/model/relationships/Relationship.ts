import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, nodeField } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** A link from a part of the file to another part or to something outside. Nodes refer to it by its id. */
@registerNodeType
export class Relationship extends BasedNode {
  static override _typeName: string | undefined = "Relationship";

  @field accessor id = "";
  /** The address that says what the target is to the part. */
  @field accessor type = "";
  /** A path relative to the part, or an address when `targetMode` is "External". */
  @field @holds("string") accessor target: string | undefined;
  @field @holds("string") accessor targetMode: string | undefined;
  /** What the target holds: a header, a footer, a picture or something kept unread. */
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

  /** Gives the relationship its content, which becomes a part of it. */
  set(content: ModelNode | undefined): this {
    this.content = content;
    return this;
  }

  /** A copy for content that goes into another part. */
  cloneWithNewId(): this {
    return this.clone().update({ id: Relationship.newId() });
  }
}
