import { VError } from "@zorvy/utils";
import type { NodeMeta } from "../registry/NodeRegistry.ts";

/** The types of nodes: document, section, paragraph, text, and inline object. */
export type NodeType = "DN" | "SN" | "PN" | "TN" | "IN";

const metas: Readonly<Record<NodeType, NodeMeta>> = {
  DN: { type: "DN" },
  SN: { type: "SN", isNeeded: true },
  PN: { type: "PN", isNeeded: true },
  TN: { type: "TN", isText: true },
  IN: { type: "IN", isLeaf: true },
};

export function metaOf(type: NodeType): NodeMeta {
  return metas[type];
}

export type Properties = Readonly<Record<string, unknown>>;

/** A node with all its content, as plain data. */
export interface NodeSnapshot {
  readonly _tp: NodeType;
  readonly _id: string;
  readonly _txt?: string;
  readonly _c?: readonly NodeSnapshot[];
  /** The properties of the node, and of its head and tail sentinels. */
  readonly _p?: Properties;
  readonly _h?: Properties;
  readonly _t?: Properties;
}

const NONE: Properties = {};

export class SmallNode {
  parent: SmallNode | undefined;
  readonly children: SmallNode[] = [];
  text = "";
  properties = NONE;
  headProperties = NONE;
  tailProperties = NONE;

  constructor(
    readonly type: NodeType,
    readonly id: string,
  ) {}

  /** Inserts a node as a child after `previous`, or as the first child. */
  place(node: SmallNode, previous: SmallNode | undefined): void {
    for (let above: SmallNode | undefined = this; above; above = above.parent) {
      if (above === node) throw new VError("A node can't be put into itself", { additional: { id: node.id } });
    }
    if (previous && previous.parent !== this) throw new VError("The sibling has another parent");
    node.leave();
    this.children.splice(previous ? this.children.lastIndexOf(previous) + 1 : 0, 0, node);
    node.parent = this;
  }

  leave(): void {
    const siblings = this.parent?.children;
    siblings?.splice(siblings.indexOf(this), 1);
    this.parent = undefined;
  }

  snap(): NodeSnapshot {
    const children = this.children.map((child) => child.snap());
    const { text, properties, headProperties: head, tailProperties: tail } = this;
    return makeSnapshot(this.type, this.id, { text, children, properties, head, tail });
  }
}

interface NodeContent {
  readonly text: string;
  readonly children: readonly NodeSnapshot[];
  readonly properties: Properties | undefined;
  readonly head: Properties | undefined;
  readonly tail: Properties | undefined;
}

/** Leaves out empty members, so that equal nodes have equal snapshots. */
export function makeSnapshot(_tp: NodeType, _id: string, content: NodeContent): NodeSnapshot {
  const { text, children, properties, head, tail } = content;
  return {
    _tp,
    _id,
    ...(text && { _txt: text }),
    ...(children.length && { _c: children }),
    ...(hasMembers(properties) && { _p: properties }),
    ...(hasMembers(head) && { _h: head }),
    ...(hasMembers(tail) && { _t: tail }),
  };
}

function hasMembers(properties: Properties | undefined): boolean {
  return properties !== undefined && Object.keys(properties).length > 0;
}
