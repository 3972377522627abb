/*
 * Describes the style sheet part and, in a second tree, the shared strings part with its rich text
 * runs. Cells reach their look by number: a CT_Xf holds fontId, fillId, borderId and numFmtId
 * instead of the things themselves, while a CT_Dxf carries its font, fill and border inline. CT_Xf
 * serves both cellStyleXfs and cellXfs, and an entry of the latter points back to the former
 * through xfId. The two trees meet in the font properties, which style sheet fonts and text runs
 * share. CT_Rst is also used by inline strings in the cells of worksheet.ts.
 */
import { table } from "../../types/table.ts";

// The entry $look is a named group of eleven children that CT_Font and CT_RPrElt both take in, so
// an edit to it changes fonts and text runs together. What differs stays outside it: a font says
// name and types family as CT_FontFamily, a run says rFont and types family as CT_IntProperty.
// Since no brace follows the dollar sign, the template literal leaves it as plain text. CT_Dxf
// puts font before numFmt, whereas CT_Stylesheet puts numFmts before fonts; both follow the
// sequences of the standard and should not be made alike. CT_Fill lists two children under a plain
// 0 because a fill holds one or the other.
table(
  "s",
  "plain",
  `
# Style sheet root.
CT_Stylesheet  0.. numFmts>CT_NumFmts fonts>CT_Fonts fills>CT_Fills borders>CT_Borders cellStyleXfs>CT_CellStyleXfs
               cellXfs>CT_CellXfs cellStyles>CT_CellStyles dxfs>CT_Dxfs tableStyles>CT_TableStyles colors>CT_Colors
               $extLst

# Lists of the style sheet.
CT_NumFmts        0* numFmt>CT_NumFmt ; @ count>number
CT_Fonts          0* font>CT_Font ; @ count>number
CT_Fills          0* fill>CT_Fill ; @ count>number
CT_Borders        0* border>CT_Border ; @ count>number
CT_CellStyleXfs   0* xf!>CT_Xf ; @ count>number
CT_CellXfs        0* xf!>CT_Xf ; @ count>number
CT_CellStyles     0* cellStyle!>CT_CellStyle ; @ count>number
CT_Dxfs           0* dxf>CT_Dxf ; @ count>number
CT_IndexedColors  0* rgbColor!>CT_RgbColor
CT_MRUColors      0* color!>CT_Color

# Number formats.
CT_NumFmt  @ numFmtId!>number formatCode!

# Fonts and run properties.
# The schema takes them in any order; this is the one that other programs write and count on.
$look                         b,i,strike,condense,extend,outline,shadow>CT_BooleanProperty u>CT_UnderlineProperty
                              vertAlign>CT_VerticalAlignFontProperty sz>CT_FontSize color>CT_Color
CT_Font                       0* $look name>CT_FontName family>CT_FontFamily charset>CT_IntProperty scheme>CT_FontScheme
CT_BooleanProperty            @ val>boolean
CT_FontName                   @ val!
CT_IntProperty                @ val!>number
CT_FontFamily                 @ val!>number
CT_FontSize                   @ val!>number
CT_UnderlineProperty          @ val
CT_VerticalAlignFontProperty  @ val!
CT_FontScheme                 @ val!

# Colours.
CT_Color     @ auto>boolean indexed,theme,tint>number rgb
CT_RgbColor  @ rgb
CT_Colors    0.. indexedColors>CT_IndexedColors mruColors>CT_MRUColors

# Fills.
CT_Fill          0 patternFill>CT_PatternFill gradientFill>CT_GradientFill
CT_PatternFill   0.. fgColor,bgColor>CT_Color ; @ patternType
CT_GradientFill  0* stop>CT_GradientStop ; @ type degree,left,right,top,bottom>number
CT_GradientStop  0 color!>CT_Color ; @ position!>number

# Borders.
CT_Border    0.. start,end,left,right,top,bottom,diagonal,vertical,horizontal>CT_BorderPr
             ; @ diagonalUp,diagonalDown,outline>boolean
CT_BorderPr  0 color>CT_Color ; @ style

# Cell formats.
CT_Xf              0.. alignment>CT_CellAlignment protection>CT_CellProtection $extLst
                   ; @ numFmtId,fontId,fillId,borderId,xfId>number
                   quotePrefix,pivotButton,applyNumberFormat,applyFont,applyFill,applyBorder>boolean
                   applyAlignment,applyProtection>boolean
CT_CellAlignment   @ horizontal vertical textRotation>number|string wrapText,justifyLastLine,shrinkToFit>boolean
                   indent,relativeIndent,readingOrder>number qix:clipText>boolean mc:Ignorable
CT_CellProtection  @ locked,hidden>boolean

# Cell styles.
CT_CellStyle  0 $extLst ; @ name xfId!,builtinId,iLevel>number hidden,customBuiltin>boolean

# Differential formats.
CT_Dxf  0.. font>CT_Font numFmt>CT_NumFmt fill>CT_Fill alignment>CT_CellAlignment border>CT_Border
        protection>CT_CellProtection $extLst

# Table styles.
CT_TableStyles        0* tableStyle>CT_TableStyle ; @ count>number defaultTableStyle defaultPivotStyle
CT_TableStyle         0* tableStyleElement>CT_TableStyleElement ; @ name! pivot,table>boolean count>number
CT_TableStyleElement  @ type! size,dxfId>number

# Shared strings.
CT_Sst          0.. si*>CT_Rst $extLst ; @ count,uniqueCount>number
CT_Rst          0.. t>=string r*>CT_RElt rPh*>CT_PhoneticRun phoneticPr>CT_PhoneticPr
CT_RElt         0.. rPr>CT_RPrElt t!>=string
CT_RPrElt       0* $look rFont>CT_FontName family,charset>CT_IntProperty scheme>CT_FontScheme
CT_PhoneticRun  0 t!>=string ; @ sb!,eb!>number
CT_PhoneticPr   @ fontId!>number type alignment
`,
);
