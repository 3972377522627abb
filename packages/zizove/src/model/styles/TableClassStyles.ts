import { logger } from "@zorvy/signals";
import { serialize } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { OwnedNodes } from "../../common/OwnedNodes.ts";
import { TableStyleMask } from "../properties/TableStyleMask.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { TableFormatting, TableStyles } from "./TableStyles.ts";

/** Logs that a table style has conditional formatting without a part of the table that it applies to. */
export function reportMissingTablePart(): void {
  logger.info("TableClassStyles.addCondStyle conditional type is not defined but required", "model");
}

/** The formatting of a table style: for the whole table, and for parts of it. */
@registerNodeType
export class TableClassStyles extends TableFormatting {
  static override _typeName: string | undefined = "TableClassStyles";

  /** The formatting for parts of a table, by the type of the part. */
  readonly condStyles = new OwnedNodes<string, TableStyles>(
    this,
    () => TableStyles,
    (styles) => styles.type,
  );
  @serialize readonly condStylesCollection = this.condStyles.collection;

  addCondStyle(styles: TableStyles): this {
    if (!this.condStyles.add(styles)) reportMissingTablePart();
    return this;
  }

  removeCondStyle(type: string): this {
    this.condStyles.remove(type);
    return this;
  }

  protected override lookUpShown(group: StyleGroup, path: string, mask: number): any {
    const forWhole = this.condStyles.get("wholeTable");
    if (path !== "tabs") {
      return (
        TableStyleMask.getActiveTblStylesList(mask, (type) => this.condStyles.get(type)?.lookUp(group, path, mask)) ??
        forWhole?.lookUp(group, path, mask) ??
        super.lookUpShown(group, path, mask)
      );
    }
    const forPlaces = TableStyleMask.getActiveTblStyleTypes(mask).map((type) =>
      this.condStyles.get(type)?.lookUp(group, path, mask),
    );
    return mergeTabStops(
      super.lookUpShown(group, path, mask),
      forWhole?.lookUp(group, path, mask),
      ...forPlaces.reverse(),
    );
  }
}
