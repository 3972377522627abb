import { ElementEncoder } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { dataDeserialize, get, type TypedElement, type TypeName } from "@zorvy/xsd-types";
import {
  BreakIdentity,
  NoBreakHyphenIdentity,
  ParagraphIdentity,
  SoftHyphenIdentity,
  SpecialCharacterIdentity,
  TabIdentity,
  TableCellIdentity,
  TableIdentity,
  TableRowIdentity,
  TextIdentity,
} from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { takeTimestamp } from "../../common/modelClock.ts";
import { textOf } from "../../elements/wrappers.ts";

/**
 * The nodes whose elements depend only on the node. All others may be one of two markers, or share numbers, names or
 * parts of the file with other nodes.
 */
const plainNodes = new Set(
  [
    TextIdentity,
    TabIdentity,
    BreakIdentity,
    SoftHyphenIdentity,
    NoBreakHyphenIdentity,
    SpecialCharacterIdentity,
    ParagraphIdentity,
    TableIdentity,
    TableRowIdentity,
    TableCellIdentity,
  ].map(({ _typeName }) => _typeName),
);

/** Attributes that connect an element with others, such as the number of a revision. */
const connection = /^r:|(^|:)id$/;

const options = { warn: (message: string) => logger.warn(message, "xsd-types") };

interface CachedElement {
  readonly element: TypedElement;
  /** The timestamp after which a change of the node makes the element out of date. */
  readonly seen: number;
  readonly surroundings: string;
  readonly ids: string;
}

/**
 * The encoded elements of paragraphs and table rows, so that the next export of the same document only writes what has
 * changed. Elements that depend on the rest of the document aren't kept, but written each time.
 */
export class ElementCache {
  readonly #elements = new WeakMap<ModelTreeNode, CachedElement>();
  readonly #encoder = new ElementEncoder((attribute) => connection.test(attribute));
  #seen = 0;

  /** Must be called at the start of each export. */
  begin(): void {
    this.#seen = takeTimestamp();
  }

  /** Returns the element of a node, or `undefined` if the node or its surroundings have changed since `keep`. */
  find(node: ModelTreeNode, surroundings = ""): TypedElement | undefined {
    const kept = this.#elements.get(node);
    const isCurrent = kept && node.changedAt <= kept.seen && kept.surroundings === surroundings;
    return isCurrent && kept.ids === idsIn(node) ? kept.element : undefined;
  }

  /**
   * Keeps the element that was written for a node, if possible. Returns the element to write to the file.
   * `surroundings` must contain everything outside the node that the element depends on.
   */
  keep(node: ModelTreeNode, written: TypedElement, surroundings = ""): TypedElement {
    const ids = written.__source || written.__tags ? undefined : idsIn(node);
    if (ids === undefined) return written;
    const { __type, __tag } = written;
    const raw = dataDeserialize(written, get(__type as TypeName), options);
    const encoded = this.#encoder.encode(raw);
    // A content control around the element compares the text in it with that of its data.
    const element: TypedElement = { __type, __tag, __raw: encoded ?? raw, __text: textOf(written) };
    if (encoded) this.#elements.set(node, { element, seen: this.#seen, surroundings, ids });
    return element;
  }
}

/**
 * Returns the ids assigned to a node and its descendants so far, because assigning an id doesn't count as a change.
 * Returns `undefined` if any of the nodes can't be kept.
 */
function idsIn(node: ModelTreeNode): string | undefined {
  if (!plainNodes.has(node._typeName!) || node.unsupported.__tags) return undefined;
  let ids = node.hasId ? node._id : "";
  for (let child = node.head?.nextSibling; child && child !== node.tail; child = child.nextSibling) {
    const inside = idsIn(child);
    if (inside === undefined) return undefined;
    ids += inside;
  }
  return ids;
}
