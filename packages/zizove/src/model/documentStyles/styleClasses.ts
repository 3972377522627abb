import { field, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { NumberingStyles, ParagraphStyles } from "../styles/ParagraphStyles.ts";
import { TableClassStyles } from "../styles/TableClassStyles.ts";
import { TextStyles } from "../styles/TextStyles.ts";
import { StyleClass, type StyleKind } from "./StyleClass.ts";

/** A style for stretches of text. */
@registerNodeType
export class TextStyleClass extends StyleClass {
  static override _typeName: string | undefined = "TextStyleClass";
  @field override accessor type: StyleKind = "character";
  @nodeField(() => TextStyles, { destroysReplaced: true }) override accessor ownStyles = new TextStyles();
}

/** A style for whole paragraphs. */
@registerNodeType
export class ParagraphStyleClass extends StyleClass {
  static override _typeName: string | undefined = "ParagraphStyleClass";
  @field override accessor type: StyleKind = "paragraph";
  @nodeField(() => ParagraphStyles, { destroysReplaced: true }) override accessor ownStyles = new ParagraphStyles();
}

/** A style for lists. */
@registerNodeType
export class NumberingStyleClass extends StyleClass {
  static override _typeName: string | undefined = "NumberingStyleClass";
  @field override accessor type: StyleKind = "numbering";
  @nodeField(() => NumberingStyles, { destroysReplaced: true }) override accessor ownStyles = new NumberingStyles();
}

/** A style for tables, with formatting for single places in them. */
@registerNodeType
export class TableStyleClass extends StyleClass {
  static override _typeName: string | undefined = "TableStyleClass";
  @field override accessor type: StyleKind = "table";
  @nodeField(() => TableClassStyles, { destroysReplaced: true }) override accessor ownStyles = new TableClassStyles();
}
