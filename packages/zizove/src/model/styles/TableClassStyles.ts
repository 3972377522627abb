import { logger, ObservableSkipMap } from "@zorvy/signals";
import { type Collection, collection } from "../../common/Collection.ts";
import { serialize, toNode } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableStyleMask } from "../properties/TableStyleMask.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { mergeTabStops } from "./mergeTabStops.ts";
import { TableFormatting, TableStyles } from "./TableStyles.ts";

/** The formatting of a table style: what it says for whole tables, and for single places in them. */
@registerNodeType
export class TableClassStyles extends TableFormatting {
  static override _typeName: string | undefined = "TableClassStyles";

  /** What the style says for places in a table, by their type. */
  readonly condStyles = new ObservableSkipMap<string, TableStyles>();

  @serialize readonly condStylesCollection: Collection<string, TableStyles> = collection({
    get: (type) => this.condStyles.get(type),
    has: (type) => this.condStyles.has(type),
    entries: () => this.condStyles.entries(),
    set: (type, styles) => {
      const record = toNode(styles, TableStyles) as TableStyles;
      record.type ??= type as TableStyles["type"];
      this.addCondStyle(record);
    },
    remove: (type) => this.removeCondStyle(type),
  });

  addCondStyle(styles: TableStyles): this {
    if (!styles.type) {
      logger.info("TableClassStyles.addCondStyle conditional type is not defined but required", "model");
      return this;
    }
    this.condStyles.set(styles.type, styles);
    styles.setBase(this);
    return this;
  }

  removeCondStyle(type: string): this {
    this.condStyles.get(type)?.destroy();
    this.condStyles.delete(type);
    this.markChanged();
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
