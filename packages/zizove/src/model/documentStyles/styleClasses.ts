import { field, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { NumberingStyles, ParagraphStyles } from "../styles/ParagraphStyles.ts";
import { TableClassStyles } from "../styles/TableClassStyles.ts";
import { TextStyles } from "../styles/TextStyles.ts";
import { StyleClass, type StyleKind } from "./StyleClass.ts";

/** A character style. */
@registerNodeType
export class TextStyleClass extends StyleClass {
  static override _typeName: string | undefined = "TextStyleClass";
  @field override accessor type: StyleKind = "character";
  @nodeField(() => TextStyles, { destroysReplaced: true }) override accessor ownStyles = new TextStyles();
}

/** A paragraph style. */
@registerNodeType
export class ParagraphStyleClass extends StyleClass {
  static override _typeName: string | undefined = "ParagraphStyleClass";
  @field override accessor type: StyleKind = "paragraph";
  @nodeField(() => ParagraphStyles, { destroysReplaced: true }) override accessor ownStyles = new ParagraphStyles();
}

/** A list style. */
@registerNodeType
export class NumberingStyleClass extends StyleClass {
  static override _typeName: string | undefined = "NumberingStyleClass";
  @field override accessor type: StyleKind = "numbering";
  @nodeField(() => NumberingStyles, { destroysReplaced: true }) override accessor ownStyles = new NumberingStyles();
}

/** A table style, which can format parts of a table such as the first row differently. */
@registerNodeType
export class TableStyleClass extends StyleClass {
  static override _typeName: string | undefined = "TableStyleClass";
  @field override accessor type: StyleKind = "table";
  @nodeField(() => TableClassStyles, { destroysReplaced: true }) override accessor ownStyles = new TableClassStyles();
}
