import { ParagraphIdentity } from "../../common/identities.ts";
import { nodesBetween } from "../../common/walk.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import type { CommentNode } from "./CommentNode.ts";

/** Assigns the numbers that connect comments with their markers in a file, and the ids of their paragraphs. */
export class CommentsTransformer {
  readonly #ids = new Map<CommentNode, number>();
  readonly #taken = new Set<number>();
  readonly #paraIds = new Set<string>();
  #document: DocumentNode | undefined;
  #othersParaIds: Set<string> | undefined;
  #lastId = -1;
  #lastParaId = 0;

  /** Comments keep the numbers that they were read with, because unsupported content may refer to them. */
  prepare(document: DocumentNode): void {
    this.#document = document;
    for (const comment of document.comments.collection) {
      const { __id: id } = comment.unsupported;
      if (id === undefined || this.#taken.has(id)) continue;
      this.#taken.add(id);
      this.#ids.set(comment, id);
    }
  }

  readonly getCommentId = (comment: CommentNode): number => {
    let id = this.#ids.get(comment);
    if (id === undefined) {
      do id = ++this.#lastId;
      while (this.#taken.has(id));
      this.#ids.set(comment, id);
    }
    return id;
  };

  /**
   * Returns the id for a paragraph of a comment: its previous id if possible, or one that no other paragraph of the
   * document has.
   */
  issueParaId(known?: string): string {
    let id = known;
    if (!id || this.#paraIds.has(id)) {
      this.#othersParaIds ??= paraIdsOf(this.#document);
      do id = (++this.#lastParaId).toString(16).toUpperCase().padStart(8, "0");
      while (this.#paraIds.has(id) || this.#othersParaIds.has(id));
    }
    this.#paraIds.add(id);
    return id;
  }
}

function paraIdsOf(document: DocumentNode | undefined): Set<string> {
  const ids = new Set<string>();
  for (const root of document?.localRoots ?? []) {
    for (const node of nodesBetween(root.head!, root.tail!)) {
      if (ParagraphIdentity.is(node) && node.unsupported.paraId) ids.add(node.unsupported.paraId);
    }
  }
  return ids;
}
