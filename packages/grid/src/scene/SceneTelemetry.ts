import { EventEmitter } from "@zorvy/signals";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SceneNode } from "./SceneGraph.ts";

type Nodes = Readonly<Record<string, SceneNode>>;

interface SceneEvents {
  /** Fired for new and changed nodes. */
  "node:add": [id: string, node: SceneNode];
  "node:delete": [id: string];
}

/**
 * Reports the nodes over the cells to developers whenever they are painted. The id of a node consists of its pane and
 * its index there.
 */
export class SceneTelemetry extends EventEmitter<SceneEvents> {
  /** Nodes in panes that scroll. */
  nodes: Nodes = {};
  /** Nodes in frozen rows and columns. */
  staticNodes: Nodes = {};

  notePainted({ key, scrollsX, scrollsY }: Pane, painted: readonly SceneNode[]): void {
    const all = Object.entries({ ...this.nodes, ...this.staticNodes });
    const known = new Map(all.filter(([id]) => id.startsWith(`${key} `)));
    const own = Object.fromEntries(painted.map((node, index) => [`${key} ${index}`, node]));
    const withoutOwn = (nodes: Nodes) => Object.fromEntries(Object.entries(nodes).filter(([id]) => !known.has(id)));
    const isStatic = !scrollsX && !scrollsY;
    this.nodes = { ...withoutOwn(this.nodes), ...(!isStatic && own) };
    this.staticNodes = { ...withoutOwn(this.staticNodes), ...(isStatic && own) };
    for (const [id, node] of Object.entries(own)) {
      if (!isSame(node, known.get(id))) this.emit("node:add", id, node);
      known.delete(id);
    }
    for (const id of known.keys()) this.emit("node:delete", id);
  }
}

/** Compares positions, because nodes are created again for each painting. */
function isSame(node: SceneNode, known: SceneNode | undefined): boolean {
  return (["x", "y", "width", "height", "zIndex"] as const).every((field) => node[field] === known?.[field]);
}
