import { action } from "@zorvy/signals";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { TableNode } from "./TableNode.ts";

/** A table or row. Changes of its children update the grid of the table. */
export abstract class TableContainer extends ModelTreeNode {
  abstract get table(): TableNode | undefined;

  override get length(): number {
    return 0;
  }

  @action
  override appendTarget(target: ModelTreeNode, node: ModelTreeNode): this {
    super.appendTarget(target, node);
    this.table?.cellsChanged();
    return this;
  }

  @action
  override unchain(child: ModelTreeNode): this {
    super.unchain(child);
    this.table?.cellsChanged();
    return this;
  }
}
