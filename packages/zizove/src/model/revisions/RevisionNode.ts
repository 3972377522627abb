import { assertIsDefined } from "@zorvy/utils";
import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, serialize } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot, SnapshotOptions } from "../../common/SnapshotOptions.ts";
import type { DocumentRevisions } from "./DocumentRevisions.ts";
import { authorType, type RevisionAuthor, type RevisionMark } from "./isSameRevision.ts";

/**
 * A tracked insertion, deletion, move or formatting change with its author and date. It is a member of the changed
 * node, and is listed in the document's `revisions` while it is part of the document.
 */
export abstract class RevisionNode extends BasedNode implements RevisionMark {
  #id = "";
  #registry: DocumentRevisions | undefined;

  @field @hasType(authorType) accessor author: RevisionAuthor = { name: "none" };
  /** The date and time as ISO 8601. */
  @field @hasType("string") accessor date: string | undefined;

  static newId(): string {
    return `revId-${crypto.randomUUID()}`;
  }

  constructor() {
    super();
    this.whenRoot(({ revisions }) => {
      this.#registry = revisions;
      revisions?.add(this);
    });
  }

  @serialize
  @hasType("string")
  get id(): string {
    return this.#id;
  }

  set id(id: string) {
    assertIsDefined(id, "A revision has an id");
    if (id === this.#id) return;
    this.#registry?.remove(this);
    this.#id = id;
    this.markChanged();
    this.#registry?.add(this);
  }

  /** The revisions of the document, or `undefined` if this one isn't part of a document yet. */
  protected get registry(): DocumentRevisions | undefined {
    return this.#registry;
  }

  override define(snapshot: Snapshot): this {
    return super.define({ ...snapshot, id: snapshot.id ?? RevisionNode.newId() });
  }

  /** Returns the changed tree node. The revision can belong to it directly, or to its styles. */
  getTreeNode(): ModelTreeNode | undefined {
    let node: ModelNode | undefined = this.base;
    while (node && !(node instanceof ModelTreeNode)) node = node.owner;
    return node;
  }

  /** Revisions aren't part of the digest, so that equal text has the same digest. */
  override snapHash(): undefined {
    return undefined;
  }

  override snap(options?: SnapshotOptions): Snapshot | undefined {
    return super.snap({ withId: true, ...options });
  }

  protected override writeMembers(record: Snapshot, options: SnapshotOptions): Snapshot {
    super.writeMembers(record, options);
    if (!options.withId) delete record.id;
    return record;
  }

  override destroy(): void {
    if (this.destroyed) return;
    this.#registry?.remove(this);
    super.destroy();
  }
}
