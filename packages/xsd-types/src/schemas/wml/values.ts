/*
 * Declares the small types that the other w tables share for texts, flags, measures, colours and
 * alignment. Many have a single val attribute, whose kind decides how the string in the file
 * becomes a typed value.
 */
import { table } from "../../types/table.ts";

// val is optional in CT_OnOff because a flag element without it means true, whereas a number or
// measure says nothing without its val. The hps measures count half points: 21 in the file stands
// for 10.5 points.
table(
  "w",
  "qualified",
  `
# Texts, and elements that say all by their name.
CT_Text                    @ xml:space qix:_id ; = rawString
CT_Empty                   @ qix:_id
CT_String                  @ val!>rawString
CT_Lang                    @ val!
CT_MacroName               @ val!
CT_Guid                    @ val
CT_Base64Binary            @ val!

# Flags, numbers and measures.
CT_OnOff                   @ val>boolean
CT_DecimalNumber           @ val!>number
CT_UnsignedDecimalNumber   @ val!>number
CT_DecimalNumberOrPrecent  @ val!>fracPr
CT_LongHexNumber           @ val!
CT_TwipsMeasure            @ val!>twipPx
CT_SignedTwipsMeasure      @ val!>twipPx
CT_PixelsMeasure           @ val!>number
CT_HpsMeasure              @ val!>hpsPt
CT_SignedHpsMeasure        @ val!>hpsPt

# Colours, borders, shading.
CT_Color                   @ val! $themeColor
CT_Border                  @ val! color $themeColor sz>eightPoint space>number shadow,frame>boolean
CT_Shd                     @ val! color $themeColor fill themeFill themeFillTint themeFillShade
$themeColor                themeColor themeTint themeShade

# Alignment and direction.
CT_Jc                      @ val!>jc
CT_JcTable                 @ val!>jc
CT_VerticalJc              @ val!
CT_TextAlignment           @ val!
CT_TextDirection           @ val!

# A part that the containing part has a relationship to.
CT_Rel                     @ r:id!
`,
);
