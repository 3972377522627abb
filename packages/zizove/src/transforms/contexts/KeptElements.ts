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
import { lookNow } from "../../common/modelClock.ts";

/**
 * The nodes whose elements depend on nothing but themselves. All others may have a partner elsewhere in the document,
 * or share numbers, names or parts of the file with others.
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

interface KeptElement {
  readonly element: TypedElement;
  /** The moment from which on a change in the node outdates the element. */
  readonly seen: number;
  readonly surroundings: string;
  readonly ids: string;
}

/**
 * The elements of paragraphs and table rows, already encoded, so that the next export of the same document writes only
 * what has changed. Anything that depends on the rest of the document isn't kept, and is written each time.
 */
export class KeptElements {
  readonly #elements = new WeakMap<ModelTreeNode, KeptElement>();
  readonly #encoder = new ElementEncoder((attribute) => connection.test(attribute));
  #seen = 0;

  /** Begins an export. */
  begin(): void {
    this.#seen = lookNow();
  }

  /** Returns the element of a node, unless the node has changed. `surroundings` has to be as it was for `keep`. */
  find(node: ModelTreeNode, surroundings = ""): TypedElement | undefined {
    const kept = this.#elements.get(node);
    const isCurrent = kept && node.changedAt <= kept.seen && kept.surroundings === surroundings;
    return isCurrent && kept.ids === idsIn(node) ? kept.element : undefined;
  }

  /**
   * Keeps what was written for a node, if that is possible. Returns the element to put into the file. `surroundings`
   * has all that the element says of what is around the node.
   */
  keep(node: ModelTreeNode, written: TypedElement, surroundings = ""): TypedElement {
    const ids = written.__source || written.__tags ? undefined : idsIn(node);
    if (ids === undefined) return written;
    const { __type, __tag } = written;
    const raw = dataDeserialize(written, get(__type as TypeName), options);
    const encoded = this.#encoder.encode(raw);
    const element: TypedElement = { __type, __tag, __raw: encoded ?? raw };
    if (encoded) this.#elements.set(node, { element, seen: this.#seen, surroundings, ids });
    return element;
  }
}

/**
 * The ids that a node and those in it have got so far, which is no change of theirs, or `undefined` if any of them
 * isn't plain.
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
