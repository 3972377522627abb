/*
 * Describes fields in two forms, the simple element around its content and the field character,
 * along with hyperlinks and form field data.
 */
import { table } from "../../types/table.ts";

// CT_SimpleField and CT_Hyperlink repeat $paragraph, which contains both of them, so fields and
// links can nest. CT_FldChar takes one child at most, since its three names share position 0.
// CT_FFCheckBox has size or sizeAuto at 0, then default at 1 and checked at 2.
table(
  "w",
  "qualified",
  `
CT_SimpleField   0 fldData>CT_Text ; 1* $paragraph ; @ instr!>rawString fldLock,dirty>boolean
CT_FldChar       0 fldData>CT_Text ffData>CT_FFData numberingChange>CT_TrackChangeNumbering
                 ; @ fldCharType! fldLock,dirty>boolean qix:_id
CT_Hyperlink     0* $paragraph ; @ tgtFrame,tooltip,docLocation>rawString history>boolean anchor>rawString r:id

# Form fields. All of their data may repeat.
CT_FFData        0* name>CT_FFName label>CT_DecimalNumber tabIndex>CT_UnsignedDecimalNumber enabled,calcOnExit>CT_OnOff
                 entryMacro,exitMacro>CT_MacroName helpText>CT_FFHelpText statusText>CT_FFStatusText
                 checkBox>CT_FFCheckBox ddList>CT_FFDDList textInput>CT_FFTextInput
CT_FFName        @ val
CT_FFHelpText    @ type val
CT_FFStatusText  @ type val
CT_FFCheckBox    0 size>CT_HpsMeasure sizeAuto>CT_OnOff ; 1.. default,checked>CT_OnOff
CT_FFDDList      0.. result,default>CT_DecimalNumber listEntry*>CT_String
CT_FFTextInput   0.. type>CT_FFTextType default>CT_String maxLength>CT_DecimalNumber format>CT_String
CT_FFTextType    @ val!
`,
);
