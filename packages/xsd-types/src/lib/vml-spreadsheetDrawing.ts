/*
 * Registers the x prefix with its root element ClientData and the one type that describes its
 * contents.
 */
import { table } from "../core/table.ts";

// With "0*" all child elements share position 0 and may repeat, so they are kept as children in
// document order and none has a fixed place. A comma list shares the target behind it:
// MoveWithCells and SizeWithCells are both boolean. "=" before a target means a value kind and not
// an element type, so a Row with the text "3" is read as the number 3.
table(
  "x",
  "plain",
  `
$root  ClientData>CT_ClientData

CT_ClientData  0* MoveWithCells,SizeWithCells>=boolean Anchor>=string
               Locked,DefaultSize,PrintObject,Disabled,AutoFill,AutoLine,AutoPict>=boolean
               FmlaMacro,TextHAlign,TextVAlign>=string
               LockText,JustLastX,SecretEdit,Default,Help,Cancel,Dismiss>=boolean Accel,Accel2,Row,Column>=number
               Visible,RowHidden,ColHidden>=boolean VTEdit>=number MultiLine,VScroll,ValidIds>=boolean FmlaRange>=string
               WidthMin,Sel>=number NoThreeD2>=boolean SelType,MultiSel,LCT,ListItem,DropStyle>=string Colored>=boolean
               DropLines,Checked>=number FmlaLink,FmlaPict>=string NoThreeD,FirstButton>=boolean FmlaGroup>=string
               Val,Min,Max,Inc,Page>=number Horiz>=boolean Dx>=number MapOCX>=boolean CF>=string
               Camera,RecalcAlways,AutoScale,DDE,UIObj>=boolean ScriptText,ScriptExtended>=string
               ScriptLanguage,ScriptLocation>=number FmlaTxbx>=string ; @ ObjectType!
`,
);
