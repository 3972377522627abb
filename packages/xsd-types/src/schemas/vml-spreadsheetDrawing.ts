/*
 * Describes the data Excel attaches to a VML shape: one ClientData element whose settings are
 * child elements, not attributes.
 */
import { table } from "../types/table.ts";

// "0*" lets the settings come in any order and repeat, so their sequence can't be relied on. With
// ">=" each holds its value as text, as Row>=number does; ObjectType is the only attribute and is
// required.
table(
  "x",
  "plain",
  `
$root  ClientData>CT_ClientData

CT_ClientData  0* MoveWithCells,SizeWithCells>=trueFalse Anchor>=string
               Locked,DefaultSize,PrintObject,Disabled,AutoFill,AutoLine,AutoPict>=trueFalse
               FmlaMacro,TextHAlign,TextVAlign>=string
               LockText,JustLastX,SecretEdit,Default,Help,Cancel,Dismiss>=trueFalse Accel,Accel2,Row,Column>=number
               Visible,RowHidden,ColHidden>=trueFalse VTEdit>=number MultiLine,VScroll,ValidIds>=trueFalse
               FmlaRange>=string WidthMin,Sel>=number NoThreeD2>=trueFalse
               SelType,MultiSel,LCT,ListItem,DropStyle>=string Colored>=trueFalse DropLines,Checked>=number
               FmlaLink,FmlaPict>=string NoThreeD,FirstButton>=trueFalse FmlaGroup>=string Val,Min,Max,Inc,Page>=number
               Horiz>=trueFalse Dx>=number MapOCX>=trueFalse CF>=string
               Camera,RecalcAlways,AutoScale,DDE,UIObj>=trueFalse ScriptText,ScriptExtended>=string
               ScriptLanguage,ScriptLocation>=number FmlaTxbx>=string ; @ ObjectType!
`,
);
