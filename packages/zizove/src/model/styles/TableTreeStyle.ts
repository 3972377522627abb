import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { TableInlineNodeStyles } from "./TableInlineNodeStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** Answers what the formatting of a table is. Rows and cells say in the mask where in the table they stand. */
@registerNodeType
export class TableTreeStyle extends TreeOwnStyle<TableInlineNodeStyles> {
  static override _typeName: string | undefined = "TableTreeStyle";

  @nodeField(() => TableInlineNodeStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: TableInlineNodeStyles;

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    const own = this.ownStyles.lookUp(group, path, mask);
    if (path === "tabs") {
      const inherited = this.parentStyles?.lookUp(group, path);
      return mergeTabStops(inherited, this.defaultTableStyleClass?.lookUp(group, path, mask), own);
    }
    const value = own ?? this.defaultTableStyleClass?.lookUp(group, path, mask);
    // What a table around this one says of its rows and cells doesn't concern the ones in here.
    return value ?? (group === "rPr" || group === "pPr" ? this.parentStyles?.lookUp(group, path) : undefined);
  }
}
