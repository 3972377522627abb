import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";
import { ComplexFieldHyperlinkIdentity, type ModelTreeNode, modelNodeRegistry } from "@zorvy/zizove";
import type { LostText } from "./LostText.ts";
import { TableColumns } from "./replica/TableColumns.ts";

interface OwnLink {
  readonly event: string;
  readonly address: string;
  /** The link, its words and all that it lies in. Nothing before it was there. */
  place: readonly NodeRef[] | undefined;
}

const DELETIONS: ReadonlySet<unknown> = new Set([TreeOp.Delete, TreeOp.DeleteText, TreeOp.DeleteTextAll]);

/** Knows which addresses the user has given to links, and so what he loses when others delete these without having seen it. */
export class LinkEdits {
  readonly #links = new Map<NodeRef, OwnLink>();

  constructor(private readonly events: EventManager<TreeInstruction, never>) {}

  /** Has to be told of each event of the user. */
  note({ id: event, ops = [] }: EditEvent<TreeInstruction>): void {
    for (const op of ops) {
      const [link, address] = addressIn(op) ?? [];
      if (link && address) this.#links.set(link, { event, address, place: placeOf(link) });
    }
  }

  /** To be called before others' events are merged. A link that has gone until then was taken away here. */
  notePlaces(): void {
    for (const [id, link] of this.#links) {
      const place = placeOf(id);
      if (link.place && !place) this.#links.delete(id);
      link.place = place;
    }
  }

  /** Returns the addresses of the links that are gone, unless somebody has deleted them who knew these. */
  takeLost(): LostText[] {
    return [...this.#links].flatMap(([id, { event, address, place = [id] }]) => {
      if (placeOf(id)) return [];
      this.#links.delete(id);
      const isMeant = ({ id: other, undoOf, ops = [] }: EditEvent<TreeInstruction>) =>
        undoOf === event ||
        (!TableColumns.isFitting(other) &&
          this.events.isKnownTo(event, other) &&
          ops.some(([op, node]) => DELETIONS.has(op) && place.includes(String(node))));
      if (this.events.events.some(isMeant)) return [];
      return {
        thing: "link",
        text: address,
        get isBack() {
          const link = placeOf(id) && modelNodeRegistry.get(id);
          return ComplexFieldHyperlinkIdentity.is(link) && link.link === address;
        },
      };
    });
  }
}

/** The link to which an instruction gives an address, and that. */
function addressIn(instruction: TreeInstruction): readonly [NodeRef, string] | undefined {
  if (instruction[0] === TreeOp.Insert) {
    const { _typeName: type, _id: id, link } = instruction[2];
    return type === ComplexFieldHyperlinkIdentity._typeName && link ? [id, link] : undefined;
  }
  if (instruction[0] !== TreeOp.Update) return undefined;
  const [, id, path, value] = instruction;
  const isAddress = path.length === 1 && path[0] === "link" && typeof value === "string";
  return isAddress && ComplexFieldHyperlinkIdentity.is(modelNodeRegistry.get(id)) ? [id, value] : undefined;
}

/** Nothing for a link without words, which nobody sees. */
function placeOf(id: NodeRef): readonly NodeRef[] | undefined {
  let node: ModelTreeNode | undefined = modelNodeRegistry.get(id);
  if (!ComplexFieldHyperlinkIdentity.is(node) || !node.hasRoot) return undefined;
  const place: NodeRef[] = [];
  for (let next = node.nextSibling; next && next !== node.end; next = next.nextSibling) place.push(next._id);
  if (!place.length) return undefined;
  for (; node; node = node.parent) place.push(node._id);
  return place;
}
